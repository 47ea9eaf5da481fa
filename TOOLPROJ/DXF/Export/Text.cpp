// The procedures through which text arrives.
#include "Core/API/Text.h"
#include "Core/API/Fonts.h"
#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/CharacterSets.h"
#include "Platform/Windows/Gdi/NamedFonts.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include "TOOLPROJ/DXF/Characters.h"
#include "TOOLPROJ/DXF/Export/Groups.h"
#include "TOOLPROJ/DXF/Export/Shapes.h"
#include "TOOLPROJ/DXF/Export/Writer.h"
#include "TOOLPROJ/DXF/FontMeasures.h"
#include "TOOLPROJ/DXF/FontNames.h"
#include "TOOLPROJ/kits/clips/PlainFills.h"
#include "TOOLPROJ/kits/drafting/Points.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>
#include <tuple>
#include <utility>

using namespace drafting;

namespace {
constexpr int32_t kLeft = 0, kCentre = 1, kRight = 2;

ViewSettings& Settings() {
    return *hostGlobals->currentView->settings;
}

Fixed GetFontHeight(int16_t font, Fixed size) {
    return host->ConvertDoubleToFixed(host->ConvertFixedToDouble(size) * MeasureFont(font).CapitalHeight());
}

struct TextPlace {
    ZVFixedPoint start; // on the page, where its justification says
    int32_t justification;
    Fixed angle; // degrees, counter-clockwise
};

// The pen's place and what the drawing state says of text there; right-justified text ends `width` after it.
TextPlace PlaceAtPen(Fixed width) {
    const ViewSettings& settings = Settings();
    TextPlace place{settings.textPen, kLeft, host->ConvertDoubleToFixed(settings.textAngle / 10.0)};
    if (settings.textAlignment == 1) place.justification = kCentre;
    if (settings.textAlignment == -1) {
        place.justification = kRight;
        place.start.h = Sum(place.start.h, Sum(width, kFixedOne));
    }
    place.start = DxfPointOnPage(place.start);
    return place;
}

// The direction in which the object's matrix turns text.
Fixed MatrixAngle() {
    constexpr Fixed kLength = 256 * kFixedOne;
    const ZVFixedPoint start = DxfPointOnPage({0, 0}), end = DxfPointOnPage({0, kLength});
    const auto [y, x] = FixedPairToDoublePoint(end - start);
    if (std::abs(x) >= 0.1) return host->ConvertDoubleToFixed(std::atan2(-y, x) * 180 / std::numbers::pi);
    return y > 0 ? -90 * kFixedOne : y < 0 ? -270 * kFixedOne : 0;
}

// What the object's matrix makes of letters. In a mirror their height is negative.
struct LetterScale {
    double width = 1, height = 1;
};

LetterScale ScaleOfLetters() {
    if (!Settings().hasMatrix) return {};
    constexpr Fixed kLength = 256 * kFixedOne;
    const ZVFixedPoint start = DxfPointOnPage({0, 0}), right = DxfPointOnPage({0, kLength}),
                       down = DxfPointOnPage({kLength, 0});
    const double x = (double(right.h) - start.h) / kLength, y = (double(right.v) - start.v) / kLength;
    const double area =
        (x * (double(down.v) - start.v) - y * (double(down.h) - start.h)) / kLength; // of a unit's square
    const double width = std::hypot(x, y);
    return width > 0 ? LetterScale{width, area / width} : LetterScale{};
}

// Drawings have one code page; other letters are written by their numbers in Unicode.
std::string InFileLetters(const std::string& text) {
    const uint8_t set = host->GetFontCharacterSet(Settings().font);
    if (set == ANSI_CHARSET || set == SYMBOL_CHARSET) return text;
    return WithLetterCodes(ToUnicode(text, gdi::CodePageOf(set)));
}

// "%%" begins a code: where percent signs follow each other, each is written as its own.
std::string EncodeDxfText(const std::string& text) {
    std::string encoded;
    for (size_t i = 0; i < text.size(); ++i) {
        const bool isDouble =
            text[i] == '%' && ((i > 0 && text[i - 1] == '%') || text.substr(i + 1, 1) == "%");
        encoded += isDouble ? "%%%" : text.substr(i, 1);
    }
    return encoded;
}

// Texts aren't cut, but one that lies outside the clip doesn't show.
bool IsClippedAway(Fixed width, Fixed height) {
    const ShapeClips& clips = ShapeCatcher::Running().clips;
    if (!clips.AreThere()) return false;
    const auto [v, h] = Settings().textPen;
    const Fixed top = Sum(v, -height), right = Sum(h, width);
    PagePolygon box{{v, h}, {v, right}, {top, right}, {top, h}};
    std::ranges::transform(box, box.begin(), DxfPointOnPage);
    return clips.Cut({box}, true).empty();
}

ColorSpec ColorOfLetters() {
    const ViewInk& ink = Settings().fill;
    if (ink.kind == kFillColor) return ink.color;
    const std::optional<ColorSpec> mean = PlainColorOfFill(ink.attribute);
    return mean ? DrawnColor(*mean) : ink.color;
}

// Letters as the document shows them, and as the file has them: none is bold, and there are no spaces within
// justified lines.
struct TextWidths {
    double shown, plain;
};

TextWidths MeasureWidths(std::string_view text, const TextRunLayout& run) {
    text = text.substr(0, text.find_last_not_of(' ') + 1);
    TextStyle plainStyle = *run.style;
    plainStyle.face = 0;
    TextRunLayout plain = run;
    plain.style = &plainStyle;
    plain.letterSpacing = plain.extraSpacing = plain.wordSpacing = 0;
    const auto measure = [&](const TextRunLayout& layout) {
        return double(host->MeasureTextRun(text.data(), int32_t(text.size()), &layout));
    };
    return {measure(run), measure(plain)};
}

// The file's letters become a little wider or narrower, to fill the same room; where they would have to
// change much, they leave it.
Fixed WidthFactor(Fixed factor, const TextWidths& widths) {
    constexpr double kMostChange = 1.2;
    const double change = widths.shown / widths.plain;
    const bool isSlight = change > 1 / kMostChange && change < kMostChange;
    return isSlight && change != 1 ? Fixed(std::lround(factor * change)) : factor;
}

// A line end would tear the file's pairs apart.
std::string DxfLetters(const char* text, int32_t length) {
    std::string letters = EncodeDxfText({text, size_t(length)});
    std::ranges::replace_if(
        letters, [](char c) { return uint8_t(c) < ' '; }, ' ');
    return InFileLetters(letters);
}

std::string FaceOfLetters() {
    PascalString font;
    host->GetRequestedFontName(Settings().font, font);
    return std::string(gdi::FaceOfName({reinterpret_cast<const char*>(font + 1), font[0]}));
}

// Its letters look as the drawing state has them when it is made.
struct DxfText {
    std::string letters;
    TextPlace place;
    Fixed height, widthFactor;
    LetterScale scale = ScaleOfLetters();
    std::string face = FaceOfLetters();
    int16_t color = GetPenColorIndex(ColorOfLetters());
};

void WriteDxfTextEntity(const DxfText& text) {
    const LetterScale scale = text.scale;
    const double isWider = scale.height == 0 ? 1 : scale.width / std::abs(scale.height);
    constexpr double kLeastChange = 0.002; // turned texts would all have one otherwise
    const bool isSame = std::abs(isWider - 1) <= kLeastChange;
    const Fixed widthFactor = isSame ? text.widthFactor : Fixed(std::lround(text.widthFactor * isWider));
    StartDxfEntity("TEXT");
    PutInteger(62, text.color);
    PutPagePoint(0, text.place.start);
    PutLength(40, Fixed(std::lround(text.height * std::abs(scale.height))));
    if (widthFactor != kFixedOne) PutReal(41, widthFactor);
    constexpr int32_t kUpsideDown = 4; // mirrored at the base line
    if (scale.height < 0) PutInteger(71, kUpsideDown);
    if (text.place.justification != kLeft) PutInteger(72, text.place.justification);
    PutText(1, text.letters);
    PutReal(50, text.place.angle);
    PutText(7, MakeDxfStyleKey(text.face));
    PutText(999, text.face);
}

// Programs read 255 characters of a text, with what underlines it.
constexpr size_t kMostCharacters = 252;

struct TextPiece {
    DxfText text;
    ObjectRef object;
    uint8_t style, characterSet;
    TextWidths widths;
    ZVFixedPoint start, end; // of the pen

    // Each character set has a font of its own, so that a Polish word may come in two runs. The file has it
    // in one piece.
    bool GoesOnIn(const TextPiece& next) const {
        const auto look = [](const TextPiece& piece) {
            return std::tie(piece.object.value, piece.style, piece.text.face, piece.text.color,
                            piece.text.height, piece.text.widthFactor);
        };
        return characterSet != next.characterSet && look(*this) == look(next) && end.v == next.start.v &&
               std::abs(next.start.h - end.h) < kFixedOne / 4 &&
               text.letters.size() + next.text.letters.size() <= kMostCharacters;
    }

    void Add(const TextPiece& next) {
        text.letters += next.text.letters;
        widths.shown += next.widths.shown;
        widths.plain += next.widths.plain;
        characterSet = next.characterSet;
        end = next.end;
    }
};
std::optional<TextPiece> waiting; // until the next run doesn't go on from it

size_t MiddleOf(std::string_view text) {
    const uint8_t set = host->GetFontCharacterSet(Settings().font);
    size_t middle = 0;
    while (middle < text.size() / 2) middle += gdi::IsLeadByte(text[middle], set) ? 2 : 1;
    return middle;
}

// What is too long for one text becomes several, each at its own place.
void WriteLetters(std::string_view text, const TextRunLayout& run, ObjectRef object) {
    std::string letters = DxfLetters(text.data(), int32_t(text.size()));
    if (letters.size() > kMostCharacters) {
        const size_t middle = MiddleOf(text);
        WriteLetters(text.substr(0, middle), run, object);
        WriteLetters(text.substr(middle), run, object);
        return;
    }
    const Fixed width = host->MeasureTextRun(text.data(), int32_t(text.size()), &run);
    const Fixed height = GetFontHeight(run.style->font, host->MultiplyFixed(run.style->Size(), run.scaleV));
    const bool isShown = !IsClippedAway(width, height);
    const TextPlace place = PlaceAtPen(0);
    const ZVFixedPoint start = Settings().textPen;
    Settings().textPen.h = Sum(Settings().textPen.h, width);
    hostGlobals->textAdvance = Sum(hostGlobals->textAdvance, width);
    if (!isShown) return;
    const TextPiece piece{{std::move(letters), place, height, host->DivideFixed(run.scaleH, run.scaleV)},
                          object,
                          run.style->face,
                          host->GetFontCharacterSet(Settings().font),
                          MeasureWidths(text, run),
                          start,
                          Settings().textPen};
    if (waiting && waiting->GoesOnIn(piece)) return waiting->Add(piece);
    WriteWaitingText();
    waiting = piece;
}
} // namespace

void WriteWaitingText() {
    std::optional<TextPiece> piece = std::exchange(waiting, {});
    if (!piece) return;
    DxfText& text = piece->text;
    if (piece->style & kFaceUnderline) text.letters.insert(0, "%%u");
    text.widthFactor = WidthFactor(text.widthFactor, piece->widths);
    WriteDxfTextEntity(text);
}

int32_t DxfTextProc(HDC, int16_t h, int16_t v, const char* text, int32_t length, Fixed advance, int32_t,
                    int32_t) {
    if (h || v) host->MovePenTo(h, v);
    TextPlace place = PlaceAtPen(advance);
    if (Settings().hasMatrix) place.angle = MatrixAngle();
    const Fixed scaleH = Settings().textScaleH ? Settings().textScaleH : kFixedOne,
                scaleV = Settings().textScaleV ? Settings().textScaleV : kFixedOne;
    const Fixed height = GetFontHeight(Settings().font, host->MultiplyFixed(Settings().textSize, scaleV));
    if (!IsClippedAway(advance, height))
        WriteDxfTextEntity({DxfLetters(text, length), place, height, host->DivideFixed(scaleH, scaleV)});
    ZVFixedPoint pen;
    host->GetPenPosition(&pen);
    host->MovePenToFixed(Sum(pen.h, advance), pen.v);
    return 0;
}

int32_t DxfTextRunProc(int16_t length, const char* text, const TextRunLayout* run, const TextLineLayout* line,
                       int32_t) {
    const bool isSeen = length > 0 && !(line->flags & kRunIsControl) && text[length - 1] != '\r';
    if (isSeen) WriteLetters({text, size_t(length)}, *run, line->object);
    return 0;
}
