#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DXF/FontMeasures.h"
#include "TOOLPROJ/DXF/Import/Drawing.h"
#include "TOOLPROJ/DXF/Import/Entities.h"
#include "TOOLPROJ/DXF/Import/Objects.h"
#include "TOOLPROJ/DXF/Import/TextCodes.h"
#include "TOOLPROJ/DXF/Import/TextFonts.h"
#include "TOOLPROJ/kits/drafting/Points.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {
constexpr uint8_t kUnderline = 4;
constexpr uint32_t kFontFaceSizeFill = 15;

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

// The size at which capitals are as high as the drawing wants its text.
Fixed PointSizeForHeight(double height, const FontMeasures& font, size_t length) {
    double size = height / font.CapitalHeight();
    constexpr double kLeastSize = 0.01, kLargestSize = 8000,
                     kLongestLine = 50000; // points, were all letters square
    constexpr double kReadable = 8;
    if (!(size > 0)) // a text without a height
        size = kReadable * (1 + font.descent / (font.ascent + font.descent + font.internalLeading));
    const double largest = std::min(kLargestSize, kLongestLine / double(length + 1));
    return host->ConvertDoubleToFixed(std::clamp(size, kLeastSize, std::max(kLeastSize, largest)));
}

// By how much an insert enlarges a text along its base line and across it.
struct Stretch {
    double along = 1, across = 1;
};
// Text that runs from one point to another.
bool IsBetweenPoints(const DxfEntity& entity) {
    const int16_t across = entity.Integer(72, kTextLeft);
    const DxfVector &start = entity.Point(10), &end = entity.Point(11);
    return (across == kTextAligned || across == kTextFit) && entity.Has(11) &&
           (start.x != end.x || start.y != end.y);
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
    const bool isFromBehind = entity.extrusion.z < 0;
    const int16_t flags = entity.Integer(71, 0);
    const bool isBackward = flags & kTextBackward, isUpsideDown = flags & kTextUpsideDown;
    double own = AngleOf(entity) + (isBackward ? 180 : 0);
    if (isFromBehind) own = 180 - own;
    return {DxfBlockAngle(t) + (isBlockMirrored ? -own : own),
            isBlockMirrored != (isFromBehind != (isBackward != isUpsideDown))};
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

// From a text's start point to where its base line begins, while it is upright. Programs that measure text
// tell where it starts, whatever its alignment; others write the alignment point there, too.
ZVFixedPoint WayToBaseLine(const DxfEntity& entity, const Turn& turn, Fixed width, Fixed capitals,
                           Fixed descent) {
    if (!entity.Has(11)) return {0, 0};
    const int16_t across = entity.Integer(72, kTextLeft);
    const DxfVector &start = entity.Point(10), &aligned = entity.Point(11);
    if (start.x != aligned.x || start.y != aligned.y) {
        if (across != kTextRight) return {0, 0};
        const ZVFixedPoint from = entity.ToPage(start), to = entity.ToPage(aligned);
        const double angle = turn.angle * std::numbers::pi / 180;
        const double way =
            (double(to.h) - from.h) * std::cos(angle) - (double(to.v) - from.v) * std::sin(angle);
        return {0, drafting::Saturated(std::llround(way) - width)};
    }
    const Fixed left = across == kTextRight                             ? width
                       : across == kTextCentre || across == kTextMiddle ? width / 2
                                                                        : 0;
    const Fixed down[] = {across == kTextMiddle ? capitals / 2 : 0, -descent, capitals / 2, capitals};
    return {down[entity.Integer(73, 0) & 3], -left};
}

// Colours of text; the black one is the host's own.
class DxfTextFill {
public:
    explicit DxfTextFill(int16_t color) {
        if (color < 0) color = dxfDrawing.layerColor;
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
    if (entity.Integer(72, kTextLeft) == kTextFit)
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

int16_t JustificationOf(const DxfEntity& entity) {
    switch (entity.Integer(72, kTextLeft)) {
    case kTextRight:
        return kAlignRight;
    case kTextAligned:
    case kTextFit:
    case kTextMiddle:
        return kAlignFull;
    default:
        return kAlignLeft;
    }
}

// Answers how far the first base line lies below the frame's top.
Fixed FillText(ObjectRef object, std::u16string_view text, int16_t justification, TextStyle& style) {
    const TextBuilding building;
    if (host->InsertObject(object) == -1) throw DxfFailure{kOutOfMemory};
    TextRecord* const record = hostGlobals->currentView->text;
    host->BeginTextEdit(record);
    record->fitsWidth = 1;
    host->SetTextSelection(0, 0, record);
    ParagraphFormat format{};
    format.justification = justification;
    host->ApplyParagraphFormat(record, kParaJustification, &format);
    host->SetTextSelection(0, int32_t(text.size()), record);
    host->SetTextStyle(kFontFaceSizeFill | kCharKerning | kCharScale, &style, 0, record);
    InsertRuns(text, style, record);
    const Fixed ascent = record->lineCount > 0 ? record->lines[0].ascent : 0;
    if (const Status status = host->DrawActiveText(); status != kNoError) throw DxfFailure{status};
    return ascent;
}

struct UprightText {
    ObjectRef object;
    Fixed width;
};

// A text whose base line begins at a point.
UprightText MakeText(const ZVFixedPoint& start, std::u16string_view text, int16_t justification,
                     TextStyle& style) {
    constexpr Fixed kWidth = 10 * kFixedOne; // it grows to that of the text
    const ObjectRef object = NewObjectOfKind(kObjKindText);
    const FixedRect frame{start.v, start.h, start.v, drafting::Sum(start.h, kWidth)};
    host->SetObjectFrame(object, &frame);
    const Fixed baseLine = FillText(object, text, justification, style);
    FixedRect bounds;
    host->GetObjectPlacedBounds(object, &bounds);
    host->OffsetObject(object, drafting::Difference(start.h, bounds.left), -baseLine);
    return {object, drafting::Difference(bounds.right, bounds.left)};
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
    // Without a block that is the layer's.
    const bool lacksBlock = entity.Color() == kDxfColorOfBlock && !transform;
    const DxfTextFill fill(lacksBlock ? kDxfColorOfLayer : entity.Color());
    TextStyle style =
        BuildDxfTextStyle(entity, font, PointSizeForHeight(height, measures, text.size()), fill.Reference());
    FillRoomBetweenPoints(entity, text, style);

    const ZVFixedPoint start = entity.ToPage(entity.Point(10));
    const auto [object, width] = MakeText(start, text, JustificationOf(entity), style);
    objects.push_back(object);
    const auto partOfSize = [&](double part) { return Fixed(style.Size() * part); };
    const Turn turn = TurnOf(entity);
    const ZVFixedPoint way = WayToBaseLine(entity, turn, width, partOfSize(measures.CapitalHeight()),
                                           partOfSize(measures.descent));
    host->OffsetObject(object, way.h, way.v);
    RotateDxfText(object, start, turn);
}
