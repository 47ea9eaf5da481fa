#include "TOOLPROJ/Find/Records.h"

#include <algorithm>
#include <new>

namespace {
constexpr uint32_t kListVersion = 2, kSwappedListVersion = 0x02000000;

constexpr int32_t ListSize(int32_t count) {
    return int32_t(offsetof(ObjectCriteriaList, entries) + size_t(count + 1) * sizeof(ObjectCriteria));
}

// How many sets a stored list has room for.
int32_t RoomOf(DocResourceRef record) {
    return std::min((host->GetDocResourceSize(record) - ListSize(0)) / int32_t(sizeof(ObjectCriteria)),
                    kMostCriteria);
}

// A zeroed one in place of the record; null when none can be made.
void* RenewRecord(int32_t number, int32_t size) {
    if (!hostGlobals->currentDocument) return nullptr;
    if (const DocResourceRef former = host->GetDocResource(kToolCodeFind, number))
        host->RemoveDocResource(former);
    const DocResourceRef record = host->NewDocResource(kToolCodeFind, number);
    return record && host->SetDocResourceSize(record, size) ? host->GetDocResourcePtr(record) : nullptr;
}

DocResourceRef FindRecord(int32_t number) {
    return hostGlobals->currentDocument ? host->GetDocResource(kToolCodeFind, number) : DocResourceRef();
}

ObjectCriteriaList& CreateCriteriaList() {
    static ObjectCriteriaList unkept;
    void* const data = RenewRecord(kCriteriaRecord, ListSize(1));
    ObjectCriteriaList& list = data ? *static_cast<ObjectCriteriaList*>(data) : unkept;
    list.version = kListVersion;
    list.typeCell = 3;
    list.current = list.count = 1;
    list.entries[0] = list.entries[1] = {};
    return list;
}

bool ResizeList(int32_t count) {
    const DocResourceRef record = FindRecord(kCriteriaRecord);
    return record && host->SetDocResourceSize(record, ListSize(count));
}

void MendSize(double& size) {
    if (!(size >= 1 && size <= INT16_MAX)) size = 0;
}
} // namespace

bool EnsurePaletteState(bool clearWindow) {
    PrefResourceRef record = host->GetPrefResource(kToolCodeFind, kPaletteRecord);
    if (record && host->GetPrefResourceSize(record) == sizeof(FindPaletteState)) {
        FindPaletteState& state = GetPaletteState();
        if (clearWindow) state.paletteWindow = {};
        if (!state.paletteWindow) state.expanded = state.paletteOpen = 0;
        return true;
    }
    if (record) host->RemovePrefResource(record);
    record = host->NewPrefResource(kToolCodeFind, kPaletteRecord);
    if (!record || host->SetPrefResourceSize(record, sizeof(FindPaletteState)) != kNoError) return false;
    new (host->GetPrefResourcePtr(record)) FindPaletteState;
    return true;
}

FindPaletteState& GetPaletteState() {
    static FindPaletteState unkept;
    const PrefResourceRef record = host->GetPrefResource(kToolCodeFind, kPaletteRecord);
    void* const data = record ? host->GetPrefResourcePtr(record) : nullptr;
    return data ? *static_cast<FindPaletteState*>(data) : unkept;
}

TextFindSettings& GetTextFindSettings() {
    static TextFindSettings unkept;
    const DocResourceRef record = FindRecord(kTextRecord);
    void* const data = record && host->GetDocResourceSize(record) == sizeof unkept
                           ? host->GetDocResourcePtr(record)
                           : RenewRecord(kTextRecord, sizeof unkept);
    TextFindSettings& settings = data ? *static_cast<TextFindSettings*>(data) : unkept;
    settings.findText[255] = settings.changeText[255] = 0;
    settings.findStyle &= 0xff;
    settings.changeStyle &= 0xff;
    MendSize(settings.findSize);
    MendSize(settings.changeSize);
    return settings;
}

ObjectCriteriaList& GetCriteriaList() {
    if (const DocResourceRef former = FindRecord(kFormerCriteriaRecord)) host->RemoveDocResource(former);
    const DocResourceRef record = FindRecord(kCriteriaRecord);
    if (!record || RoomOf(record) < 1) return CreateCriteriaList();
    auto& list = *static_cast<ObjectCriteriaList*>(host->GetDocResourcePtr(record));
    list.count = std::clamp(list.count, 1, RoomOf(record));
    list.current = std::clamp(list.current, 1, list.count);
    for (int32_t n = 1; n <= list.count; ++n) list.entries[n].name[sizeof ObjectCriteria::name - 1] = 0;
    return list;
}

bool AppendCriteria(ObjectCriteria set) {
    const int32_t count = GetCriteriaList().count + 1;
    if (count > kMostCriteria || !ResizeList(count)) return false;
    ObjectCriteriaList& list = GetCriteriaList();
    list.entries[list.current = list.count = count] = set;
    return true;
}

bool RemoveCurrentCriteria() {
    ObjectCriteriaList& list = GetCriteriaList();
    if (list.count < 2) return false;
    std::copy(list.entries + list.current + 1, list.entries + list.count + 1, list.entries + list.current);
    list.current = std::min(list.current, --list.count);
    return ResizeList(list.count);
}

void SwapFindDocumentData(DocumentDataParams& params) {
    params.answered = 1;
    const DocResourceRef record =
        params.recordId == kCriteriaRecord ? FindRecord(kCriteriaRecord) : DocResourceRef();
    const bool isList = record && host->GetDocResourceSize(record) >= ListSize(0);
    auto* const list = isList ? static_cast<ObjectCriteriaList*>(host->GetDocResourcePtr(record)) : nullptr;
    if (!list || list->version != kSwappedListVersion) return void(EnsurePaletteState(false));
    constexpr SwapTemplateEntry kHead[] = {{kSwapLong, 4}, {kSwapEnd, 0}};
    constexpr SwapTemplateEntry kSet[] = {
        {kSwapByte, 4}, {kSwapLong, 4}, {kSwapByte, 40}, {kSwapLong, 4}, {kSwapEnd, 0}};
    host->SwapRecordBytes(list, kHead);
    for (int32_t n = 1; n <= std::min(list->count, RoomOf(record)); ++n)
        host->SwapRecordBytes(&list->entries[n], kSet);
}
