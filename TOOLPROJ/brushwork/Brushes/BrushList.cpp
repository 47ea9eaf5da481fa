#include "TOOLPROJ/brushwork/Brushes/BrushList.h"

#include "TOOLPROJ/brushwork/Brushes/Palette.h"
#include "TOOLPROJ/brushwork/Frame/Pixels.h"

#include <span>

namespace {
constexpr int32_t kBrushSettingsRecordId = 1;
constexpr int32_t kMostBrushes = INT16_MAX; // their numbers have 16 bits

constexpr struct {
    int16_t diameter, hardness, angle = 0, roundness = 100;
} kComputedBrushes[] = {{1, 100},       {7, 100},       {13, 100},      {19, 100},       {25, 100},
                        {7, 0},         {13, 0},        {19, 0},        {25, 0},         {31, 0},
                        {18, 0, 0, 20}, {18, 0, 0, 40}, {18, 0, 0, 60}, {18, 85, 45, 35}};

std::span<BrushRef> List() {
    return {ModuleData().brushes, size_t(ModuleData().brushCount)};
}

Status MakeRoomFor(size_t count) {
    if (count > kMostBrushes) return kOutOfMemory;
    return host->ResizeToolData(toolIndex, int32_t(sizeof(PaintModuleData) + count * sizeof(BrushRef)));
}

void Dispose(std::span<const BrushRef> brushes) {
    const AcquiredBrushes suite;
    for (const BrushRef brush : brushes)
        if (suite && brush) suite->DisposeBrush(brush);
}

Status MakeSquareBrush(const BrushSuite& suite, BrushRef* brush) {
    constexpr int32_t kSide = 24;
    OwnedChannel shape;
    Status status = shape.New(kSide, kSide);
    if (!status) status = Channels().FillChannel(shape, kFull);
    if (!status) status = suite.NewBrushFromChannel(brush, shape);
    if (status) return status;
    shape.Release();
    BrushInfo info;
    suite.GetBrushInfo(*brush, &info);
    info.spacing = 1;
    return suite.SetBrushInfo(*brush, &info);
}

bool ValidateBrushList() {
    const AcquiredBrushes suite;
    return suite && std::ranges::all_of(List(), [&](BrushRef brush) {
               if (!brush) return false;
               BrushInfo info;
               suite->GetBrushInfo(brush, &info);
               return info.kind != kBrushKindComputed ||
                      (info.diameter >= 0 && info.diameter <= kMostDiameter);
           });
}

Status TakeDefaultBrushes() {
    NewBrushes defaults;
    const Status status = MakeDefaultBrushes(defaults);
    return status ? status : ReplaceBrushList(defaults);
}

// Takes the brushes in behind those that the list keeps.
Status TakeIntoList(NewBrushes& brushes, size_t kept) {
    const size_t count = kept + brushes.all.size();
    if (const Status status = MakeRoomFor(std::max(count, List().size()))) return status;
    Dispose(List().subspan(kept));
    std::ranges::copy(std::exchange(brushes.all, {}), ModuleData().brushes + kept);
    ModuleData().brushCount = int32_t(count);
    MakeRoomFor(count);
    ShowBrushList();
    return kNoError;
}
} // namespace

NewBrushes::~NewBrushes() {
    Dispose(all);
}

BrushRef GetBrush(int32_t number) {
    if (List().empty() || !ValidateBrushList()) TakeDefaultBrushes();
    return List().empty() ? BrushRef() : List()[size_t(std::clamp(number, 1, ModuleData().brushCount) - 1)];
}

Status MakeDefaultBrushes(NewBrushes& brushes) {
    constexpr int16_t kSpacing = 25;
    const AcquiredBrushes suite;
    if (!suite) return suite.status;
    for (const auto& [diameter, hardness, angle, roundness] : kComputedBrushes) {
        const BrushInfo info{kBrushKindComputed, {}, {}, kSpacing, angle, diameter, hardness, roundness, 0};
        if (const Status status = suite->NewBrush(brushes.Receive(), &info)) return status;
    }
    return MakeSquareBrush(*suite, brushes.Receive());
}

Status ReplaceBrushList(NewBrushes& brushes) {
    return TakeIntoList(brushes, 0);
}

Status AppendBrushList(NewBrushes& brushes) {
    return TakeIntoList(brushes, List().size());
}

void RemoveBrush(int32_t number) {
    const std::span<BrushRef> rest = List().subspan(size_t(number - 1));
    std::rotate(rest.begin(), rest.begin() + 1, rest.end());
    NewBrushes none;
    TakeIntoList(none, List().size() - 1);
}

Status ReadBrushes(StreamRef stream, int32_t count, NewBrushes& brushes) {
    const AcquiredBrushes suite;
    if (!suite) return suite.status;
    if (count < 0 || count > kMostBrushes) return kBadParameter;
    for (int32_t i = 0; i < count; ++i) {
        BrushRef brush;
        if (const Status status = suite->ReadBrush(stream, &brush)) return status;
        brushes.all.push_back(brush);
    }
    return kNoError;
}

Status WriteBrushes(StreamRef stream) {
    const AcquiredBrushes suite;
    Status status = suite.status;
    for (const BrushRef brush : List())
        if (!status) status = suite->WriteBrush(stream, brush);
    return status;
}

// A stored list takes the place of the default one when the host has the settings read.
void InstallBrushes() {
    constexpr int32_t kReservedValue = 64;
    if (MakeRoomFor(0) != kNoError) return;
    PaintModuleData& module = ModuleData();
    module.reserved1 = module.reserved2 = kReservedValue;
    module.settingsEntry = host->GetPrefResource(kPaintModuleCode, kBrushSettingsRecordId);
    if (!module.settingsEntry)
        module.settingsEntry = host->NewPrefResource(kPaintModuleCode, kBrushSettingsRecordId);
    TakeDefaultBrushes();
}

void DisposeBrushList() {
    Dispose(List());
    ModuleData().brushCount = 0;
}

void GetBrushSettingsSize(PrefDataSize& request) {
    constexpr uint32_t kHeadSize = 16;
    const AcquiredBrushes suite;
    if (request.number != kBrushSettingsRecordId || !suite) return;
    request.size = kHeadSize;
    for (const BrushRef brush : List()) request.size += uint32_t(suite->GetBrushWriteSize(brush));
}

void WriteBrushSettings(PrefData& request) {
    if (request.number != kBrushSettingsRecordId) return;
    const PaintModuleData& module = ModuleData();
    Status status = host->WriteStreamShort(request.stream, module.paletteWasVisible);
    for (const int32_t value : {module.reserved1, module.reserved2, module.brushCount})
        if (!status) status = host->WriteStreamLong(request.stream, value);
    // What the user prefers, not what stands in for it with the tool that happens to be chosen.
    if (!status) status = host->WriteStreamShort(request.stream, module.paintCursorKind);
    if (!status) status = WriteBrushes(request.stream);
    request.answered = 1;
    request.done = status == kNoError;
}

void ReadBrushSettings(PrefData& request) {
    if (request.number != kBrushSettingsRecordId) return;
    PaintModuleData& module = ModuleData();
    int32_t count = 0;
    int16_t cursor = 0;
    Status status = host->ReadStreamShort(request.stream, &module.paletteWasVisible);
    for (int32_t* value : {&module.reserved1, &module.reserved2, &count})
        if (!status) status = host->ReadStreamLong(request.stream, value);
    if (!status) status = host->ReadStreamShort(request.stream, &cursor);
    if (!status && cursor >= kPaintCursorTool && cursor <= kPaintCursorBrush)
        host->SetPaintCursorPreference(PaintCursor(cursor));
    NewBrushes brushes;
    if (!status) status = ReadBrushes(request.stream, count, brushes);
    const Status taken = brushes.all.empty() ? kNoError : ReplaceBrushList(brushes);
    request.answered = 1;
    request.done = !status && !taken;
}
