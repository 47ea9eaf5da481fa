#include "Platform/Host/Desk/Commands/Reach.h"

#include "Core/API/Input.h"
#include "Core/API/ObjectMessages.h"
#include "Platform/Host/Document/Layers/Layers.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Selection.h"

#include <algorithm>

static void AddObjectsOf(const Layer& layer, std::vector<ObjectRef>& objects) {
    for (const Object& object : layer.objects) objects.push_back(object.reference);
}

std::vector<ObjectRef> PageObjects() {
    std::vector<ObjectRef> objects;
    if (const Document* document = CurrentDocument())
        for (const PageLayer& shown : document->currentPage->layers) AddObjectsOf(*shown.layer, objects);
    return objects;
}

std::vector<ObjectRef> DocumentObjects() {
    std::vector<ObjectRef> objects;
    if (const Document* document = CurrentDocument())
        for (const auto& layer : document->layers) AddObjectsOf(*layer, objects);
    return objects;
}

std::vector<ObjectRef> SelectableObjects() {
    std::vector<ObjectRef> objects = PageObjects();
    std::erase_if(objects, [&](ObjectRef reference) {
        const Object& object = *FindObject(reference);
        return !IsDrawn(object) || (object.header.flags & kObjectNotSelectable) ||
               !IsLayerEditable(LayerOf(object)->number);
    });
    return objects;
}

bool IsWithinReach(ObjectRef object) {
    return object != kNoObject && !IsLayerLocked(GetObjectLayer(object));
}

void MoveSelected(Fixed horizontal, Fixed vertical) {
    if (!MayEditSelection("move the objects")) return;
    ChangeObjects("Move", kOperationMove, [&] { MoveObjectBy(kSelection, horizontal, vertical); });
}

ZVFixedPoint NudgeOf(int16_t key) {
    constexpr ZVFixedPoint kSteps[] = {{0, -kFixedOne}, {0, kFixedOne}, {-kFixedOne, 0}, {kFixedOne, 0}};
    return key >= kKeyLeft && key <= kKeyDown ? kSteps[key - kKeyLeft] : ZVFixedPoint{};
}
