#include "TOOLPROJ/PDF/Filter/Structure.h"

#include "Core/API/Layers.h"

namespace {
// Answers the section's properties, which can be added to until the next operation.
CPdfDictionary& BeginMarkedContent(CPdfContentStream& contents, NameId tag) {
    auto owned = std::make_unique<CPdfDictionary>();
    CPdfDictionary& properties = *owned;
    properties.SetString("Subtype"_name, "ORVANE 7.0");
    contents.AppendOperation(op::kBeginMarked, {double(tag)}, std::move(owned));
    return properties;
}

void EndMarkedContent(CPdfContentStream& contents) {
    contents.AppendOperation(op::kEndMarked);
}
} // namespace

void MarkPage(CPdfContentStream& contents, const PageInfoRecord* page) {
    if (!page) return EndMarkedContent(contents);
    CPdfDictionary& properties = BeginMarkedContent(contents, "DocumentSetup"_name);
    if (page->title[0]) properties.SetString("Title"_name, page->title);
    properties.SetNameId("Mode"_name, page->side == kPageLeft    ? "Left"_name
                                      : page->side == kPageRight ? "Right"_name
                                                                 : "Single"_name);
    properties.SetBoolean("Editable"_name, page->isEditable);
    properties.SetBoolean("IsMaster"_name, page->isMaster);
    properties.SetIntegers("RulerOrigin"_name, {page->rulerOriginX, page->rulerOriginY});
}

void MarkLayer(CPdfContentStream& contents, const LayerInfoRecord* layer) {
    if (!layer) return EndMarkedContent(contents);
    CPdfDictionary& properties = BeginMarkedContent(contents, "Layer"_name);
    properties.SetString("Title"_name, layer->title);
    properties.SetBoolean("Visible"_name, layer->isVisible);
    properties.SetBoolean("Editable"_name, layer->isEditable);
    properties.SetBoolean("Printed"_name, layer->isPrinted);
    properties.SetBoolean("Dimmed"_name, layer->isDimmed);
    properties.SetBoolean("IsMaster"_name, layer->isMaster);
    properties.SetBoolean("HasGrid"_name, layer->isGrid);
    properties.SetBoolean("HasGuide"_name, layer->isGuide);
    const uint16_t* const parts = layer->color.components;
    if (layer->hasColor)
        properties.SetIntegers("HasColor"_name, {layer->color.model, parts[0], parts[1], parts[2], parts[3]});
}

void MarkObject(CPdfContentStream& contents) {
    contents.AppendOperation(op::kMarkPoint, {double(GetNameIdForText("OrvaneObject"))});
}
