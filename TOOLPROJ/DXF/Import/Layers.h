// The drawing's layers and those of the page that stand for them.
#pragma once

#include "TOOLPROJ/DXF/Import/Drawing.h"

#include <string_view>

// Makes the page's layer too, and makes it the current one.
void AddDxfLayer(DxfLayerEntry entry);

// The points where dimensions begin lie on a layer of this name, in whatever letters. They don't show.
bool IsDxfDefpoints(const std::string& layerName);

// New objects go to the layer, which is made when the tables don't have it. Without a name nothing changes.
void SelectDxfLayer(const std::string& name);

// Whatever happens in between, the same layer and colour are current again afterwards.
class KeptDxfLayer {
public:
    KeptDxfLayer();
    ~KeptDxfLayer();
    KeptDxfLayer(const KeptDxfLayer&) = delete;
    KeptDxfLayer& operator=(const KeptDxfLayer&) = delete;

private:
    int32_t layer;
    int16_t color;
};

// Of an object on another layer than a second one: whether that layer won't show.
bool IsHiddenBesideOther(ObjectRef object, ObjectRef other);

void HideDxfLayers();

// Takes away what a failed import has added.
void RemoveDxfLayers();

// Its place among the drawing's line types; -1 for an unbroken or unknown one.
int16_t FindDxfLineType(std::string_view name);
