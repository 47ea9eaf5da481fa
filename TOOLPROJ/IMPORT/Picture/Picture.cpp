#include "TOOLPROJ/IMPORT/Picture/Picture.h"

#include "TOOLPROJ/IMPORT/Suites.h"
#include "TOOLPROJ/IMPORT/Texts.h"

namespace import {
namespace {
// The host walks groups by recursion.
constexpr size_t kDeepestGroups = 64;

LayerRef LayerOfPage(int32_t number) {
    return suites.pageSuite->GetNthPageLayer({}, number);
}

// The page may have its guide layer already, anywhere among the others.
int32_t NumberOnPage(LayerRef layer) {
    int32_t number = suites.pageSuite->CountPageLayers({});
    while (number > 0 && LayerOfPage(number) != layer) --number;
    return number;
}

// One object that stands for its group has a transparency of its own already.
void AddTransparency(const obj::CObjBase& object, const ObjectTransparency& more) {
    const ObjectTransparencySuite* const suite = suites.objectTransparencySuite;
    if (!object || !suite) return;
    ObjectTransparency own;
    host->GetObjectTransparency(object.hostObject, &own);
    if (more.opacity != kOpaque.opacity)
        suite->SetObjectOpacity(object.hostObject, (own.opacity * more.opacity + 127) / 255);
    if (more.transferMode != kOpaque.transferMode)
        suite->SetObjectBlendMode(object.hostObject, more.transferMode);
}
} // namespace

void ClipRegions::BeginRegion(int32_t number) {
    open = &figureTable.try_emplace(number, false, true).first->second;
    open->ResetFigure();
    open->EnsureFigureOpen();
}

void ClipRegions::SetRegionIndicator(int32_t number, uint8_t indicator) {
    const auto found = figureTable.find(number);
    if (found != figureTable.end()) found->second.indicator = indicator;
}

void CPicture::PlacePictureLayer(int32_t id, const std::string& name, bool isGuide) {
    const PageSuite& pages = *suites.pageSuite;
    const int32_t count = pages.CountPageLayers({});
    LayerRef layer;
    if (layerCount == 0) {
        layerTable.try_emplace(id, LayerEntry{{}, 1});
        layer = LayerOfPage(count);
        if (!layer && !name.empty()) ThrowHostFailure();
        ++layerCount;
    } else if (layerTable.contains(id)) {
        layer = LayerOfPage(layerTable.at(id).number);
        pages.SetCurrentLayer(layer);
    } else {
        ++layerCount;
        layer = isGuide ? suites.guideSuite->NewPageGuides(pages.GetCurrentPage())
                        : pages.NewPageLayer({}, count + 1);
        if (!layer) ThrowHostFailure();
        layerTable.try_emplace(id, LayerEntry{{}, NumberOnPage(layer)});
        pages.SetCurrentLayer(layer);
    }
    layerStack.push_back(&layerTable.at(id));
    if (!name.empty()) pages.SetLayerName(layer, name.c_str());
}

void CPicture::PopPictureLayer() {
    if (!layerStack.empty()) layerStack.pop_back();
    if (!layerStack.empty()) suites.pageSuite->SetCurrentLayer(LayerOfPage(layerStack.back()->number));
}

void CPicture::ApplyPictureLayerFlags(uint32_t flags) const {
    constexpr uint32_t kVisible = 1, kLocked = 2;
    const LayerRef layer = layerStack.empty() ? LayerRef() : LayerOfPage(layerStack.back()->number);
    if (!layer) return;
    suites.pageSuite->SetLayerVisibleOnPage({}, layer, flags & kVisible);
    suites.pageSuite->SetLayerLocked(layer, flags & kLocked);
}

void CPicture::AddObjectToPicture(const obj::CObjBase& object) {
    constexpr int32_t kFirstLayerId = 1;
    if (!object) return;
    object.RecalculateHostObject(true);
    const obj::CObjBase placed = WrapInGroup(object);
    if (!guideMode && !groupStack.empty()) return groupStack.back().groupObject.AddToGroup(placed);
    if (layerStack.empty()) PlacePictureLayer(kFirstLayerId, "", false);
    layerStack.back()->objects.AddToGroup(placed);
}

void CPicture::BeginGroup() {
    const ObjectTransparency transparency = std::exchange(groupTransparency, kOpaque);
    if (groupStack.size() < kDeepestGroups)
        groupStack.push_back({{}, transparency});
    else
        ++mergedGroups;
}

obj::CObjBase CPicture::EndGroup() {
    if (mergedGroups > 0) {
        --mergedGroups;
        return {};
    }
    if (groupStack.empty()) return {}; // it was begun in another picture
    const auto [group, transparency] = groupStack.back();
    groupStack.pop_back();
    AddTransparency(group, transparency);
    return group;
}

obj::CObjBase CPicture::WrapInGroup(const obj::CObjBase& object) const {
    obj::CObjBase wrapped(object.hostObject);
    size_t clips = 0;
    for (const auto& [number, region] : regions.All()) {
        if (!region.result || region.indicator != kRegionClips) continue;
        if (++clips > kDeepestGroups) break;
        const obj::CObjBase copy(host->DuplicateObject(region.result.hostObject));
        if (!copy) throw zv::ZvBadAllocException();
        copy.RecalculateHostObject(true);
        // An object has one clip path: a further one needs a new group around it.
        const ObjectRef clipped = wrapped.hostObject;
        const bool hasClip = host->GetClipPathObject(clipped) != kNoObject;
        if (hasClip) wrapped = obj::CObjBase(clipped);
        wrapped.AddToGroup(copy);
        host->SetClipPathObject(hasClip ? wrapped.hostObject : clipped, copy.hostObject);
    }
    return wrapped;
}

obj::CObjBase CPicture::AttachPendingParts() {
    if (pendingFigure.result) ApplyAttributesToObject(pendingFigure.result, AttributeKind::kFill);
    if (fill.interiorStyle == kInteriorHollow) pendingFigure.penHolder.ReleaseHostObject();
    obj::CObjBase parts;
    for (obj::CObjBase* part : {&pendingFigure.penHolder, &pendingFigure.result})
        if (*part) parts.AddToGroup(part->Take());
    return parts;
}

std::vector<obj::CObjBase> CPicture::TakeCreatedObjects() {
    std::vector<obj::CObjBase> objects;
    for (auto& [id, layer] : layerTable) objects.push_back(layer.objects.Take());
    for (CGroupDef& group : groupStack) objects.push_back(group.groupObject.Take());
    std::erase_if(objects, [](const obj::CObjBase& object) { return !object; });
    return objects;
}

} // namespace import
