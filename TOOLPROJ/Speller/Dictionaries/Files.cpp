#include "TOOLPROJ/Speller/Dictionaries/Files.h"

#include "Core/API/HostServices.h"
#include "Platform/Windows/Kernel/Paths.h"
#include "TOOLPROJ/Speller/Dictionaries/Places.h"
#include "TOOLPROJ/Speller/Settings.h"
#include "TOOLPROJ/kits/dictionary/TextLetters.h"
#include "TOOLPROJ/kits/owners/Files.h"

#include <algorithm>
#include <memory>
#include <optional>
#include <utility>

namespace {
constexpr Status kNoneChosen = 1, kOtherIdentity = 2, kNoFile = -1, kDamaged = -2;

constexpr SwapTemplateEntry kHeaderFields[] = {{kSwapLong, 3},  {kSwapShort, 16}, {kSwapLong, 1},
                                               {kSwapByte, 16}, {kSwapShort, 8},  {kSwapByte, 944},
                                               {kSwapEnd, 0}};
constexpr SwapTemplateEntry kUserHeaderFields[] = {
    {kSwapLong, 1}, {kSwapShort, 16}, {kSwapByte, 200}, {kSwapEnd, 0}};

struct OpenFiles {
    std::unique_ptr<DictionaryEngine> engine;
    std::string userPath;
    std::string userArea;               // as its file had it
    std::vector<std::string> userWords; // those in it
    UserDictionaryHeader userHeader;    // as its file has it
    bool hasMetDamage;
} opened;
bool isPostponed;

const FileSystemSuite& Files() {
    return *hostGlobals->hostServices->files;
}

// Closes itself; null when it can't be opened.
std::shared_ptr<HostFile> OpenFileByPath(const FileSpec* spec, int32_t permission) {
    HostFile* file = nullptr;
    if (!spec || Files().OpenHostFile(spec, permission, &file) != kNoError) return nullptr;
    return {file, Files().CloseHostFile};
}

int32_t SizeOf(HostFile* file) {
    int32_t size = 0;
    Files().GetHostFileSize(file, &size);
    return size;
}

bool ReadFileAt(HostFile* file, int64_t offset, size_t size, void* bytes) {
    auto count = int32_t(size);
    return size == 0 || (Files().SeekHostFile(file, kFromStart, int32_t(offset), nullptr) == kNoError &&
                         Files().ReadHostFile(file, &count, bytes) == kNoError);
}

template <class Header> bool ReadHeader(HostFile* file, const SwapTemplateEntry* fields, Header& header) {
    Header stored;
    if (!ReadFileAt(file, 0, sizeof stored, &stored)) return false;
    host->ConvertRecordByteOrder(&stored, &header, fields);
    return true;
}

Status Damaged() {
    opened.hasMetDamage = true;
    return kDamaged;
}

void ShowDamage(DictionaryDamage damage) {
    ShowFailure(damage == DictionaryDamage::kExpansion     ? kTextOverflow
                : damage == DictionaryDamage::kGroupInFile ? kTextCorruptInFile
                                                           : kTextCorruptInMemory);
}

// The path changes when the file is found elsewhere.
std::shared_ptr<HostFile> OpenOrLocate(std::string& path, TextId folderName) {
    if (auto file = OpenFileByPath(FileAt(path), kReadFile)) return file;
    const std::string located = LocateDictionaryFile(folderName);
    auto file = OpenFileByPath(FileAt(located), kReadFile);
    if (file) path = located;
    return file;
}

Status OpenMainDictionary(std::string& path) {
    opened.engine.reset();
    const std::shared_ptr<HostFile> file = OpenOrLocate(path, kTextMainFolder);
    if (!file) return kNoFile;
    DictionaryHeader header;
    if (!ReadHeader(file.get(), kHeaderFields, header) ||
        !MainDictionary::FitsFile(header, SizeOf(file.get())))
        return Damaged();
    const auto read = [file](int64_t offset, size_t size, void* bytes) {
        return ReadFileAt(file.get(), offset, size, bytes);
    };
    opened.engine = std::make_unique<DictionaryEngine>(header, read, ShowDamage);
    return opened.engine->main.ReadBlockIndex() ? kNoError : Damaged();
}

std::vector<std::string> UserWords() {
    std::vector<std::string> words;
    for (const WordEntry& entry : opened.engine->userArea.SortedEntries())
        if (entry.wordClass == kClassUser) words.push_back(entry.Written());
    return words;
}

// None when the file is damaged, such as one full of zeros.
std::optional<std::string> ReadUserArea(HostFile* file, UserDictionaryHeader& header) {
    if (!ReadHeader(file, kUserHeaderFields, header) || header.options.identity == 0 ||
        header.options.lookupScale <= 0 || header.userAreaBytes < 0 ||
        header.userAreaBytes > SizeOf(file) - int32_t(sizeof header))
        return {};
    std::string area(size_t(header.userAreaBytes), 0);
    if (!ReadFileAt(file, sizeof header, area.size(), area.data()) ||
        !UserArea(opened.engine->main.header).Unpack(area))
        return {};
    return area;
}

// So that another one can take its place, and its words may still be saved by hand.
Status SetAside(const std::string& path) {
    const std::string kept = path + ".damaged";
    if (Files().ReplaceHostFile(FileAt(path), kept.c_str()) != kNoError) return kDamaged;
    opened.hasMetDamage = false;
    host->ShowNotice((LoadResString(kTextSetAside).GetResString() + NativePath(kept) + '.').c_str(),
                     LoadResString(kHostTextOK));
    return kNoFile;
}

Status OpenUserDictionary(std::string& path) {
    const std::shared_ptr<HostFile> file = OpenOrLocate(path, kTextUserFolder);
    if (!file) return kNoFile;
    UserDictionaryHeader& header = opened.userHeader;
    const std::optional<std::string> area = ReadUserArea(file.get(), header);
    if (!area) return Damaged();
    DictionaryOptions& options = opened.engine->main.header.options;
    const int16_t identity = options.identity;
    if (header.options.identity != kFreshIdentity && header.options.identity != identity) {
        Inform(kTextOtherIdentity);
        return kOtherIdentity;
    }
    opened.engine->userArea.PurgeUserEntries(INT32_MIN, INT32_MAX);
    opened.engine->userArea.Unpack(*area);
    opened.userArea = *area;
    opened.userWords = UserWords();
    options = header.options;
    options.identity = identity;
    opened.userPath = path;
    return kNoError;
}

// Tries the stored path, the default one, and then names in the current folder.
bool OpenWithoutAsking(Status (*open)(std::string&), DictionaryPaths& paths,
                       std::string DictionaryPaths::*which, std::initializer_list<const char*> names) {
    Status stored = open(paths.*which);
    if (stored == kNoError) return true;
    if (which == &DictionaryPaths::user && stored == kDamaged) stored = SetAside(paths.user);
    // Another dictionary doesn't quietly take the place of the user's own while that is there.
    if (which == &DictionaryPaths::user && stored != kNoFile) return false;
    if (const auto usual = DefaultDictionarySettings();
        usual && open(paths.*which = *usual.*which) == kNoError)
        return true;
    for (const char* name : names)
        if (open(paths.*which = name) == kNoError) return true;
    return false;
}

// Until one fits the main dictionary.
Status ChooseUserDictionary(std::string& path) {
    Status status = kOtherIdentity;
    while (status == kOtherIdentity)
        status =
            (path = ChooseDictionaryFile(kTextChooseUser)).empty() ? kNoneChosen : OpenUserDictionary(path);
    return status;
}

Status OpenDictionaries(DictionaryPaths& paths, bool prompts) {
    bool hasMain = !prompts && OpenWithoutAsking(OpenMainDictionary, paths, &DictionaryPaths::main,
                                                 {"pMerriam-Webster's 9th", "pMerriam-Webster's Compact"});
    if (!hasMain && opened.hasMetDamage) return kDamaged;
    for (;; hasMain = false) {
        if (!hasMain) {
            if ((paths.main = ChooseDictionaryFile(kTextChooseMain)).empty()) return kNoneChosen;
            if (const Status status = OpenMainDictionary(paths.main)) return status;
        }
        if (!prompts &&
            OpenWithoutAsking(OpenUserDictionary, paths, &DictionaryPaths::user, {"pUser Environment"}))
            return kNoError;
        if (opened.hasMetDamage) return kDamaged;
        if (const Status status = ChooseUserDictionary(paths.user); status != kNoneChosen) return status;
    }
}

// Another run may have saved words since: only what changed in this one is changed there.
void TakeWordsOfOthers() {
    const auto file = OpenFileByPath(FileAt(opened.userPath), kReadFile);
    UserDictionaryHeader header;
    const std::optional<std::string> area = file ? ReadUserArea(file.get(), header) : std::nullopt;
    if (!area || *area == opened.userArea) return;
    const std::vector<std::string> words = UserWords();
    opened.userHeader = header;
    opened.engine->userArea.PurgeUserEntries(INT32_MIN, INT32_MAX);
    opened.engine->userArea.Unpack(*area);
    for (const std::string& word : words)
        if (!std::ranges::count(opened.userWords, word)) opened.engine->AddUserWordAs(word, kClassUser);
    for (const std::string& word : opened.userWords)
        if (!std::ranges::count(words, word)) opened.engine->RemoveUserWord(word);
}

Status SaveUserWords() {
    TakeWordsOfOthers();
    UserArea& words = opened.engine->userArea;
    words.TakeIgnoredWords();
    if (!opened.engine->main.header.options.keepCache) words.PurgeUserEntries(kClassCached, kClassCached);
    const std::string area = words.Packed();
    opened.userHeader.userAreaBytes = int32_t(area.size());
    std::string bytes(sizeof opened.userHeader, 0);
    host->ConvertRecordByteOrder(&opened.userHeader, bytes.data(), kUserHeaderFields);
    bytes += area;

    FileDraft draft;
    auto count = int32_t(bytes.size());
    Status status = draft.Open(FileAt(opened.userPath));
    if (!status) status = Files().WriteHostFile(draft.File(), &count, bytes.data());
    return status ? status : draft.PutInPlace();
}

bool OpenDictionariesWithAlert(bool letsChoose) {
    opened = {};
    const std::optional<DictionaryPaths> known = LoadDictionarySettings();
    DictionaryPaths paths = known.value_or(DictionaryPaths());
    const Status status = OpenDictionaries(paths, !known || letsChoose);
    if (status == kNoError) {
        SaveDictionarySettings(paths);
        if (!host->IsOptionKeyDown()) opened.engine->main.LoadMainWordArea();
        return true;
    }
    if (status == kNoneChosen) RemoveSettingsRecord(kDictionarySettingsRecord);
    if (status < 0) Inform(kTextCannotOpen); // most work needs no dictionary
    opened = {};
    return false;
}

} // namespace

DictionaryEngine* Dictionary() {
    if (std::exchange(isPostponed, false)) OpenDictionariesWithAlert(false);
    return opened.engine.get();
}

std::vector<std::string> SuggestionsFor(std::string_view word) {
    std::vector<std::string> suggestions = Dictionary()->SuggestSpellings(ToDictionary(word));
    for (std::string& suggestion : suggestions) suggestion = ToText(suggestion, word);
    return suggestions;
}

bool ProvideDictionaries() {
    const bool letsChoose = host->IsConstrainKeyDown();
    isPostponed = !opened.engine && !letsChoose && HasOnlyUsualDictionary();
    return isPostponed || opened.engine || OpenDictionariesWithAlert(letsChoose);
}

void FreeDictionaryMemory() {
    if (opened.engine) opened.engine->main.ReleaseMainWordArea();
}

void CloseDictionaries() {
    isPostponed = false;
    if (!opened.engine) return;
    const bool isToBeSaved = opened.engine->userWordsChanged || opened.engine->main.header.options.keepCache;
    if (isToBeSaved) host->ReportError(SaveUserWords(), LoadResString(kTextSaveWords), nullptr);
    opened = {};
}
