#include "TOOLPROJ/Speller/Correcting/Replacements.h"

#include "TOOLPROJ/Speller/Checking/Scanner.h"
#include "TOOLPROJ/Speller/Settings.h"
#include "TOOLPROJ/Speller/ToolData.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"

#include <cstring>

namespace {
constexpr size_t kKeySize = 32, kDataSize = 255; // with their terminators

// The list, with the suite for as long as it is worked on.
struct List {
    explicit operator bool() const { return suite && array; }

    SortedArrayItem Find(const std::string& word) const {
        SortedArrayItem item;
        const bool isThere =
            *this && word.size() < kKeySize && suite->FindSortedArrayItem(array, word.c_str(), &item);
        return isThere ? item : SortedArrayItem();
    }
    char* DataOf(SortedArrayItem item) const {
        return static_cast<char*>(suite->GetSortedArrayData(array, item));
    }
    std::string ReplacementOf(SortedArrayItem item) const {
        return {DataOf(item), strnlen(DataOf(item), kDataSize)};
    }

    const AcquiredSuite<SortedArraySuite> suite{"KTR ZV Sorted Array Suite"};
    SortedArrayRef& array = GetSpellerToolData().replacementList;
};
} // namespace

std::optional<std::string> LookupReplacement(const std::string& word) {
    const List list;
    if (const SortedArrayItem item = list.Find(word)) return list.ReplacementOf(item);
    return {};
}

Status AddReplacement(const std::string& word, const std::string& replacement) {
    if (word == replacement) return kNoError;
    const List list;
    if (!list) return list.suite.status;
    if (word.empty() || word.size() >= kKeySize) return kBadParameter;
    if (list.Find(word)) return kReplacementExists;
    SortedArrayItem item;
    if (const Status status = list.suite->InsertSortedArrayItem(list.array, word.c_str(), &item))
        return status;
    replacement.copy(list.DataOf(item), kDataSize - 1);
    return kNoError;
}

void LearnCorrection(std::string_view word, std::string_view correction) {
    const std::string_view bare = WithoutSigns(word);
    const std::string_view before = word.substr(0, size_t(bare.data() - word.data())),
                           after = word.substr(before.size() + bare.size());
    if (correction.starts_with(before)) correction.remove_prefix(before.size());
    if (correction.ends_with(after)) {
        const std::string_view alone = correction.substr(0, correction.size() - after.size());
        if (alone.find('.') == std::string_view::npos) correction = alone; // unlike "e.g."
    }
    if (!correction.empty()) AddReplacement(std::string(bare), std::string(correction));
}

bool DeleteReplacement(const std::string& word) {
    const List list;
    const SortedArrayItem item = list.Find(word);
    return item && list.suite->DeleteSortedArrayItem(list.array, item) == kNoError;
}

int32_t CountReplacements() {
    const List list;
    return list ? list.suite->CountSortedArrayItems(list.array) : 0;
}

std::optional<std::pair<std::string, std::string>> ReplacementAt(int32_t row) {
    const List list;
    const SortedArrayItem item = list ? list.suite->GetSortedArrayItemAt(list.array, row) : SortedArrayItem();
    if (!item) return {};
    char word[kKeySize + 1];
    list.suite->GetSortedArrayKey(list.array, item, word);
    return std::pair(std::string(word), list.ReplacementOf(item));
}

void CreateReplacementList() {
    const List list;
    if (list.suite && !list.array && list.suite->NewSortedArray(&list.array, kKeySize, kDataSize) == kNoError)
        WriteSettingsRecord(kReplacementsRecord, &list.array, sizeof list.array);
}

void DisposeReplacementList() {
    if (const List list; list) list.suite->DisposeSortedArray(std::exchange(list.array, {}));
}

void MeasureReplacementList(PrefDataSize& request) {
    int32_t size = 0;
    const List list;
    if (request.number == kReplacementsRecord && list &&
        !list.suite->GetSortedArrayStreamSize(list.array, &size))
        request.size = uint32_t(size);
}

void WriteReplacementList(PrefData& request) {
    const List list;
    if (request.number != kReplacementsRecord || !list ||
        list.suite->WriteSortedArray(list.array, request.stream))
        return;
    request.answered = request.done = 1;
    DisposeReplacementList();
}

void ReadReplacementList(PrefData& request) {
    const List list;
    if (request.number == kReplacementsRecord && list.suite &&
        !list.suite->ReadSortedArray(&list.array, request.stream))
        request.answered = request.done = 1;
}
