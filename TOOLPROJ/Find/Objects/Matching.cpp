#include "TOOLPROJ/Find/Objects/Matching.h"

#include "Core/API/CurveText.h"
#include "Core/API/PaintObjects.h"
#include "TOOLPROJ/Find/Objects/Inks.h"
#include "TOOLPROJ/Find/TextIds.h"
#include "TOOLPROJ/kits/owners/Undo.h"
#include "TOOLPROJ/kits/texts/Texts.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"

#include <algorithm>
#include <cstring>

namespace {
constexpr int16_t kPaintKind = kObjKindTool;
constexpr int16_t kKinds[kTypeCells] = {kObjKindText,  kPaintKind,   kObjKindBezier,    kObjKindPolygon,
                                        kObjKindGroup, kObjKindRect, kObjKindRoundRect, kObjKindOval,
                                        kObjKindArc,   kObjKindLine};
constexpr int32_t kAlertHelp = 475;

bool HasStroke(const ObjectHeader& header, AttributeRef stroke) {
    if (host->GetLineStyleKind(stroke) == 0 && !header.lineStyle && header.kind != kObjKindGroup) return true;
    return header.kind != kObjKindText && stroke && stroke == header.lineStyle;
}

bool HasName(ObjectRef object, const char* wanted) {
    char name[sizeof ObjectCriteria::name] = {};
    host->GetObjectName(object, name, sizeof name);
    return std::strcmp(name, wanted) == 0;
}

bool IsOfKind(ObjectRef object, int16_t kind) {
    if (kind == kPaintKind) {
        const AcquiredSuite<PaintObjectSuite> paint("KTR ZV Paint Object Suite");
        return paint && paint->IsPaintObject(object);
    }
    return host->GetObjectKind(object) == kind ||
           (kind == kObjKindText && OwnerCode(host->GetObjectInfo(object, kInfoOwner)) == kToolCodePathtext);
}

// The host has no objects with live layers but those with live effects, which don't count.
bool HasLiveLayers(ObjectRef) {
    return false;
}

void SelectInLayer(LayerRef layer, const ObjectCriteria& set) {
    const bool isSearched = GetPaletteState().searchAllVisibleLayers ? Pages().IsLayerVisibleOnPage({}, layer)
                                                                     : layer == Pages().GetCurrentLayer();
    const int32_t count = isSearched ? Pages().CountLayerObjects(layer) : 0;
    if (count == 0) return;
    host->BeginProgress(LoadResString(kTextFinding), count);
    for (int32_t i = 1; i <= count; ++i, host->StepProgress())
        if (const ObjectRef object = Pages().GetNthLayerObject(layer, i); MatchesCriteria(object, set))
            host->AddToSelection(object);
    host->EndProgress();
}

void ReadSelectedObjectAttributes(ObjectRef object, ObjectCriteriaList& list) {
    ObjectCriteria& set = list.entries[list.current];
    const ObjectHeader& header = *host->GetObjectHeader(object);
    const bool isRaster = host->IsRasterObject(object);
    const bool hasOutline = !isRaster && header.pen && host->GetLineStyleKind(header.lineStyle) != 0;
    set.fillInk = isRaster ? AttributeRef() : HoldAttribute(header.fill);
    set.stroke = hasOutline ? HoldAttribute(header.lineStyle) : AttributeRef();
    if (hasOutline || isRaster) set.penInk = isRaster ? AttributeRef() : HoldAttribute(header.pen);
    if (!host->GetObjectName(object, set.name, sizeof set.name)) *set.name = 0;
    list.typeCell = header.kind == kObjKindTool && !isRaster ? -1 : TypeCellOfKind(header.kind);
    if (list.typeCell > 0) set.kind = uint8_t(header.kind);
    set.liveLayer = HasLiveLayers(object);
    set.liveEffect = host->IsLiveEffectObject(object);
    set.lens = host->IsLensObject(object);
}

void ApplySelectedAttributes(ObjectCriteria& set, bool hasType) {
    set.Set(kByPen | kByStroke, bool(set.stroke));
    set.Set(kByFill, bool(set.fillInk));
    set.Set(kByType, hasType);
    set.Set(kByName, *set.name);
    set.Set(kByNumber, false);
    set.Set(kByLiveLayers, set.liveLayer);
    set.Set(kByLiveEffects, set.liveEffect);
    set.Set(kByLens, set.lens);
}

Status TurnTo(PageRef page) {
    host->SendToolEvent(kMsgTrackerEnd, nullptr);
    if (const Status status = host->PreparePageTurn()) return status;
    if (const Status status = host->TurnToPage(page)) return status;
    const Status status = host->RefreshAfterPageTurn();
    CallPagePaletteTool();
    return status;
}
} // namespace

int16_t KindOfTypeCell(int32_t cell) {
    return cell >= 1 && cell <= kTypeCells ? kKinds[cell - 1] : int16_t(-1);
}

int32_t TypeCellOfKind(int16_t kind) {
    const int16_t* const found = std::ranges::find(kKinds, kind);
    return found == std::end(kKinds) ? -1 : int32_t(found - kKinds) + 1;
}

bool MatchesCriteria(ObjectRef object, const ObjectCriteria& set) {
    const ObjectHeader& header = *host->GetObjectHeader(object);
    const auto ignores = [&](Criterion criterion) { return !(set.criteria & criterion); };
    return (ignores(kByFill) || (set.fillInk && set.fillInk == header.fill)) &&
           (ignores(kByPen) || (set.penInk && set.penInk == header.pen)) &&
           (ignores(kByStroke) || HasStroke(header, set.stroke)) &&
           (ignores(kByName) || HasName(object, set.name)) &&
           (ignores(kByType) || IsOfKind(object, set.kind)) &&
           (ignores(kByLiveLayers) || HasLiveLayers(object)) &&
           (ignores(kByLiveEffects) || host->IsLiveEffectObject(object)) &&
           (ignores(kByLens) || host->IsLensObject(object)) &&
           (ignores(kByNumber) || object.value == set.objectNumber);
}

void SelectMatches() {
    if (GetCurrentCriteria().IsEmpty()) {
        host->ShowAlertWithHelp(LoadResString(kTextNoAttribute), LoadResString(kHostTextOK), "", "",
                                kAlertHelp);
        return;
    }
    const SelectionSuite& selection = *hostGlobals->hostServices->selection;
    const bool adds = GetPaletteState().addToSelection;
    adds ? selection.HideSelectionMarks() : host->DeselectAll();
    const int32_t before = host->CountMembers(kSelection);
    for (int32_t n = 1; n <= GetCriteriaList().count; ++n)
        for (int32_t i = 1; i <= Pages().CountPageLayers({}); ++i)
            SelectInLayer(Pages().GetNthPageLayer({}, i), ObjectCriteria(GetCriteriaList().entries[n]));
    selection.ShowSelectionMarks();
    if (host->CountMembers(kSelection) <= before) Inform(adds ? kTextNoneAdded : kTextNoneFound);
}

void TakeSelectedAttributes() {
    ObjectCriteriaList& list = GetCriteriaList();
    ObjectCriteria& set = list.entries[list.current];
    if (host->CountMembers(kSelection) == 1) {
        ReadSelectedObjectAttributes(host->GetMember(kSelection, 0), list);
        ApplySelectedAttributes(set, list.typeCell > 0);
    } else {
        list.typeCell = 0;
        *set.name = 0;
        set.liveLayer = set.liveEffect = set.lens = 0;
        set.criteria &= kByNumber;
    }
    if (list.typeCell <= 0) list.typeCell = TypeCellOfKind(kObjKindBezier);
}

void NextPageCommand() {
    const int16_t kind = hostGlobals->hostServices->documents->GetDocumentKind();
    const TextId name = kind == kDocumentIllustration   ? kTextNextSheet
                        : kind == kDocumentPresentation ? kTextNextSlide
                                                        : kTextNextPage;
    const std::string title = LoadResString(name).GetResString();
    const int32_t next = Pages().GetPageEntryIndex(kSlides, Pages().GetCurrentPage()) + 1;
    if (next > Pages().CountPageEntries(kSlides)) return;
    UndoableChange change((LoadResString(kTextUndo).GetResString() + title).c_str(),
                          (LoadResString(kTextRedo).GetResString() + title).c_str());
    const Status status =
        change.Refusal() ? change.Refusal() : change.End(TurnTo(Pages().GetPageEntry(kSlides, next)));
    host->ReportError(status, title.c_str(), nullptr);
}
