// Line styles: the pen, its dashes and arrowheads.
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Tools/Modules.h"

#include <cstring>

static std::vector<uint8_t> BytesOf(AnyBlock block) {
    const auto* const bytes = static_cast<const uint8_t*>(static_cast<void*>(block));
    return block ? std::vector<uint8_t>(bytes, bytes + GetBlockSize(block)) : std::vector<uint8_t>();
}

static Status CopyTo(AnyBlock* block, const std::vector<uint8_t>& bytes) {
    *block = nullptr;
    if (bytes.empty()) return kNoError;
    if (const Status status = NewBlock(block, int64_t(bytes.size()))) return status;
    MoveBytes(bytes.data(), *block, int64_t(bytes.size()));
    return kNoError;
}

AttributeRef NewLineStyle(const LineStyleDescription* description) try {
    Attribute style;
    style.kind = description->kind;
    style.data = BytesOf(description->data);
    if (style.kind == kFillColor) style.data.resize(sizeof(PenRecord));
    if (description->hasDash && description->dash.count > 0) style.dash = description->dash;
    style.startArrow = BytesOf(description->startArrow);
    style.endArrow = BytesOf(description->endArrow);
    return AddAttribute(std::move(style));
} catch (const std::bad_alloc&) {
    return {};
}

AttributeRef NewPlainLineStyle(const PenRecord* pen) {
    const auto* const bytes = reinterpret_cast<const uint8_t*>(pen);
    Attribute style;
    style.kind = kFillColor;
    style.data.assign(bytes, bytes + sizeof(*pen));
    return AddAttribute(std::move(style));
}

void GetLineStylePenSize(AttributeRef reference, Fixed* width, Fixed* height) {
    *width = *height = 0;
    const Attribute* style = FindAttribute(reference);
    if (!style || style->kind == kFillNone) return;
    if (style->kind == kFillColor) {
        PenRecord pen;
        std::memcpy(&pen, style->data.data(), sizeof(pen));
        *width = pen.width;
        *height = pen.height;
        return;
    }
    // Only its owner knows how wide it draws.
    const int16_t tool = FindToolIndex(style->kind);
    LineStyleSizeParams params{};
    if (tool < 0 || CopyTo(&params.data, style->data) != kNoError) return;
    CallTool(tool, nullptr, kMsgGetLineStyleSize, &params);
    DisposeBlock(params.data);
    *width = params.width;
    *height = params.height;
}

void DisposeLineStyleDescription(LineStyleDescription* description) {
    DisposeBlock(description->data);
    DisposeBlock(description->startArrow);
    DisposeBlock(description->endArrow);
    *description = {};
}

Status GetLineStyleDescription(AttributeRef reference, LineStyleDescription* description) {
    *description = {};
    const Attribute* style = FindAttribute(reference);
    if (!style) return kBadParameter;
    description->kind = style->kind;
    description->dataSize = int32_t(style->data.size());
    description->hasDash = style->dash.has_value();
    if (style->dash) description->dash = *style->dash;
    Status status = CopyTo(&description->data, style->data);
    if (!status) status = CopyTo(&description->startArrow, style->startArrow);
    if (!status) status = CopyTo(&description->endArrow, style->endArrow);
    if (status) DisposeLineStyleDescription(description);
    return status;
}

// The patterns of the dashes palette, in points.
constexpr DashRecord kDashes[] = {
    {kFixedOne, 2, 0, {2 * kFixedOne, 2 * kFixedOne}},
    {kFixedOne, 2, 0, {4 * kFixedOne, 4 * kFixedOne}},
    {kFixedOne, 2, 0, {8 * kFixedOne, 4 * kFixedOne}},
    {kFixedOne, 2, 0, {18 * kFixedOne, 6 * kFixedOne}},
    {kFixedOne, 4, 0, {8 * kFixedOne, 4 * kFixedOne, 2 * kFixedOne, 4 * kFixedOne}},
    {kFixedOne, 4, 0, {18 * kFixedOne, 4 * kFixedOne, 4 * kFixedOne, 4 * kFixedOne}},
    {kFixedOne,
     6,
     0,
     {18 * kFixedOne, 4 * kFixedOne, 4 * kFixedOne, 4 * kFixedOne, 4 * kFixedOne, 4 * kFixedOne}},
};

Block<DashRecord> GetDashPatterns(int32_t* count) {
    *count = 0;
    Block<DashRecord> patterns;
    if (NewBlock(&patterns, sizeof(kDashes)) != kNoError) return nullptr;
    MoveBytes(kDashes, patterns, sizeof(kDashes));
    *count = int32_t(std::size(kDashes));
    return patterns;
}

Attribute CopyLineStyle(const Attribute& style) {
    Attribute copy;
    copy.kind = style.kind;
    copy.data = style.data;
    copy.dash = style.dash;
    copy.startArrow = style.startArrow;
    copy.endArrow = style.endArrow;
    return copy;
}

// A wide line has a head that is not much wider, and a thin one a head that can still be seen.
double LineEndScale(const LineEndRecord& end, Fixed penWidth) {
    return end.flags[kGrowsWithPen] ? (2 + double(penWidth) / kFixedOne) / 3 : 1;
}

uint32_t GetLineStyleKind(AttributeRef lineStyle) {
    return GetFillKind(lineStyle);
}

void BuildLineStyles(AttributeProcs& procs) {
    procs.NewLineStyle = NewLineStyle;
    procs.NewPlainLineStyle = NewPlainLineStyle;
    // They are attributes like fills.
    procs.GetLineStyleKind = GetLineStyleKind;
    procs.GetLineStyleData = procs.GetFillRecord;
    procs.GetLineStyleDataSize = procs.GetFillRecordSize;
    procs.GetLineStylePenSize = GetLineStylePenSize;
    procs.GetLineStyleDescription = GetLineStyleDescription;
    procs.DisposeLineStyleDescription = DisposeLineStyleDescription;
    procs.GetDashPatterns = GetDashPatterns;
}
