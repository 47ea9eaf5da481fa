#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Files/EarlierFiles.h"
#include "Platform/Host/Ground/Files/FileChoices.h"
#include "Platform/Host/Ground/Files/FileSpec.h"
#include "Platform/Host/Ground/Files/Files.h"
#include "Platform/Host/Ground/Files/Patterns.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/Kernel/Paths.h"

#include <cstring>
#include <filesystem>
#include <memory>
#include <strings.h>
#include <utility>

struct FileList {
    std::vector<std::unique_ptr<FileSpec>> specs;
};

namespace {
Status NewFileList(FileList** list) {
    *list = new FileList;
    return kNoError;
}

void DisposeFileList(FileList* list) {
    delete list;
}

int32_t CountFileList(const FileList* list) {
    return int32_t(list->specs.size());
}

FileSpec* GetNthFileListSpec(const FileList* list, int32_t number) {
    return number >= 1 && number <= CountFileList(list) ? list->specs[size_t(number - 1)].get() : nullptr;
}

// The next answer; false when the dialog is cancelled.
bool TakeAnswer(FileChoice* choice, const char* dialog, bool isWritten = false) {
    auto& [answers, areMissing, title, answerer] = State<FileChoices>();
    if (answers.empty() && answerer)
        if (const std::optional<FileChoice> answer = answerer(isWritten)) answers.push_back(*answer);
    const bool wasMissing = std::exchange(areMissing, answers.empty());
    if (areMissing && !wasMissing) title = dialog ? dialog : "";
    if (areMissing) return false;
    *choice = answers.front();
    answers.pop_front();
    return !choice->paths.empty();
}

std::string WithExtension(std::string path, const char* extension) {
    const size_t name = path.find_last_of("/\\") + 1;
    if (extension && path.find('.', name) == std::string::npos) path += extension;
    return path;
}

// The first of a dialog's file types that a name fits, from 1. Each type is a description and its patterns,
// both ended by a zero; an empty description ends the list.
int16_t FileTypeOf(const FileChoice& choice, const char* types) {
    if (choice.filter) return choice.filter;
    for (int16_t number = 1; types && *types; ++number) {
        const char* const patterns = types + std::strlen(types) + 1;
        if (!*patterns) break;
        if (FitsPatterns(patterns, choice.paths[0])) return number;
        types = patterns + std::strlen(patterns) + 1;
    }
    return 1;
}

// The same for a file that is written. When nobody answers, it may be about one that is to be replaced.
bool TakeName(FileChoice* choice, const char* dialog, const char* offered) {
    if (TakeAnswer(choice, dialog, true)) return true;
    bool& isMissing = State<FileChoices>().areMissing;
    const Replacement answer = isMissing ? MayReplaceEarlierFile(offered) : Replacement::kNotAsked;
    isMissing = isMissing && answer == Replacement::kNotAsked;
    if (answer == Replacement::kYes) choice->paths = {ReplaceEarlierFile()};
    return answer == Replacement::kYes;
}

// Files are found in whatever case their names are written. Who names a new one doesn't mean to replace
// another that is called alike.
bool IsOtherFileThere(const std::string& path) {
    const auto nameOf = [](const std::string& file) { return file.substr(file.find_last_of("/\\") + 1); };
    const std::string found = NativePath(path), name = nameOf(path), foundName = nameOf(found);
    std::error_code error;
    if (name == foundName || strcasecmp(name.c_str(), foundName.c_str()) != 0 ||
        !std::filesystem::exists(found, error))
        return false;
    ShowAlert((found + " is there already, and " + name + " would replace it.").c_str(), "OK", "", "");
    return true;
}

Status RunSaveFileDialog(SaveFileDialogRecord* record, FileSpec** spec) {
    *spec = nullptr;
    FileChoice choice;
    if (!TakeName(&choice, record->title, record->name ? record->name : "")) return kUserCanceled;
    const std::string path = WithExtension(choice.paths[0], record->extension);
    if (IsOtherFileThere(path)) return kUserCanceled;
    record->creation = RememberCreation({record->type, record->creator});
    *spec = NewSpecFor(path);
    return kNoError;
}
} // namespace

Status RunOpenFileDialog(OpenFileDialogRecord* record, FileSpec** spec) {
    *spec = nullptr;
    FileChoice choice;
    if (!TakeAnswer(&choice, record->title)) return kUserCanceled;
    record->chosenFilter = FileTypeOf(choice, record->filter);
    *spec = NewSpecFor(choice.paths[0]);
    return kNoError;
}

static Status RunOpenFilesDialogWithOption(HWND, FileList* list, const char*, const char* filter, int32_t,
                                           int32_t* chosenFilter, const char* title, uint8_t* option) {
    FileChoice choice;
    if (!TakeAnswer(&choice, title)) return kUserCanceled;
    if (chosenFilter) *chosenFilter = FileTypeOf(choice, filter);
    if (option) *option = choice.option;
    for (const std::string& path : choice.paths) list->specs.emplace_back(NewSpecFor(path));
    return kNoError;
}

static Status RunOpenFilesDialog(HWND owner, FileList* list, const char* extension, const char* filter,
                                 int32_t unused, int32_t* chosenFilter, const char* title) {
    return RunOpenFilesDialogWithOption(owner, list, extension, filter, unused, chosenFilter, title, nullptr);
}

void BuildFileDialogs(FileSystemSuite& suite) {
    SetUsualAnswer([](const std::string& question) {
        constexpr int kYesButton = 1, kNoButton = 2;
        const Replacement answer = MayReplaceEarlierFile(question);
        return answer == Replacement::kNotAsked ? 0 : answer == Replacement::kYes ? kYesButton : kNoButton;
    });
    suite.NewFileList = NewFileList;
    suite.DisposeFileList = DisposeFileList;
    suite.CountFileList = CountFileList;
    suite.GetNthFileListSpec = GetNthFileListSpec;
    suite.RunSaveFileDialog = RunSaveFileDialog;
    suite.RunOpenFileDialog = RunOpenFileDialog;
    suite.RunOpenFilesDialog = RunOpenFilesDialog;
    suite.RunOpenFilesDialogWithOption = RunOpenFilesDialogWithOption;
}
