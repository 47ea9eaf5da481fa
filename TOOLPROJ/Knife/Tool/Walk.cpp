#include "TOOLPROJ/Knife/Tool/Walk.h"

#include "TOOLPROJ/Knife/Tool/Paints.h"
#include "TOOLPROJ/Knife/Tool/Pieces.h"
#include "TOOLPROJ/Knife/Tool/Places.h"
#include "TOOLPROJ/Knife/Tool/Texts.h"
#include "TOOLPROJ/kits/owners/Undo.h"

#include <optional>
#include <set>

namespace knife {

namespace {

constexpr Status kCannotExpand = -1;

constexpr struct {
    OwnerCode owner;
    TextId why;
} kRefusedOwners[] = {
    {FourCC("OLnk"), kTextSmartLines},
    {FourCC("MACO"), kTextMacros},
    {FourCC("DIMN"), kTextDimensions},
    {FourCC("#Gde"), kNoText},
    // Lettering on a path, and placed EPSF files.
    {FourCC("ZvTe"), kTextTexts},
    {FourCC("EGIN"), kTextImages},
};

std::optional<TextId> WhyNotCut(ObjectRef object) {
    const int16_t kind = host->GetObjectKind(object);
    if (kind >= kObjKindHidden) return kNoText;
    if (kind == kObjKindTool)
        for (const auto& [owner, why] : kRefusedOwners)
            if (owner == static_cast<OwnerCode>(host->GetObjectInfo(object, kInfoOwner))) return why;

    const PageSuite& pages = *hostGlobals->hostServices->pages;
    if (host->IsObjectLocked(object) || !pages.IsLayerEditable(pages.GetObjectLayer(object)))
        return kTextLocked;
    if (kind == kObjKindText) return kTextTexts;
    // Of a picture nothing would be left but the pieces of its frame.
    if (host->IsRasterObject(object) || kind == kObjKindPicture || kind == kObjKindMetafile)
        return kTextImages;
    return {};
}

std::vector<ObjectRef> MembersOf(ObjectRef group) {
    std::vector<ObjectRef> members(host->CountMembers(group));
    for (int32_t i = 0; i < std::ssize(members); ++i) members[i] = host->GetMember(group, i);
    return members;
}

class Walk {
public:
    explicit Walk(const Stroke& knife) : stroke(knife) {}

    Status CutEach(const std::vector<ObjectRef>& objects) {
        for (const ObjectRef object : objects)
            if (const Status status = CutObjectTree(object)) return status;
        return kNoError;
    }

private:
    bool CanKnifeCut(ObjectRef object) {
        const std::optional<TextId> why = WhyNotCut(object);
        if (why && *why != kNoText && told.insert(*why).second)
            host->ShowNotice(LoadResString(*why), LoadResString(kTextOK));
        return !why;
    }

    Status CutObjectTree(ObjectRef object) {
        FixedRect bounds;
        host->GetObjectPlacedBounds(object, &bounds);
        if (!host->RectsIntersect(&bounds, &stroke.bounds) || !CanKnifeCut(object)) return kNoError;

        const int16_t kind = host->GetObjectKind(object);
        if (kind == kObjKindGroup) return CutEach(MembersOf(object));
        // The outline of a filled arc doesn't close the sector that one sees.
        if (kind == kObjKindTool || (kind == kObjKindArc && host->GetObjectFill(object)))
            return CutToolObject(object);
        bool wasCut = false;
        const Status status = CutPathObject(object, stroke.path, wasCut);
        cutCount += wasCut;
        return status;
    }

    // It gives way to plain objects, but only when the stroke cuts any of those.
    Status CutToolObject(ObjectRef object) {
        UndoableChange change;
        if (change.Refusal()) return change.Refusal();
        OwnedObject expanded;
        const Status expansion = host->ExpandToolObject(object, expanded.Receive());
        if (expansion != kNoError || !expanded) return expansion == kCannotExpand ? kNoError : expansion;

        const ObjectRef plain = expanded.Get();
        const int before = cutCount;
        if (const Status status = AddAtPlace(std::move(expanded), PlaceOf(object))) return status;
        PassOnBelongings(object, {plain});
        if (const Status status = CutObjectTree(plain)) return status;
        return cutCount == before ? kNoError : change.End(DeleteCutObject(object));
    }

    const Stroke& stroke;
    std::set<TextId> told;
    int cutCount = 0;
};

} // namespace

Status CutLayerObjects(const Stroke& stroke) {
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    const LayerRef layer = pages.GetCurrentLayer();
    std::vector<ObjectRef> fromTheTop;
    for (int32_t i = pages.CountLayerObjects(layer); i >= 1; --i)
        fromTheTop.push_back(pages.GetNthLayerObject(layer, i));
    return Walk(stroke).CutEach(fromTheTop);
}

Status CutSelectedObjects(const Stroke& stroke) {
    return Walk(stroke).CutEach(MembersOf(kSelection));
}

} // namespace knife
