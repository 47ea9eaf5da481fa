// The walk through pages, layers and groups. What has no record of its own kind is drawn and captured.
#include "Core/API/CurveText.h"
#include "Core/API/TextFlow.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/legacydoc/Format/ObjectData.h"
#include "TOOLPROJ/legacydoc/Write/Capture.h"

#include <cmath>
#include <utility>

namespace {
constexpr int32_t kObjectsShare = 90; // percent of the work
constexpr size_t kMostLayers = 32000;

const PageSuite& Pages() {
    return *hostGlobals->hostServices->pages;
}

void TakeObjectAttributes(ObjectRef object, ObjectRecord& record) {
    const AttributeRef fill = host->GetObjectFill(object), pen = host->GetObjectPen(object);
    if (host->GetFillKind(fill) == kFillNone) record.fillPattern = 0;
    if (host->GetFillKind(pen) == kFillNone) record.penPattern = 0;
    const InksOnPaper inks(object);
    record.fillColor = PlainColorOf(fill).value_or(record.fillColor);
    record.penColor = PlainColorOf(pen).value_or(record.penColor);
    Fixed width, height;
    host->GetObjectPenSize(object, &width, &height);
    SetPenSize(record, width, height);
}

ObjectRecord InitToolRecord(ObjectRef object, OwnerCode owner) {
    FixedRect bounds;
    host->GetObjectPlacedBounds(object, &bounds);
    ObjectRecord record = InitObjectRecord(bounds, kObjKindTool);
    TakeObjectAttributes(object, record);
    record.owner = owner;
    return record;
}

template <class Data> bool CopyData(ObjectRef object, Data& data) {
    if (host->GetObjectInfo(object, kInfoDataSize) < int32_t(sizeof data)) return false;
    host->MoveBytes(host->GetObjectData(object), &data, sizeof data);
    return true;
}

// Of LineEndRecord.flags.
constexpr int kInColorOfLine = 1, kGrowsWithPen = 2;

// A dimension's arrowheads hang on its object; the file has them in the dimension.
void TakeArrowheads(ObjectRef object, ObjectRecord& record, DimObjectRecord& dimension) {
    const LineEndRecord* const arrowhead = host->GetEndArrowhead(object);
    if (!arrowhead || GetDimLineEnd(dimension).style) return;
    // The file measures them by the pen, so that a hairline would have none.
    if (record.PenSize(0) == 0) SetPenSize(record, 1, 1);
    const double pen = host->ConvertFixedToDouble(record.PenSize(0));
    const double scale = arrowhead->flags[kGrowsWithPen] ? (2 + pen) / 3 : 1;
    const double size = host->ConvertFixedToDouble(arrowhead->length) * scale / std::min(pen, 1.0);
    LegacyLineEnd end;
    end.style = kTriangleHead;
    end.growth = 0;
    end.size = int16_t(std::clamp(std::round(size), 1.0, double(INT16_MAX)));
    SetDimLineEnd(dimension, end);
}

// Both ends are filled triangles, or bare. Only lines with arrows outside have none at the start.
bool HasUsualEnds(ObjectRef object, const LegacyDimRecord& dimension) {
    const auto isTriangle = [](const LineEndRecord* head) {
        return head && head->length > 0 && head->flags[kInColorOfLine];
    };
    const LineEndRecord* const start = host->GetStartArrowhead(object);
    const LineEndRecord* const end = host->GetEndArrowhead(object);
    if (!end) return !start;
    return isTriangle(end) && (start ? isTriangle(start) : !(dimension.settings.arrowsInside & 0xFF));
}

// Areas and perimeters have no form in the file, and neither have a dimension's matrix and its other ends.
bool WriteDimObject(Writer& writer, ObjectRef object) {
    LegacyDimRecord dimension;
    if (!CopyData(object, dimension)) return false;
    if (dimension.subtype == kDimArea || dimension.subtype == kDimPerimeter) return true;
    const int16_t head = GetDimLineEnd(dimension).style; // of one that comes from such a file
    const bool isOther = head != 0 && head != kTriangleHead;
    if (host->GetObjectMatrix(object, nullptr) || (!isOther && !HasUsualEnds(object, dimension)))
        return false;
    ObjectRecord record = InitToolRecord(object, kOwnerDimension);
    TakeArrowheads(object, record, dimension);
    writer.Add(record, FieldWriter()(dimension).Written());
    return true;
}

// Grids and concentric circles.
bool WriteCountedShape(Writer& writer, ObjectRef object, OwnerCode owner) {
    int16_t values[2];
    if (!CopyData(object, values)) return false;
    ObjectRecord record = InitToolRecord(object, owner);
    record.first = values[0];
    record.second = values[1];
    writer.Add(record);
    return true;
}

bool ConvertKnownKind(Writer& writer, ObjectRef object, int16_t kind) {
    if (host->IsRasterObject(object)) return ConvertPaintImage(writer, object);
    if (kind == kObjKindText) return !host->IsSpecialTextObject(object) && WriteTextRecord(writer, object);
    if (kind != kObjKindTool) return false;
    switch (OwnerCode(host->GetObjectInfo(object, kInfoOwner))) {
    case kOwnerDimension:
        return WriteDimObject(writer, object);
    case kOwnerGrid:
        return WriteCountedShape(writer, object, kOwnerLegacyGrid);
    case kOwnerCircles:
        return WriteCountedShape(writer, object, kOwnerCircles);
    default:
        return false;
    }
}

void ConvertSingle(Writer& writer, ObjectRef object, int16_t kind) {
    const OwnerCode fillKind = host->GetFillKind(host->GetObjectFill(object));
    // A line has nothing to fill, but its arrowheads may have.
    writer.hasSpecialFill = kind != kObjKindLine && (fillKind == kFillGradient || fillKind == kFillHatch);
    bool isKnown = false;
    PlannedRecords pieces =
        writer.PlannedBy([&] { isKnown = !IsClipped(object) && ConvertKnownKind(writer, object, kind); });
    // A faint text that can't stay one is like any other shape.
    const bool isFaintText = !isKnown && kind == kObjKindText && ShowsOthersThrough(writer, object);
    if (!isKnown && !isFaintText && !writer.errorByte)
        pieces = writer.PlannedBy([&] { host->DrawObject(object); });
    const bool hasSpecialFill = std::exchange(writer.hasSpecialFill, false);
    if (isFaintText) return ShowInPicture(writer, object);
    const auto area = isKnown ? pieces.begin() : std::ranges::find_if(pieces, &PlannedRecord::isArea);
    if (hasSpecialFill && area != pieces.end()) area->fill = WriteFillObjects(area->record, object);
    writer.AddPieces(std::move(pieces));
    AddShownObject(writer, object);
}

void ConvertObject(Writer& writer, ObjectRef object);

// A text goes where the shape goes that it fills, such as a callout, or the path that it runs along.
bool IsTextOf(ObjectRef shape, ObjectRef text) {
    if (shape == kNoObject || text == kNoObject) return false;
    LinkRef link = host->FindObjectLink(text, kToolCodePathtext, kPathLinkKey);
    if (host->GetObjectKind(text) == kObjKindText && host->GetTextWrapState(text) == kWrapStateInside)
        link = host->FindObjectLink(text, kToolCodeTextkit, kWrapLinkKey);
    return host->CountObjectLinkMembers(link) == 2 && host->GetObjectLinkMember(link, 0) == text &&
           host->GetObjectLinkMember(link, 1) == shape;
}

// The file has no links: an object and the next one become a group when they belong together. Answers how
// many were converted.
int32_t ConvertWithItsText(Writer& writer, ObjectRef object, ObjectRef next) {
    if (!IsTextOf(object, next) && !IsTextOf(next, object)) {
        ConvertObject(writer, object);
        return 1;
    }
    WriteWaitingPictures(writer);
    writer.AddPieces(writer.PlannedBy([&] {
        ConvertObject(writer, object);
        ConvertObject(writer, next);
        WriteWaitingPictures(writer);
    }));
    return 2;
}

// The clip of a group holds for all of it at once.
void ConvertMembers(Writer& writer, ObjectRef group) {
    if (IsClipped(group)) {
        host->DrawObject(group);
        AddShownObject(writer, group);
        return;
    }
    for (int32_t i = 0, count = host->CountMembers(group); i < count;) {
        const ObjectRef next = i + 1 < count ? host->GetMember(group, i + 1) : kNoObject;
        i += ConvertWithItsText(writer, host->GetMember(group, i), next);
    }
    WriteWaitingPictures(writer);
}

void ConvertObject(Writer& writer, ObjectRef object) {
    const int16_t kind = host->GetObjectKind(object);
    if (writer.errorByte || kind >= kObjKindHidden) return;
    writer.progress.ShowObjectProgress(object.value);
    if (NeedsPicture(writer, object)) {
        ShowInPicture(writer, object);
    } else if (kind == kObjKindGroup) {
        WriteWaitingPictures(writer);
        const size_t shownBelow = writer.shownObjects.size();
        writer.AddGroup(writer.PlannedBy([&] { ConvertMembers(writer, object); }));
        if (IsTransparent(object)) { // its members aren't so by themselves
            writer.shownObjects.resize(shownBelow);
            AddShownObject(writer, object);
        }
    } else {
        // What is transparent lies on bare paper then, and on no picture.
        if (kind == kObjKindText || !IsTransparent(object)) WriteWaitingPictures(writer);
        ConvertSingle(writer, object, kind);
    }
    if (!writer.progress.CountObject()) writer.Check(kWriterCancelled);
}

int32_t CountObjectTree(ObjectRef object) {
    int32_t count = 1;
    if (host->GetObjectKind(object) == kObjKindGroup)
        for (int32_t i = 0; i < host->CountMembers(object); ++i)
            count += CountObjectTree(host->GetMember(object, i));
    return count;
}

struct ExportedLayer {
    PageRef page;
    LayerRef layer;
    std::vector<ObjectRef> objects;
};

// Of a group that isn't selected itself, members may be.
void ListSelected(ObjectRef object, std::vector<ObjectRef>& list) {
    if (host->IsMemberOf(kSelection, object))
        list.push_back(object);
    else
        for (int32_t i = 0; i < host->CountMembers(object); ++i)
            ListSelected(host->GetMember(object, i), list);
}

bool IsChosen(LayerRef layer, const ExportFileParams& request) {
    if (request.scope != kExportLayers || !request.layers) return true;
    const int32_t* const layers = &request.layers[1];
    return std::ranges::count(layers, layers + request.layers[0], layer.value) > 0;
}

// A page's grid and guides are no layers in the file.
std::vector<ExportedLayer> ListLayers(const ExportFileParams& request) {
    std::vector<ExportedLayer> layers;
    for (PageRef page = Pages().GetNthPage(1); page; page = Pages().GetNextPage(page))
        for (int32_t i = 1; i <= Pages().CountPageLayers(page); ++i) {
            const LayerRef layer = Pages().GetNthPageLayer(page, i);
            const int32_t count = Pages().CountLayerObjects(layer);
            if (!IsChosen(layer, request)) continue;
            if (count == 0 && (Pages().IsGridLayer(layer) || Pages().IsGuideLayer(layer))) continue;
            std::vector<ObjectRef> objects;
            for (int32_t k = 1; k <= count; ++k) {
                const ObjectRef object = Pages().GetNthLayerObject(layer, k);
                request.scope == kExportSelection ? ListSelected(object, objects) : objects.push_back(object);
            }
            layers.push_back({page, layer, std::move(objects)});
        }
    return layers;
}

// The page's name stands for its single layer, but doesn't tell several apart.
LayerRecord WriteLayerRecord(const ExportedLayer& exported, int32_t scope, bool isAlone) {
    LayerRecord record;
    if (scope == kExportSelection) {
        record.isVisible = 1;
        PutCountedText(LoadModuleString(kTextSelection), record.name);
        return record;
    }
    record.isVisible = Pages().IsLayerVisibleOnPage(exported.page, exported.layer);
    record.isDimmed = Pages().IsLayerDimmedOnPage(exported.page, exported.layer);
    ColorSpec color;
    record.hasColor = Pages().GetLayerColor(exported.layer, &color);
    if (record.hasColor) record.color = ToRgb(color);
    char name[128] = "";
    if (!isAlone) Pages().GetLayerName(exported.layer, name);
    if (!name[0]) Pages().GetPageName(exported.page, name);
    if (!name[0]) Pages().GetLayerName(exported.layer, name);
    PutCountedText(CutName(name, sizeof record.name - 1), record.name);
    return record;
}

// With the objects listed since the layer before.
void AddLayerRecord(Writer& writer, LayerRecord record) {
    constexpr int32_t kSpareBytes = 20;
    FieldWriter list;
    list.Skip(2);
    for (const int16_t number : writer.layerObjects) list(number);
    record.entryCount = int16_t(writer.layerObjects.size() + 1);
    record.listSize = int32_t(list.Skip(kSpareBytes).Written().size());
    CDualArray& layers = writer.state.layers;
    int32_t index = 0;
    if (!writer.Check(layers.Add(index)) || !writer.Check(layers.SetSize(index, record.listSize))) return;
    std::ranges::copy(FieldWriter()(record).Written(), layers.GetPtr(index));
    std::ranges::copy(list.Written(), layers.GetDataPtr(index));
    writer.state.docRecord.nextOrdinal = record.entryCount;
    writer.layerObjects.clear();
    writer.ordinal = 1;
}
} // namespace

// With its lines. The bounds that it is drawn in end at the window.
static bool ReachesOutOf(const FixedRect& window, ObjectRef object) {
    const int32_t members = host->GetObjectKind(object) == kObjKindGroup ? host->CountMembers(object) : 0;
    for (int32_t i = 0; i < members; ++i)
        if (ReachesOutOf(window, host->GetMember(object, i))) return true;
    if (members) return false;
    if (host->GetStartArrowhead(object) || host->GetEndArrowhead(object)) return true;
    FixedRect placed;
    host->GetObjectPlacedBounds(object, &placed);
    Fixed width, height;
    host->GetObjectPenSize(object, &width, &height);
    const int64_t pen = std::max(width, height);
    return placed.left - pen < window.left || placed.top - pen < window.top ||
           placed.right + pen > window.right || placed.bottom + pen > window.bottom;
}

bool IsClipped(ObjectRef object) {
    const ObjectRef path = host->GetClipPathObject(object);
    if (path == kNoObject) return false;
    const bool isUprightBox = host->GetObjectKind(path) == kObjKindRect &&
                              !host->GetObjectMatrix(path, nullptr) &&
                              !host->GetObjectMatrix(object, nullptr);
    FixedRect window;
    host->GetObjectPlacedBounds(path, &window);
    return !isUprightBox || ReachesOutOf(window, object);
}

bool WalkDocumentForLegacy(Writer& writer, const ExportFileParams& request) {
    const std::vector<ExportedLayer> layers = ListLayers(request);
    if (layers.size() > kMostLayers) return writer.Check(kTooManyRecords);
    int32_t total = 0;
    PageRef firstPage;
    for (const ExportedLayer& layer : layers) {
        if (layer.objects.empty()) continue;
        if (!firstPage) firstPage = layer.page;
        writer.hasSeveralPages |= !(layer.page == firstPage);
    }
    for (const ExportedLayer& layer : layers)
        for (const ObjectRef object : layer.objects) total += CountObjectTree(object);
    if (!writer.Check(writer.state.AddFixedRecords(total))) return false;
    writer.progress.SetObjectProgressTotal(total, kObjectsShare);
    if (total == 0) writer.progress.Advance(kObjectsShare / 100.0);

    const ObjectDrawProcs& view = *hostGlobals->currentView->objectProcs;
    view.BeginViewDrawing();
    const OnExit endDrawing(view.EndViewDrawing);
    const DrawingCapture capture(writer);
    if (!capture) return false;
    PageRef page;
    for (const ExportedLayer& layer : layers) {
        // The pages lie on each other there, but are looked at one by one.
        if (!(std::exchange(page, layer.page) == layer.page)) writer.shownObjects.clear();
        writer.progress.ShowLayer(layer.layer.value);
        const size_t shownBelow = writer.shownObjects.size();
        for (size_t i = 0; i < layer.objects.size();) {
            const ObjectRef object = layer.objects[i];
            const bool isMarked = host->GetObjectFlags(object) & kObjectMarked;
            if (isMarked != writer.objectFlag) WriteWaitingPictures(writer);
            writer.WritePlanned();
            writer.objectFlag = isMarked;
            const ObjectRef next = i + 1 < layer.objects.size() ? layer.objects[i + 1] : kNoObject;
            i += size_t(ConvertWithItsText(writer, object, next));
        }
        WriteWaitingPictures(writer);
        writer.WritePlanned();
        if (layer.layer == Pages().GetCurrentLayer())
            writer.state.docRecord.currentLayerIndex = int16_t(writer.state.layers.Count());
        if (!Pages().IsLayerVisibleOnPage(layer.page, layer.layer)) writer.shownObjects.resize(shownBelow);
        const bool isAlone = std::ranges::count(layers, layer.page, &ExportedLayer::page) == 1;
        AddLayerRecord(writer, WriteLayerRecord(layer, request.scope, isAlone));
    }
    return !layers.empty() && !writer.errorByte;
}
