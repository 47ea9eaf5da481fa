// Fills and the colours of pens.
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Ground/Tables.h"

#include <cstring>

AttributeRef NewFill(uint32_t kind, const void* data, int32_t size, const char* name) try {
    const auto* const bytes = static_cast<const uint8_t*>(data);
    Attribute fill;
    fill.kind = kind;
    if (data && size > 0) fill.data.assign(bytes, bytes + size);
    if (kind == kFillColor) fill.data.resize(sizeof(ColorSpec));
    if (name) fill.name = name;
    return AddAttribute(std::move(fill));
} catch (const std::bad_alloc&) {
    return {};
}

uint32_t GetFillKind(AttributeRef reference) {
    const Attribute* fill = FindAttribute(reference);
    return fill ? fill->kind : kFillNone;
}

void* GetFillRecord(AttributeRef reference) {
    Attribute* fill = FindAttribute(reference);
    return fill && !fill->data.empty() ? fill->data.data() : nullptr;
}

int32_t GetFillRecordSize(AttributeRef reference) {
    const Attribute* fill = FindAttribute(reference);
    return fill ? int32_t(fill->data.size()) : 0;
}

constexpr size_t kLongestName = 255;

void GetAttributeName(AttributeRef reference, char* name) {
    const Attribute* attribute = FindAttribute(reference);
    name[attribute ? attribute->name.copy(name, kLongestName) : 0] = 0;
}

bool IsAttributeVisible(AttributeRef reference) {
    const Attribute* attribute = FindAttribute(reference);
    if (!attribute || attribute->kind == kFillNone) return false;
    if (attribute->kind != kFillColor) return true;
    if (attribute->data.size() == sizeof(PenRecord)) {
        PenRecord pen;
        std::memcpy(&pen, attribute->data.data(), sizeof(pen));
        return pen.width > 0 || pen.height > 0;
    }
    ColorSpec color;
    std::memcpy(&color, attribute->data.data(), sizeof(color));
    return !(color.flags & kColorTransparent);
}

void BuildFills(AttributeProcs& procs) {
    procs.NewFill = NewFill;
    procs.GetFillKind = GetFillKind;
    procs.GetFillRecord = GetFillRecord;
    procs.GetFillRecordSize = GetFillRecordSize;
    procs.GetAttributeName = GetAttributeName;
    procs.IsAttributeVisible = IsAttributeVisible;
}
