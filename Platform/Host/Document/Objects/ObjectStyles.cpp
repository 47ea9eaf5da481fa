// Named styles that objects follow.
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Parts.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Ground/State.h"

#include <algorithm>
#include <utility>

static const std::vector<AttributeRef>& Styles() {
    static const std::vector<AttributeRef> none;
    const Document* document = CurrentDocument();
    return document ? document->styles : none;
}

ObjectStyleRecord* GetObjectStyleRecord(AttributeRef reference) {
    const Attribute* attribute = FindAttribute(reference);
    return attribute ? attribute->style.get() : nullptr;
}

static int32_t CountObjectStyles() {
    return int32_t(Styles().size());
}

static AttributeRef FirstObjectStyle() {
    return Styles().empty() ? AttributeRef{} : Styles().front();
}

static AttributeRef NextObjectStyle(AttributeRef style) {
    const auto found = std::ranges::find(Styles(), style);
    return found == Styles().end() || found + 1 == Styles().end() ? AttributeRef{} : found[1];
}

AttributeRef CreateObjectStyle(const ObjectStyleRecord* record) {
    Document* document = CurrentDocument();
    if (!document) return {};
    Attribute attribute;
    attribute.style = std::make_unique<ObjectStyleRecord>(*record);
    ObjectStyleRecord& kept = *attribute.style;
    for (const AttributeRef part : {kept.pen, kept.fill, kept.lineStyle}) RetainAttribute(part);
    const AttributeRef style = AddAttribute(std::move(attribute));
    kept.style = style;
    document->styles.push_back(style);
    return style;
}

static void ReadObjectStyle(AttributeRef style, ObjectStyleRecord* record) {
    const ObjectStyleRecord* kept = GetObjectStyleRecord(style);
    *record = kept ? *kept : ObjectStyleRecord{};
}

void SetObjectStyle(ObjectRef reference, AttributeRef style) {
    Object* object = FindObject(reference);
    if (!object || (!style && !object->extras)) return;
    SetAttribute(ExtrasOf(*object).style, style);
    if (!style) object->extras->styleMask = 0;
}

static void FreeStyle(AttributeRef style) {
    const std::unique_ptr<ObjectStyleRecord> record = std::move(FindAttribute(style)->style);
    for (const AttributeRef part : {record->pen, record->fill, record->lineStyle}) ReleaseAttribute(part);
    ReleaseAttribute(style);
}

static void ReleaseObjectStyle(AttributeRef style) {
    const Attribute* attribute = FindAttribute(style);
    Document* document = CurrentDocument();
    if (!document || !attribute || !attribute->style || !attribute->style->hidden || attribute->uses > 1)
        return;
    std::erase(document->styles, style);
    FreeStyle(style);
}

void FreeStylesOf(Document& document) {
    for (const AttributeRef style : std::exchange(document.styles, {})) FreeStyle(style);
}

void BuildObjectStyles(AttributeProcs& procs) {
    procs.CountObjectStyles = CountObjectStyles;
    procs.FirstObjectStyle = FirstObjectStyle;
    procs.NextObjectStyle = NextObjectStyle;
    procs.CreateObjectStyle = CreateObjectStyle;
    procs.ReadObjectStyle = ReadObjectStyle;
    procs.GetObjectStyleRecord = GetObjectStyleRecord;
    procs.ReleaseObjectStyle = ReleaseObjectStyle;
    procs.SetObjectStyle = SetObjectStyle;
}
