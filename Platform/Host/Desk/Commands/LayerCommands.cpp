#include "Platform/Host/Desk/Commands/LayerCommands.h"

#include "Platform/Host/Desk/Commands/Desk.h"
#include "Platform/Host/Document/Layers/LayerUndo.h"
#include "Platform/Host/Document/Layers/Layers.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Tables.h"

#include <algorithm>

namespace {
Layer& ChosenLayer() {
    return *CurrentDocument()->currentLayer;
}

void ChangeLayer(const std::string& name, const std::function<void(LayerRef layer)>& work) {
    LeaveEditing();
    Change(name, [&] {
        RecordLayerState(ChosenLayer());
        work(ChosenLayer().number);
    });
}
} // namespace

void MakeLayer(const std::string& name) {
    LeaveEditing();
    Change("New Layer", [&] {
        const LayerRef layer = NewPageLayer({}, CountPageLayers({}) + 1);
        SetLayerName(layer, name.c_str());
        ChooseLayerForUndo(*FindLayer(layer));
    });
    DeselectAll();
}

// What comes next, such as a colour, is for this layer, and not for what was drawn on the one before.
void ChooseLayer(Layer& layer) {
    LeaveEditing();
    if (&layer == &ChosenLayer()) return;
    SetCurrentLayer(layer.number);
    DeselectAll();
}

void NameLayer(const std::string& name) {
    ChangeLayer("Name Layer", [&](LayerRef layer) { SetLayerName(layer, name.c_str()); });
}

void LockLayer(bool locks) {
    if (ChosenLayer().isLocked == locks) return;
    ChangeLayer(locks ? "Lock Layer" : "Unlock Layer", [&](LayerRef layer) { SetLayerLocked(layer, locks); });
    if (locks) DeselectObjectsOf(ChosenLayer());
}

void ShowLayer(bool shows) {
    if (IsLayerVisibleOnPage({}, ChosenLayer().number) == shows) return;
    ChangeLayer(shows ? "Show Layer" : "Hide Layer",
                [&](LayerRef layer) { SetLayerVisibleOnPage({}, layer, shows); });
    if (!shows) DeselectObjectsOf(ChosenLayer());
}

void DeleteLayer() {
    LeaveEditing();
    const std::vector<Layer*> layers = LayersOfPage();
    Layer& layer = ChosenLayer();
    if (layer.isLocked) return void(ShowAlert("The layer is locked.", "OK", "", ""));
    if (layers.size() < 2) return void(ShowAlert("A page keeps its last layer.", "OK", "", ""));
    const auto place = std::ranges::find(layers, &layer);
    Layer& next = **(place == layers.begin() ? place + 1 : place - 1);
    Change("Delete Layer", [&] {
        ChooseLayerForUndo(next);
        RemoveLayerForUndo(layer);
    });
}

void DeleteFrontPage() {
    LeaveEditing();
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    if (pages.CountPages() < 2) return void(ShowAlert("A document keeps its last page.", "OK", "", ""));
    if (std::ranges::any_of(LayersOfPage(), &Layer::isLocked))
        return void(ShowAlert("A layer of the page is locked.", "OK", "", ""));
    Change("Delete Page", RemovePageForUndo);
}
