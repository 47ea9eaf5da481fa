#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DXF/FontMeasures.h"
#include "TOOLPROJ/DXF/FontNames.h"
#include "TOOLPROJ/DXF/Import/Drawing.h"
#include "TOOLPROJ/DXF/Import/Entities.h"
#include "TOOLPROJ/DXF/Import/Objects.h"
#include "TOOLPROJ/DXF/Import/TextCodes.h"
#include "TOOLPROJ/kits/drafting/Points.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numbers>

namespace {
constexpr uint8_t kUnderline = 4;
constexpr uint32_t kFontFaceSizeFill = 15;

// Horizontal justification, group 72.
enum Justification { kLeft, kCentre, kRight, kAligned, kMiddle, kFit };

int16_t FontNumber(const std::string& name) {
    PascalString text;
    text[0] = uint8_t(std::min<size_t>(name.size(), 255));
    std::memcpy(text + 1, name.data(), text[0]);
    return text[0] ? host->GetFontNumber(text) : int16_t(0);
}

std::string FallbackFont() {
    const Block<InstalledFont> fonts = host->GetInstalledFonts();
    const int32_t count = fonts ? host->GetBlockSize(fonts) / int32_t(sizeof(InstalledFont)) : 0;
    std::vector<std::string> names;
    for (int32_t index = 1; index < count; ++index)
        names.emplace_back(reinterpret_cast<const char*>(fonts[index].name + 1), fonts[index].name[0]);
    for (const char* known : {"Arial", "Helv"})
        if (std::ranges::find(names, known) != names.end()) return known;
    return names.empty() ? "" : names.front();
}

// The document keeps the name, so that another font can be chosen for it.
int16_t MissingFont(const std::string& name) {
    DocumentFont font{};
    font.name[0] = uint8_t(std::min(name.size(), sizeof font.name - 1));
    std::memcpy(font.name + 1, name.data(), font.name[0]);
    return host->AddMissingFont(&font);
}

// Comments name the fonts of the program's own texts, whose styles have names made from them.
bool IsFontOfStyle(const std::string& font, const std::string& style) {
    return !font.empty() && MakeDxfStyleKey(font) == style;
}

// Each stretch of a text with the style in which its bytes stand for the letters.
template <class Take> void ForEachStyledRun(std::u16string_view text, TextStyle style, Take take) {
    struct Taker {
        TextStyle& style;
        Take& take;
    } taker{style, take};
    const auto takeRun = [](const char* characters, int32_t length, int16_t font, void* data) {
        Taker& taker = *static_cast<Taker*>(data);
        taker.style.font = font;
        taker.take(characters, length, taker.style);
    };
    host->ForEachFontRun(text.data(), int32_t(text.size()), style.font, takeRun, &taker);
}

int16_t ResolveDxfTextFont(const std::string& style, const std::string& asked) {
    if (const int16_t font = FontNumber(asked)) return font;
    const auto& styles = dxfDrawing.styles;
    const auto found = std::ranges::find(styles, style, &DxfStyleEntry::name);
    if (found != styles.end())
        if (const int16_t font = FontNumber(found->font)) return font;
    if (IsFontOfStyle(asked, style)) return MissingFont(asked);
    if (found != styles.end() && found->hasRealFont) return MissingFont(found->font);
    if (const int16_t font = FontNumber(FallbackFont())) return font;
    return FontNumber("Arial");
}

// The size at which capitals are as high as the drawing wants its text.
Fixed PointSizeForHeight(double height, const FontMeasures& font, size_t length) {
    double size = height / font.CapitalHeight();
    constexpr double kLeastSize = 8, kLargestSize = 8000,
                     kLongestLine = 50000; // points, were all letters square
    if (!(size >= 0.5))
        size = kLeastSize * (1 + font.descent / (font.ascent + font.descent + font.internalLeading));
    return host->ConvertDoubleToFixed(std::min({size, kLargestSize, kLongestLine / double(length + 1)}));
}

// By how much an insert enlarges a text along its base line and across it.
struct Stretch {
    double along = 1, across = 1;
};
// Text that runs from one point to another.
bool IsBetweenPoints(const DxfEntity& entity) {
    const int16_t across = entity.Integer(72, kLeft);
    const DxfVector &start = entity.Point(10), &end = entity.Point(11);
    return (across == kAligned || across == kFit) && entity.Has(11) && (start.x != end.x || start.y != end.y);
}

// In degrees; a file may leave it to the reader where it follows from two points.
double AngleOf(const DxfEntity& entity) {
    if (entity.Has(50) || !IsBetweenPoints(entity)) return entity.Real(50, 0);
    const DxfVector &start = entity.Point(10), &end = entity.Point(11);
    return DxfVectorAngle(end.x - start.x, end.y - start.y);
}

Stretch StretchOf(const DxfEntity& entity) {
    if (!entity.transform) return {};
    const DxfBlockTransform& t = *entity.transform;
    const double angle = AngleOf(entity) * std::numbers::pi / 180, sine = std::sin(angle),
                 cosine = std::cos(angle);
    const double along = std::hypot(cosine * t.m0 + sine * t.m3, cosine * t.m1 + sine * t.m4);
    const double across = entity.InsertScale() * entity.InsertScale() / along;
    return std::isnormal(along) && std::isnormal(across) ? Stretch{along, across} : Stretch{};
}

double DxfBlockAngle(const DxfBlockTransform* transform) {
    return transform ? DxfVectorAngle(transform->m0, transform->m1) : 0;
}

// How a text that was laid out upright gets its place: mirrored at its base line, then turned about its
// start.
struct Turn {
    double angle; // degrees
    bool isMirrored;
};
Turn TurnOf(const DxfEntity& entity) {
    const DxfBlockTransform* const t = entity.transform;
    const bool isBlockMirrored = t && t->m0 * t->m4 < t->m1 * t->m3;
    const int16_t flags = entity.Integer(71, 0);
    const bool isBackward = flags & 2, isUpsideDown = flags & 4;
    const double own = AngleOf(entity) + (isBackward ? 180 : 0);
    return {DxfBlockAngle(t) + (isBlockMirrored ? -own : own),
            isBlockMirrored != (isBackward != isUpsideDown)};
}

// At the page's corner, since a matrix can't hold what it takes to mirror a text far down on a large page.
void RotateDxfText(ObjectRef object, const ZVFixedPoint& start, const Turn& turn) {
    if (!turn.isMirrored && turn.angle == 0) return;
    constexpr ZVFixedPoint kCorner{0, 0};
    Status status = kNoError;
    host->OffsetObject(object, -start.h, -start.v);
    if (turn.isMirrored) {
        Matrix matrix;
        host->SetIdentityMatrix(&matrix);
        host->ScaleMatrixAbout(&kCorner, kFixedOne, -kFixedOne, &matrix);
        status = host->TransformObject(object, &matrix);
    }
    if (status == kNoError && turn.angle != 0)
        status = host->RotateObject(object, host->ConvertDoubleToFixed(turn.angle), &kCorner);
    if (status != kNoError) throw DxfFailure{kOutOfMemory};
    host->OffsetObject(object, start.h, start.v);
}

// Where a point lies beside the start of the upright text.
ZVFixedPoint TurnBack(const ZVFixedPoint& point, const ZVFixedPoint& start, const Turn& turn) {
    const double angle = turn.angle * std::numbers::pi / 180, sine = std::sin(angle),
                 cosine = std::cos(angle);
    const double right = double(point.h) - start.h, down = double(point.v) - start.v;
    const double turnedDown = right * sine + down * cosine;
    const auto toFixed = [](double value) { return Fixed(std::clamp<double>(value, INT32_MIN, INT32_MAX)); };
    return {toFixed(start.v + (turn.isMirrored ? -turnedDown : turnedDown)),
            toFixed(start.h + right * cosine - down * sine)};
}

// Of the upright text.
struct Placement {
    ZVFixedPoint start;
    int16_t alignment;
    FixedRect frame;
};

Placement PlaceText(const DxfEntity& entity, Fixed ascent, const Turn& turn) {
    constexpr Fixed kWidth = 10 * kFixedOne;
    const ZVFixedPoint start = entity.ToPage(entity.Point(10));
    const ZVFixedPoint aligned = TurnBack(entity.ToPage(entity.Point(11)), start, turn);
    Placement place{start, kAlignLeft, {drafting::Difference(start.v, ascent), start.h, start.v, start.h}};
    FixedRect& frame = place.frame;
    switch (entity.Integer(72, kLeft)) {
    case kRight:
        place.alignment = kAlignRight;
        frame.left = aligned.h; // where the text ends
        frame.right = drafting::Sum(aligned.h, kWidth);
        break;
    case kAligned:
    case kFit:
        place.alignment = kAlignFull;
        frame.right = start.h + kWidth;
        break;
    case kMiddle:
        place.alignment = kAlignFull;
        frame.bottom = drafting::Sum(aligned.v, ascent / 2);
        frame.right = drafting::Saturated(2 * int64_t(aligned.h) - start.h);
        break;
    }
    if (frame.right < frame.left) frame.right = drafting::Sum(frame.left, kWidth);
    return place;
}

// Programs that can't measure text write its alignment point as the start too. How far it has to move from
// there.
ZVFixedPoint MoveToAlignment(const DxfEntity& entity, ObjectRef text, Fixed capitals, Fixed descent) {
    const DxfVector &start = entity.Point(10), &aligned = entity.Point(11);
    if (!entity.Has(11) || start.x != aligned.x || start.y != aligned.y) return {0, 0};
    const int16_t across = entity.Integer(72, kLeft);
    FixedRect bounds;
    host->GetObjectPlacedBounds(text, &bounds);
    const Fixed left = across == kCentre || across == kMiddle ? (bounds.right - bounds.left) / 2 : 0;
    const Fixed down[] = {across == kMiddle ? capitals / 2 : 0, -descent, capitals / 2, capitals};
    return {down[entity.Integer(73, 0) & 3], -left};
}

// Colours of text; the black one is the host's own.
class DxfTextFill {
public:
    explicit DxfTextFill(int16_t color) {
        if (color == kDxfColorOfBlock || color < 0) color = dxfDrawing.layerColor;
        if (color == kDxfBlack) return;
        const ColorSpec record = DxfColorRecord(color);
        made = host->NewFill(kFillColor, &record, sizeof record, "");
    }
    ~DxfTextFill() {
        if (made) host->ReleaseAttribute(made);
    }
    DxfTextFill(const DxfTextFill&) = delete;
    DxfTextFill& operator=(const DxfTextFill&) = delete;

    AttributeRef Reference() const { return made ? made : hostGlobals->blackFill; }

private:
    AttributeRef made;
};

// While the host edits a text that no user typed.
class TextBuilding {
public:
    TextBuilding() { Set(1); }
    ~TextBuilding() { Set(0); }
    TextBuilding(const TextBuilding&) = delete;
    TextBuilding& operator=(const TextBuilding&) = delete;

private:
    static void Set(int16_t mode) {
        hostGlobals->textDrawMode = uint8_t(mode);
        hostGlobals->textEditMode = mode;
        hostGlobals->textBatchFlag = mode;
    }
};

TextStyle BuildDxfTextStyle(const DxfEntity& entity, int16_t font, Fixed size, AttributeRef fill) {
    TextStyle style{};
    style.font = font;
    style.SetSize(size);
    style.fill = fill;
    constexpr uint16_t kWhole = 1000;
    const Stretch stretch = StretchOf(entity);
    const double width = std::abs(entity.Real(41, 1)) * stretch.along / stretch.across;
    style.scaleH = width > 0 ? uint16_t(std::lround(std::clamp(width, 0.01, 50.0) * kWhole)) : kWhole;
    style.scaleHDenominator = kWhole;
    style.scaleV = style.scaleVDenominator = 1;
    return style;
}

// Where a file doesn't say how wide the letters are, they fill the room between the two points: in FIT texts
// they are stretched, in ALIGNED ones they grow.
void FillRoomBetweenPoints(const DxfEntity& entity, std::u16string_view text, TextStyle& style) {
    if (!IsBetweenPoints(entity) || entity.Has(41)) return;
    const ZVFixedPoint start = entity.ToPage(entity.Point(10)), end = entity.ToPage(entity.Point(11));
    double width = 0;
    ForEachStyledRun(text, style, [&](const char* characters, int32_t length, const TextStyle& runStyle) {
        TextRunLayout run{};
        run.style = &runStyle;
        run.scaleH = run.scaleV = kFixedOne;
        width += host->MeasureTextRun(characters, length, &run);
    });
    const double factor = std::hypot(double(end.h) - start.h, double(end.v) - start.v) / width;
    if (!std::isnormal(factor)) return;
    if (entity.Integer(72, kLeft) == kFit)
        style.scaleH = uint16_t(std::lround(std::clamp(factor, 0.01, 50.0) * style.scaleHDenominator));
    else
        style.SetSize(
            host->ConvertDoubleToFixed(host->ConvertFixedToDouble(style.Size()) * std::min(factor, 50.0)));
}

// Runs between the marks that turn underlining on and off.
void InsertRuns(std::u16string_view text, TextStyle& style, TextRecord* record) {
    constexpr std::u16string_view kMark = u"%%u";
    const auto insert = [&](const char* characters, int32_t length, const TextStyle& runStyle) {
        host->SetTextStyle(kCharFont, &runStyle, 0, record);
        host->InsertText(characters, length, record);
    };
    for (;;) {
        const size_t end = std::min(text.find(kMark), text.size());
        ForEachStyledRun(text.substr(0, end), style, insert);
        host->RelayoutText(record);
        if (end == text.size()) return;
        if (end == 0)
            style.face |= kUnderline;
        else
            style.face ^= kUnderline;
        host->SetTextStyle(kFontFaceSizeFill, &style, 0, record);
        text.remove_prefix(end + kMark.size());
    }
}

// Answers how far the first base line lies below the frame's top.
Fixed BuildText(ObjectRef object, std::u16string_view text, int16_t alignment, TextStyle& style) {
    const TextBuilding building;
    if (host->InsertObject(object) == -1) throw DxfFailure{kOutOfMemory};
    TextRecord* const record = hostGlobals->currentView->text;
    host->BeginTextEdit(record);
    record->fitsWidth = 1;
    host->SetTextSelection(0, 0, record);
    ParagraphFormat format{};
    format.justification = alignment;
    host->ApplyParagraphFormat(record, kParaJustification, &format);
    host->SetTextSelection(0, int32_t(text.size()), record);
    host->SetTextStyle(kFontFaceSizeFill | kCharKerning | kCharScale, &style, 0, record);
    InsertRuns(text, style, record);
    const Fixed ascent = record->lineCount > 0 ? record->lines[0].ascent : 0;
    if (const Status status = host->DrawActiveText(); status != kNoError) throw DxfFailure{status};
    return ascent;
}
} // namespace

void ReadDxfText(const DxfBlockTransform* transform, DxfObjects& objects) {
    const DxfEntity entity(transform);
    const std::u16string text = DecodeDxfText(entity.Text(1));
    constexpr size_t kLongestFontName = 31;
    const std::string& asked = entity.Comment();
    const int16_t font = ResolveDxfTextFont(entity.Has(7) ? entity.Text(7) : "STANDARD",
                                            asked.size() <= kLongestFontName ? asked : "");
    const FontMeasures measures = MeasureFont(font);
    const double height = entity.Real(40, dxfDrawing.header.textSize) * StretchOf(entity).across /
                          dxfDrawing.scaling.scale * kPointsPerInch;
    const DxfTextFill fill(entity.Color());
    TextStyle style =
        BuildDxfTextStyle(entity, font, PointSizeForHeight(height, measures, text.size()), fill.Reference());
    FillRoomBetweenPoints(entity, text, style);
    const Fixed size = style.Size();
    const Fixed ascent = host->ConvertDoubleToFixed(host->ConvertFixedToDouble(size) *
                                                    (measures.ascent - measures.externalLeading));
    const Turn turn = TurnOf(entity);
    const Placement place = PlaceText(entity, ascent, turn);

    const ObjectRef object = NewObjectOfKind(kObjKindText);
    host->SetObjectFrame(object, &place.frame);
    const Fixed baseLine = BuildText(object, text, place.alignment, style);
    const auto partOfSize = [size](double part) { return Fixed(size * part); };
    const ZVFixedPoint move =
        MoveToAlignment(entity, object, partOfSize(measures.CapitalHeight()), partOfSize(measures.descent));
    // The layout may leave room above the letters.
    host->OffsetObject(object, move.h, drafting::Sum(move.v, drafting::Difference(ascent, baseLine)));
    objects.push_back(object);
    RotateDxfText(object, place.start, turn);
}
