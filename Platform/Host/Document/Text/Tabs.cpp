// Tab sets, and the paragraph format that new texts begin with.
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Paragraphs.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Document/Text/TextUndo.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"

#include <algorithm>
#include <cstring>
#include <map>

namespace {
// This isn't the default format, so that texts stored without one keep their lines.
ParagraphFormat UsualFormat() {
    ParagraphFormat format = DefaultFormat();
    format.wordSpacing[2] = kFixedOne / 2;
    format.letterSpacing[2] = kFixedOne / 10;
    format.hyphenAfterStart = format.hyphenLines = 3;
    format.hyphenBeforeEnd = 2;
    format.hyphenWord = 6;
    return format;
}

// What new texts begin with.
struct NewParagraphs {
    ParagraphFormat format = UsualFormat();
    std::vector<uint8_t> tabs;
    Block<TabSet> lent; // while it is locked
};

// The place of a tab set behind the formats; the end of the table for one that isn't there.
int32_t GetTabSetOffset(ParagraphTable* table, int32_t tabSet) {
    int64_t offset =
        int64_t(sizeof(ParagraphTable)) + int64_t(table->formatCount) * int64_t(sizeof(ParagraphFormat));
    for (int32_t i = 1; i < tabSet && i <= table->tabSetCount; i++) {
        const auto* entry =
            reinterpret_cast<const TabSetEntry*>(reinterpret_cast<const char*>(table) + offset);
        offset += int64_t(offsetof(TabSetEntry, tabs)) + entry->size;
    }
    return int32_t(offset);
}

TabSetEntry* GetTabSetData(ParagraphTable* table, int32_t tabSet) {
    if (tabSet < 1 || tabSet > table->tabSetCount) return nullptr;
    return reinterpret_cast<TabSetEntry*>(reinterpret_cast<char*>(table) + GetTabSetOffset(table, tabSet));
}

const TabSet* GetFormatTabs(const TextObjectInfo* info, const ParagraphFormat* format) {
    if (!info->paragraphs) return info->defaultTabs;
    const TabSetEntry* entry = GetTabSetData(info->paragraphs, format->tabSet);
    return entry ? &entry->tabs : info->defaultTabs;
}

AnyBlock GetSelectionTabSetRefs(TextRecord* text) {
    const TextRuns runs = ReadRuns(*text);
    const Paragraphs paragraphs = ReadParagraphs(*text);
    const std::vector<int16_t> selected = FormatsInForce(*text, runs, SelectedParagraphs(*text));
    Block<int32_t> references = AllocateBlock(int64_t(selected.size() * sizeof(int32_t)), kMovable);
    for (size_t i = 0; references && i < selected.size(); i++)
        references[i] = FormatNumber(paragraphs, selected[i]).tabSet;
    return references;
}

void ReplaceParagraphTabSets(TextRecord* text, const TabSetBatch* batch) {
    if (text == GivenOrEdited(nullptr)) KeepTextOfChange(hostGlobals->currentView->editedObject);
    TextRuns runs = ReadRuns(*text);
    const std::vector<int32_t> starts = SelectedParagraphs(*text);
    const std::vector<int16_t> former = FormatsInForce(*text, runs, starts);
    const Paragraphs known = ReadParagraphs(*text);
    std::vector<int16_t> numbers(starts.size());
    std::map<std::pair<int16_t, std::vector<uint8_t>>, int16_t> changed; // by former format and new tabs
    const uint8_t* entry = batch->entries;
    for (size_t i = 0; int32_t(i) < batch->count && i < starts.size(); i++) {
        int32_t size;
        memcpy(&size, entry + sizeof(int32_t), sizeof size);
        const std::vector<uint8_t> tabs(entry + 2 * sizeof(int32_t), entry + 2 * sizeof(int32_t) + size);
        entry += 2 * sizeof(int32_t) + size;
        const auto* set = reinterpret_cast<const TabSet*>(tabs.data());
        if (!IsWhole(set, size)) continue;
        int16_t& number = changed[{former[i], tabs}];
        if (!number) {
            ParagraphFormat format = FormatNumber(known, former[i]), source{};
            source.tabSet = StoreTabData(text, set);
            ChangeFormat(kParaTabs, format, source);
            number = StoreFormat(*text, format);
        }
        numbers[i] = number;
    }
    GiveFormats(*text, runs, starts, numbers);
}
} // namespace

int32_t StoreTabData(TextRecord* text, const TabSet* tabs) {
    Paragraphs paragraphs = ReadParagraphs(*text);
    const auto* bytes = reinterpret_cast<const uint8_t*>(tabs);
    const std::vector<uint8_t> wanted(bytes, bytes + TabSetSize(tabs->stopCount));
    const auto found = std::find(paragraphs.tabSets.begin(), paragraphs.tabSets.end(), wanted);
    const int32_t number = int32_t(found - paragraphs.tabSets.begin()) + 1;
    if (found != paragraphs.tabSets.end()) return number;
    paragraphs.tabSets.push_back(wanted);
    return WriteParagraphs(*text, paragraphs) ? number : 0;
}

uint8_t GetCurrentParagraphFormat(ParagraphFormat* format) {
    *format = State<NewParagraphs>().format;
    return 1;
}

void SetDefaultParagraphFormat(const ParagraphFormat* format, uint32_t mask) {
    NewParagraphs& current = State<NewParagraphs>();
    ChangeFormat(mask, current.format, *format);
    if (mask & kParaTabs && !format->tabSet) current.tabs.clear();
}

static void LockCurrentTabData() {
    NewParagraphs& current = State<NewParagraphs>();
    current.lent = AllocateBlock(int64_t(current.tabs.size()), kMovable);
    if (current.lent && !current.tabs.empty()) memcpy(current.lent, current.tabs.data(), current.tabs.size());
}

static Block<TabSet> GetCurrentTabData() {
    return State<NewParagraphs>().lent;
}

static void SetCurrentTabData(const TabSet* tabs, int32_t size) {
    if (!IsWhole(tabs, size)) return;
    NewParagraphs& current = State<NewParagraphs>();
    const auto* bytes = reinterpret_cast<const uint8_t*>(tabs);
    current.tabs.assign(bytes, bytes + size);
    current.format.tabSet = 1;
}

static void UnlockCurrentTabData() {
    NewParagraphs& current = State<NewParagraphs>();
    DisposeBlock(current.lent);
    current.lent = nullptr;
}

void StartParagraphs(TextRecord& text) {
    const NewParagraphs& current = State<NewParagraphs>();
    ParagraphFormat format = current.format;
    format.tabSet =
        current.tabs.empty() ? 0 : StoreTabData(&text, reinterpret_cast<const TabSet*>(current.tabs.data()));
    if (DifferingFormat(format, DefaultFormat())) text.paragraphFormat = StoreFormat(text, format);
}

void BuildTabs(TypeStyleProcs& procs) {
    procs.StoreTabData = StoreTabData;
    procs.GetTabSetData = GetTabSetData;
    procs.GetFormatTabs = GetFormatTabs;
    procs.GetSelectionTabSetRefs = GetSelectionTabSetRefs;
    procs.ReplaceParagraphTabSets = ReplaceParagraphTabSets;
    procs.GetCurrentParagraphFormat = GetCurrentParagraphFormat;
    procs.SetDefaultParagraphFormat = SetDefaultParagraphFormat;
    procs.LockCurrentTabData = LockCurrentTabData;
    procs.GetCurrentTabData = GetCurrentTabData;
    procs.SetCurrentTabData = SetCurrentTabData;
    procs.UnlockCurrentTabData = UnlockCurrentTabData;
}
