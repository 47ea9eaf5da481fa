#include "TOOLPROJ/legacydoc/Write/Writer.h"
#include "TOOLPROJ/kits/clips/PlainFills.h"

bool Writer::Check(Status status) {
    if (!errorByte) errorByte = status == kOutOfMemory ? kWriterOutOfMemory : status;
    return !errorByte;
}

ObjectRecord InitObjectRecord(const FixedRect& bounds, int8_t type) {
    ObjectRecord record;
    SplitCorners(bounds, record.bounds, record.fractions);
    record.type = type;
    return record;
}

void Writer::Add(const ObjectRecord& record, Bytes data) {
    planned.push_back({record, {data.begin(), data.end()}});
}

void Writer::AddGroup(PlannedRecords members) {
    if (members.empty()) return;
    ObjectRecord group = InitObjectRecord({}, kObjKindGroup);
    group.bounds[0] = group.bounds[1] = 32000;
    for (const PlannedRecord& member : members)
        for (int i = 0; i < 2; ++i) {
            group.bounds[i] = std::min(group.bounds[i], member.record.bounds[i]);
            group.bounds[i + 2] = std::max(group.bounds[i + 2], member.record.bounds[i + 2]);
        }
    group.fillPattern = kSolidPattern;
    SetPenSize(group, 0, 0);
    planned.push_back({.record = group, .members = std::move(members)});
}

void Writer::AddPieces(PlannedRecords pieces) {
    if (pieces.size() != 1) return AddGroup(std::move(pieces));
    planned.push_back(std::move(pieces[0]));
}

void Writer::WritePlanned() {
    for (PlannedRecord& object : std::exchange(planned, {})) {
        if (objectFlag) object.record.flags |= kRecordIsMarked;
        layerObjects.push_back(Write(object, 0));
    }
}

static int32_t CountRecords(const PlannedRecords& planned) {
    int32_t count = 0;
    for (const PlannedRecord& each : planned)
        count += 1 + CountRecords(each.fill) + CountRecords(each.members);
    return count;
}

// Members come before their group, and a fill behind what it fills. Answers the record's number.
int16_t Writer::Write(PlannedRecord& object, int16_t group) {
    constexpr int32_t kSpareBytes = 10;
    const auto number = int16_t(state.docRecord.recordCount + CountRecords(object.members));
    ObjectRecord& record = object.record;
    record.group = group;
    record.ordinal = ordinal;
    record.chain = int16_t(object.fill.empty() ? 0 : number + 1);
    if (!object.members.empty()) {
        FieldWriter list;
        list(int16_t(object.members.size()));
        for (PlannedRecord& member : object.members) list(Write(member, number));
        Append(record, list.Skip(kSpareBytes).Written());
    } else {
        Append(record, object.data);
    }
    ++ordinal;
    for (PlannedRecord& layer : object.fill) { // each hangs on the one before
        ObjectRecord& fill = layer.record;
        std::ranges::copy(record.bounds, fill.bounds);
        fill.ordinal = ordinal;
        fill.chain = int16_t(&layer == &object.fill.back() ? 0 : state.docRecord.recordCount + 1);
        if (fill.owner == kFillGradient) {
            fill.attachedTo = number;
            ++ordinal;
        }
        Append(fill, layer.data);
    }
    return number;
}

void Writer::Append(ObjectRecord& record, Bytes data) {
    if (errorByte || (!data.empty() && !Check(state.AddObjectData(record, data)))) return;
    Check(state.AppendObjectRecord(record));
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
