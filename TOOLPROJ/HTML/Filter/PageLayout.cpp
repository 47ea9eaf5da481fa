#include "TOOLPROJ/HTML/Filter/PageLayout.h"

#include "Core/API/WebObjects.h"
#include "TOOLPROJ/HTML/Filter/TextLines.h"
#include "TOOLPROJ/kits/exportfilter/Support/Suites.h"
#include "TOOLPROJ/kits/exportfilter/Walk/ViewState.h"
#include "TOOLPROJ/kits/iterator/ObjectIterator.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/owners/Undo.h"

#include <algorithm>

namespace {
constexpr uint32_t kPlainLine = 1;

const PageSuite& Pages() {
    return *hostGlobals->hostServices->pages;
}

bool IsText(ObjectRef object) {
    return host->GetObjectKind(object) == kObjKindText;
}

bool IsNoText(ObjectRef object) {
    return !IsText(object);
}

bool IsWebObject(ObjectRef object) {
    return OwnerOf(object) == kOwnerAnimatedGif || OwnerOf(object) == kToolCodeButton;
}

bool IsPlainOrNone(AttributeRef fill) {
    return host->GetFillKind(fill) == kFillNone || host->GetFillKind(fill) == kFillColor;
}

bool IsTransformed(ObjectRef object) {
    Matrix matrix;
    return host->GetObjectMatrix(object, &matrix) &&
           (matrix.m[0] != kFixedOne || matrix.m[4] != kFixedOne || matrix.m[1] || matrix.m[3]);
}

bool IsVertical(ObjectRef text) {
    const ObjectLock<> lock(text);
    TextObjectInfo info{};
    return host->GetTextObjectInfo(text, &info) && info.flags & kTextVertical;
}

// By itself, or as all of its group.
bool ShowsOnlyInPart(ObjectRef object) {
    ObjectTransparency transparency;
    host->GetObjectTransparency(object, &transparency);
    if (transparency.opacity != 255 || transparency.transferMode > 1 ||
        host->GetClipPathObject(object) != kNoObject ||
        hostGlobals->hostServices->attributes->GetMaskObject(object) != kNoObject)
        return true;
    const ObjectRef group = host->GetEnclosingGroup(object);
    return group != kNoObject && ShowsOnlyInPart(group);
}

// With its frame's line, half of which lies outside, and what moves it without turning it.
FixedRect TextBounds(ObjectRef text) {
    FixedRect bounds;
    host->GetObjectPlacedBounds(text, &bounds);
    const AttributeRef line = host->GetObjectHeader(text)->lineStyle;
    if (host->GetLineStyleKind(line) != kPlainLine) return bounds;
    const auto& pen = *static_cast<const PenRecord*>(host->GetLineStyleData(line));
    const auto moved = [](Fixed side, int64_t by) {
        return Fixed(std::clamp<int64_t>(side + by, INT32_MIN, INT32_MAX));
    };
    return {moved(bounds.top, -int64_t(pen.height) / 2), moved(bounds.left, -int64_t(pen.width) / 2),
            moved(bounds.bottom, pen.height / 2), moved(bounds.right, pen.width / 2)};
}

// The margin is in pixels.
PixelRect PixelsOf(const FixedRect& rect, Fixed margin = 0) {
    const int64_t scale = OutputScale(), more = int64_t(margin) * kFixedOne;
    const auto down = [=](Fixed side) { return int32_t((side * scale - more) >> 32); };
    const auto up = [=](Fixed side) { return -int32_t(-(side * scale + more) >> 32); };
    return {down(rect.top), down(rect.left), up(rect.bottom), up(rect.right)};
}

// At other scales than 1 it stays a little inside the pixels, so that it still names the same.
FixedRect PointsOf(const PixelRect& pixels) {
    const int64_t scale = OutputScale(), inset = scale != kFixedOne;
    const auto side = [=](int64_t pixel, int64_t by) {
        return Fixed(std::clamp<int64_t>(pixel * kFixedOne * kFixedOne / scale + by, INT32_MIN, INT32_MAX));
    };
    return {side(pixels.top, inset), side(pixels.left, inset), side(pixels.bottom, -inset),
            side(pixels.right, -inset)};
}

// The first run that is stretched decides alone.
bool RunsNeedPixels(const TextObjectInfo& info) {
    constexpr double kMostStretch = 1.05;
    for (int16_t i = 0; info.runs && i < info.runs->styleCount; ++i) {
        const TextStyle& style = info.styles[i];
        if (style.useCount <= 0) continue;
        if (style.face & (kFaceOutline | kFaceShadow)) return true;
        // Both over the same denominator; 0 where a ratio isn't set.
        const uint32_t width = uint32_t(style.scaleH) * style.scaleVDenominator;
        const uint32_t height = uint32_t(style.scaleV) * style.scaleHDenominator;
        if (width && height && width != height)
            return double(std::max(width, height)) / std::min(width, height) > kMostStretch;
        if (!IsPlainOrNone(style.fill) || host->GetLineStyleKind(style.frameLineStyle) != 0) return true;
        if (const auto [background, frame] = HighlightsOf(style);
            background.kind > kFillColor || frame.kind > kFillColor)
            return true;
    }
    return false;
}
} // namespace

std::vector<ObjectRef> ExportedObjects(PageRef page) {
    std::vector<ObjectRef> objects;
    CPageIterator iterator(page, true, true);
    ObjectRef object;
    for (IteratorPosition position; iterator.Next(&object, &position);) objects.push_back(object);
    return objects;
}

std::vector<ObjectRef> CollectGroupObjects(ObjectRef object) {
    if (host->GetObjectKind(object) != kObjKindGroup) return {object};
    std::vector<ObjectRef> members;
    for (int32_t i = 0; i < host->CountMembers(object); ++i)
        for (const ObjectRef member : CollectGroupObjects(host->GetMember(object, i)))
            members.push_back(member);
    return members;
}

OwnerCode OwnerOf(ObjectRef object) {
    return host->GetObjectKind(object) == kObjKindTool ? OwnerCode(host->GetObjectInfo(object, kInfoOwner))
                                                       : 0;
}

Fixed OutputScale() {
    return Settings().scaleH > 0 ? Settings().scaleH : kFixedOne;
}

PixelRect ObjectPixelBounds(ObjectRef object) {
    if (IsText(object) && !IsTransformed(object) && !ShowsOnlyInPart(object))
        return PixelsOf(TextBounds(object));
    FixedRect bounds;
    host->GetObjectDrawnBounds(object, &bounds);
    if (bounds.top == bounds.bottom && bounds.left == bounds.right) return {}; // clipped away
    // The thinnest line is a pixel wide, however small the page is drawn.
    Fixed width = 0, height = 0;
    host->GetObjectPenSize(object, &width, &height);
    return PixelsOf(bounds, OutputScale() < kFixedOne && (width || height) ? kFixedOne / 2 : 0);
}

std::pair<LinkHighlight, LinkHighlight> HighlightsOf(const TextStyle& style) {
    if (!(style.flags & kTextLinkStyle)) return {};
    const auto* suite = static_cast<const UrlEngineSuite*>(GetFilterSuite(kPictureUrlFilterSuite));
    LinkRecord record;
    LinkHighlight background, frame;
    if (!suite || suite->CopyLinkRecord(style.linkId, &record, sizeof record, &background, &frame) != 0)
        return {};
    return {background, frame};
}

PageLayout::PageLayout(PageRef page, const HtmlExportSettings& settings)
    : page(page), textRendering(settings.options.iTextRendering), isTable(settings.IsTableLayout()) {
    Pages().GetPageFrame(page, &frame);
    if (isTable) CollectPageObjects();
}

void PageLayout::CollectPageObjects() {
    const FixedRect whole = PointsOf(PixelsOf(frame));
    for (const ObjectRef outer : ExportedObjects(page))
        for (const ObjectRef object : CollectGroupObjects(outer)) {
            FixedRect bounds = PointsOf(ObjectPixelBounds(object));
            bounds.right = std::min(bounds.right, whole.right);
            bounds.bottom = std::min(bounds.bottom, whole.bottom);
            if (bounds.left < bounds.right && bounds.top < bounds.bottom)
                pageObjects.push_back({object, bounds});
        }
}

bool PageLayout::OverlapsAnother(const PageObjectEntry& entry, bool (*counts)(ObjectRef)) const {
    return std::ranges::any_of(pageObjects, [&](const PageObjectEntry& other) {
        return RectsOverlap(entry.bounds, other.bounds) && other.object != entry.object &&
               (!counts || counts(other.object));
    });
}

bool PageLayout::ClassifyObject(ObjectRef object) const {
    const int16_t kind = host->GetObjectKind(object);
    if (markerLayer) return Pages().GetObjectLayer(object) == markerLayer;
    if (IsWebObject(object))
        return OverlapsAnother({object, PointsOf(ObjectPixelBounds(object))}, IsWebObject);
    return kind == kObjKindText ? TextAsImage(object) : kind != kObjKindGroup;
}

bool PageLayout::TextAsImage(ObjectRef text) const {
    if (textRendering == kRenderTextAlways) return true;
    if (markerLayer) return IsInRegions(text);
    const bool isAutomatic = textRendering == kRenderTextAutomatically;
    return (isAutomatic && NeedsPixels(text)) || ShowsOnlyInPart(text) || IsVertical(text) ||
           OverlapsAnother({text, PointsOf(ObjectPixelBounds(text))}, isAutomatic ? nullptr : IsText);
}

bool PageLayout::NeedsPixels(ObjectRef text) const {
    FixedRect bounds;
    host->GetObjectDrawnBounds(text, &bounds);
    if (IsTransformed(text) || bounds.top < 0 || bounds.left < 0 || bounds.right > frame.right ||
        bounds.bottom > frame.bottom)
        return true;
    const bool isInCells = isTable && IsLineByLine(text, isTable); // which nothing can frame
    const ObjectLock<> lock(text);
    TextObjectInfo info{}; // holds until the host is asked for it again
    if (!host->GetTextObjectInfo(text, &info)) return false;
    const ObjectHeader& header = *host->GetObjectHeader(text);
    const uint32_t line = host->GetLineStyleKind(header.lineStyle);
    if (line > kPlainLine || (line && !IsPlainOrNone(header.pen)) || !IsPlainOrNone(header.fill)) return true;
    const bool showsFrame = (line && host->GetFillKind(header.pen)) || host->GetFillKind(header.fill);
    const bool isRectangle = info.frameRecord.shape == 0 || info.frameRecord.shape == 1;
    return (showsFrame && (!isRectangle || isInCells)) || RunsNeedPixels(info);
}

void PageLayout::PlanPictureRegions() {
    if (std::ranges::none_of(pageObjects, [&](const auto& entry) { return OverlapsAnother(entry); })) return;
    Rectangles elements, overlapping, regions, all;
    for (const PageObjectEntry& entry : pageObjects) {
        const bool isElement = !ClassifyObject(entry.object);
        if (isElement) tableObjects.insert(entry.object.value);
        if (!hidesUnderTexts && isElement && IsText(entry.object))
            hidesUnderTexts = OverlapsAnother(entry, IsNoText);
        (isElement ? elements : OverlapsAnother(entry) ? overlapping : regions).push_back(entry.bounds);
        all.push_back(entry.bounds);
    }
    BuildPictureRegions(overlapping, elements, regions);
    KeepCoveringRegions(regions, all);
    if (!CreateRegionMarkers(regions)) ReleaseMarkerLayer();
}

bool PageLayout::CreateRegionMarkers(const Rectangles& regions) {
    const QuietChange quiet;
    markerLayer = Pages().NewPageLayer(page, Pages().CountPageLayers(page) + 1);
    if (!markerLayer) return false;
    constexpr Fixed kUnderHalfPixel = 0x7fff;
    const Fixed inset = OutputScale() == kFixedOne ? 0 : host->DivideFixed(kUnderHalfPixel, OutputScale());
    for (const FixedRect& region : regions) {
        const FixedRect bounds{region.top + inset, region.left + inset, region.bottom - inset,
                               region.right - inset};
        if (bounds.top >= bounds.bottom || bounds.left >= bounds.right) continue;
        const ObjectPlace place{markerLayer, 0, {}};
        const ObjectRef marker =
            hostGlobals->hostServices->objects->NewShapeObject(kObjKindRect, &bounds, &place);
        if (marker == kNoObject) return false;
        host->AssignObjectFill(marker, {});
        host->AssignObjectLineStyle(marker, {});
    }
    return true;
}

void PageLayout::ReleaseMarkerLayer() {
    if (!markerLayer) return;
    const QuietChange quiet;
    Pages().RemovePageLayer(page, std::exchange(markerLayer, {}));
}
