#include "Platform/Host/Desk/Dialogs/Script.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Preferences/ScriptOptions.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Output/Export/Formats.h"
#include "Program/Program.h"
#include "Program/StagedFile.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <filesystem>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {
// A sentence for a file request that failed; none when an alert has told the user already.
void Check(const FileOutcome& outcome, const std::string& action, const std::string& otherwise) {
    if (outcome.Succeeded()) return;
    if (outcome.result == kFileCanceled) {
        CheckSettings();
        throw Failure(AreDialogsCanceled() ? "Cancelled." : "Stopped.");
    }
    if (!outcome.message.empty()) throw Failure(outcome.message);
    if (HasFailureBeenShown()) throw ReportedFailure();
    if (!outcome.status) throw Failure(otherwise);
    host->ReportError(outcome.status, action.c_str(), nullptr);
    throw ReportedFailure();
}

auto FindFormat(const std::string& path) {
    return std::ranges::find_if(ExportFormats(),
                                [&](const FileFormatRecord& format) { return FitsName(format, path); });
}

// Options with blanks between them are numbers under a programmer's names. People get the dialog of such a
// format, with its labels, unless they use one of those names.
bool GoesByDialog(const FileFormatRecord& format) {
    return HasBlanksBetweenOptions(format.options) &&
           std::ranges::all_of(UnknownSettings(), [&](const auto& setting) {
               return OptionValue(format.options, setting.first).empty();
           });
}

// Of several pictures in a file the first one is taken, unless the user says which.
FileOutcome ReadFirstPicture(const std::string& path, FileOutcome (*read)(const std::string&)) {
    const Settings given = GivenSettings();
    if (IsSettingGiven("From") || IsSettingGiven("To")) return read(path);
    Settings withRange = given;
    withRange.emplace_back("To", "1");
    GiveSettings(withRange);
    const size_t knownBefore = KnownSettings().size();
    const FileOutcome outcome = read(path);
    GiveSettings(given);
    const auto isRange = [](const KnownSetting& setting) { return setting.name == "To"; };
    if (outcome.Succeeded() &&
        std::any_of(KnownSettings().begin() + ptrdiff_t(knownBefore), KnownSettings().end(), isRange))
        host->ShowNotice(
            ("Only the first picture of " + path + " is read; --set From=2 --set To=2 takes the second.")
                .c_str(),
            "OK");
    return outcome;
}

void Read(const std::string& path, FileOutcome (*read)(const std::string&)) {
    StopIfAsked();
    std::error_code error;
    const fs::file_status status = fs::status(path, error);
    if (status.type() == fs::file_type::not_found) throw Failure("There is no file " + path + ".");
    if (fs::is_directory(status)) throw Failure(path + " is a folder.");
    if (error || access(path.c_str(), R_OK) != 0)
        throw Failure("The file " + path + " can't be read: " + std::strerror(errno) + ".");
    if (!fs::is_regular_file(status)) throw Failure(path + " is a device or a pipe, not a file.");

    Check(ReadFirstPicture(path, read), "read the file " + path,
          "The file " + path + " is damaged or of a kind that no module reads.");
}
} // namespace

void Open(const std::string& path) {
    Read(path, OpenFile);
}

void Place(const std::string& path) {
    Read(path, PlaceFile);
}

void CheckTarget(const std::string& path) {
    std::error_code error;
    if (fs::is_directory(path, error)) throw Failure(path + " is a folder.");
    const fs::path folder = fs::absolute(path).parent_path();
    if (!fs::is_directory(folder, error)) throw Failure("There is no folder " + folder.string() + ".");
    const bool exists = fs::exists(path, error);
    if (access(exists ? path.c_str() : folder.c_str(), W_OK) != 0)
        throw Failure("The file " + path + " can't be written: " + std::strerror(errno) + ".");
    if (FindFormat(path) == ExportFormats().end())
        throw Failure("No module writes files like " + path + "; " + ProgramName() +
                      " list formats shows what they write.");
}

void Write(const std::string& path, const std::string& name, bool byDialog) {
    // What the dialogs so far didn't take may be the format's. Who says nothing gets what the format has for
    // scripts: its dialog may begin with less, such as drawings without their line widths.
    std::string options;
    for (const auto& [name, value] : UnknownSettings()) options += ScriptKeyOf(name) + "=" + value + ",";
    if (const auto format = FindFormat(path); !GoesByDialog(*format) && !(byDialog && options.empty()))
        options.empty() ? SetScriptOptions(format->extension, format->options)
                        : SetScriptOptions("", options);
    const FileOutcome outcome = SaveFile(path);
    ForgetScriptOptions(); // they are for this file alone
    Check(outcome, "write the file " + name, "The file " + name + " can't be written.");
}

void Save(const std::string& path, bool byDialog) {
    StopIfAsked();
    if (HasFailureBeenShown()) throw ReportedFailure();
    StagedFile file(path);
    Write(file.Path(), path, byDialog);
    CheckSettings();
    StopIfAsked(); // also when the export was past its last question
    file.PutInPlace();
}

void CheckSettings() {
    if (!ScriptProblems().empty()) throw Failure(ScriptProblems().front());
    if (HasFailureBeenShown()) throw ReportedFailure();
    if (WasDialogCanceled()) throw Failure("Cancelled.");
    if (UnknownSettings().empty()) return;
    std::string known;
    for (const KnownSetting& each : KnownSettings()) known += (known.empty() ? " " : ", ") + NameToGive(each);
    throw Failure("There is no setting \"" + UnknownSettings().front().first + "\" here" +
                  (known.empty() ? "." : "; there are:" + known + "."));
}

void Convert(const Words& words) {
    CheckTarget(words[1]);
    Open(words[0]);
    Save(words[1]);
}
