// Named styles that objects follow, and the modules that own kinds of fill.
#include "Platform/Host/Attributes/Attributes.h"
#include "Platform/Host/Objects/Table.h"
#include "Platform/Host/State.h"
#include "Platform/Host/Tables.h"

#include <algorithm>

namespace {
struct StyleList {
    std::vector<AttributeRef> styles;
    std::vector<FillOwnerRecord> owners;
};

ObjectStyleRecord* GetObjectStyleRecord(AttributeRef reference) {
    const Attribute* attribute = FindAttribute(reference);
    return attribute ? attribute->style.get() : nullptr;
}

int32_t CountObjectStyles() {
    return int32_t(State<StyleList>().styles.size());
}

AttributeRef FirstObjectStyle() {
    const auto& styles = State<StyleList>().styles;
    return styles.empty() ? AttributeRef{} : styles.front();
}

AttributeRef NextObjectStyle(AttributeRef style) {
    const auto& styles = State<StyleList>().styles;
    const auto found = std::ranges::find(styles, style);
    return found == styles.end() || found + 1 == styles.end() ? AttributeRef{} : found[1];
}

AttributeRef CreateObjectStyle(const ObjectStyleRecord* record) {
    Attribute attribute;
    attribute.style = std::make_unique<ObjectStyleRecord>(*record);
    ObjectStyleRecord& kept = *attribute.style;
    for (const AttributeRef part : {kept.pen, kept.fill, kept.lineStyle}) host->RetainAttribute(part);
    const AttributeRef style = AddAttribute(std::move(attribute));
    kept.style = style;
    State<StyleList>().styles.push_back(style);
    return style;
}

void ReadObjectStyle(AttributeRef style, ObjectStyleRecord* record) {
    const ObjectStyleRecord* kept = GetObjectStyleRecord(style);
    *record = kept ? *kept : ObjectStyleRecord{};
}

void SetObjectStyle(ObjectRef reference, AttributeRef style) {
    Object* object = FindObject(reference);
    if (!object || (!style && !object->extras)) return;
    SetAttribute(ExtrasOf(*object).style, style);
    if (!style) object->extras->styleMask = 0;
}

void DetachObjectStyle(AttributeRef style) {
    host->ForEachObject(
        [](ObjectRef object, void* detached) {
            if (host->GetObjectInfo(object, kInfoStyle) == static_cast<const AttributeRef*>(detached)->value)
                host->SetObjectStyle(object, {});
            return 0;
        },
        &style, 0);
}

// One use is that of the list itself.
void ReleaseObjectStyle(AttributeRef style) {
    const Attribute* attribute = FindAttribute(style);
    if (!attribute || !attribute->style || !attribute->style->hidden || attribute->uses > 1) return;
    const std::unique_ptr<ObjectStyleRecord> record = std::move(FindAttribute(style)->style);
    for (const AttributeRef part : {record->pen, record->fill, record->lineStyle})
        host->ReleaseAttribute(part);
    std::erase(State<StyleList>().styles, style);
    host->ReleaseAttribute(style);
}

Status RegisterFillOwner(int16_t, const FillOwnerRecord* owner) {
    auto& owners = State<StyleList>().owners;
    std::erase_if(owners, [&](const FillOwnerRecord& known) { return known.owner == owner->owner; });
    owners.push_back(*owner);
    return kNoError;
}
} // namespace

void BuildObjectStyles(AttributeProcs& procs) {
    procs.CountObjectStyles = CountObjectStyles;
    procs.FirstObjectStyle = FirstObjectStyle;
    procs.NextObjectStyle = NextObjectStyle;
    procs.CreateObjectStyle = CreateObjectStyle;
    procs.ReadObjectStyle = ReadObjectStyle;
    procs.GetObjectStyleRecord = GetObjectStyleRecord;
    procs.DetachObjectStyle = DetachObjectStyle;
    procs.ReleaseObjectStyle = ReleaseObjectStyle;
    procs.SetObjectStyle = SetObjectStyle;
    procs.RegisterFillOwner = RegisterFillOwner;
}
