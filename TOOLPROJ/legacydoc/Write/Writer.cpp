#include "TOOLPROJ/legacydoc/Write/Writer.h"
#include "TOOLPROJ/kits/clips/PlainFills.h"

bool Writer::Check(Status status) {
    if (!errorByte) errorByte = status == kOutOfMemory ? kWriterOutOfMemory : status;
    return !errorByte;
}

ObjectRecord Writer::InitObjectRecord(const FixedRect& bounds, int8_t type) const {
    ObjectRecord record;
    SplitCorners(bounds, record.bounds, record.fractions);
    record.type = type;
    record.ordinal = ordinal;
    return record;
}

int16_t Writer::Append(ObjectRecord& record, Bytes data) {
    if (errorByte || (!data.empty() && !Check(state.AddObjectData(record, data))) ||
        !Check(state.AppendObjectRecord(record)))
        return 0;
    return int16_t(state.docRecord.recordCount - 1);
}

int16_t Writer::AddObject(ObjectRecord record, Bytes data) {
    const int16_t number = Append(record, data);
    if (!number) return 0;
    ++ordinal;
    List(number, record);
    return number;
}

void Writer::List(int16_t number, ObjectRecord record) {
    if (groupStack.empty()) {
        layerObjects.push_back(number);
        if (!objectFlag) return;
        record.flags |= kRecordIsMarked;
        state.PutLegacyObject(number, record);
        return;
    }
    GroupEntry& group = groupStack.back();
    group.members.push_back(number);
    for (int i = 0; i < 2; ++i) {
        group.bounds[i] = std::min(group.bounds[i], record.bounds[i]);
        group.bounds[i + 2] = std::max(group.bounds[i + 2], record.bounds[i + 2]);
    }
}

int16_t Writer::Attach(int16_t owner, ObjectRecord record, Bytes data) {
    std::optional<ObjectRecord> before = state.GetLegacyObject(owner);
    if (!before) return 0;
    std::ranges::copy(before->bounds, record.bounds);
    before->chain = Append(record, data);
    state.PutLegacyObject(owner, *before);
    return before->chain;
}

void Writer::PushGroup() {
    groupStack.push_back({ordinal});
}

void Writer::PopGroup() {
    constexpr int32_t kSpareBytes = 10;
    const GroupEntry group = std::move(groupStack.back());
    groupStack.pop_back();
    if (group.members.empty()) return;
    ObjectRecord record = InitObjectRecord({}, kObjKindGroup);
    std::ranges::copy(group.bounds, record.bounds);
    record.ordinal = group.ordinal;
    record.fillPattern = kSolidPattern;
    SetPenSize(record, 0, 0);
    FieldWriter data;
    data(int16_t(group.members.size()));
    for (const int16_t member : group.members) data(member);
    const int16_t number = AddObject(record, data.Skip(kSpareBytes).Written());
    for (const int16_t member : group.members)
        if (std::optional<ObjectRecord> stored = state.GetLegacyObject(member)) {
            stored->group = number;
            state.PutLegacyObject(member, *stored);
        }
}

void Writer::PopPieces() {
    if (groupStack.back().members.size() != 1) return PopGroup();
    const int16_t only = groupStack.back().members[0];
    groupStack.pop_back();
    if (const std::optional<ObjectRecord> record = state.GetLegacyObject(only)) List(only, *record);
}

void SetPenSize(ObjectRecord& record, Fixed width, Fixed height) {
    constexpr Fixed kThinnest = 256, kWidest = 128 * kFixedOne - 1;
    for (int side = 0; Fixed size : {width, height}) {
        size = size <= 0 ? 0 : std::clamp(size, kThinnest, kWidest);
        record.penWhole[side] = int8_t(size >> 16);
        record.penFraction[side++] = uint8_t(size >> 8);
    }
}

RGBColor ToRgb(const ColorSpec& color) {
    RGBColor rgb;
    host->ColorToRGB(&color, &rgb);
    return rgb;
}

std::optional<RGBColor> PlainColorOf(AttributeRef ink) {
    const std::optional<ColorSpec> color = PlainColorOfFill(ink);
    return color ? std::optional(ToRgb(DrawnColor(*color))) : std::nullopt;
}

InksOnPaper::InksOnPaper(ObjectRef object) : object(object) {
    hostGlobals->currentView->objectProcs->BeginObjectDrawing(object, &state);
}

InksOnPaper::~InksOnPaper() {
    hostGlobals->currentView->objectProcs->EndObjectDrawing(kDrawFrame, object, &state);
}
