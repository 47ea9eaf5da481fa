#include "Platform/Host/Alerts/Alerts.h"
#include "Platform/Host/Export/Formats.h"
#include "Platform/Windows/User/Person.h"
#include "Program/Program.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <filesystem>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {
// A sentence for a file request that failed; none when an alert has told the user already.
void Check(const FileOutcome& outcome, size_t alertsBefore, const std::string& otherwise) {
    if (outcome.Succeeded()) return;
    if (outcome.result == kFileCanceled) throw Failure("Stopped.");
    if (!outcome.message.empty()) throw Failure(outcome.message);
    if (ShownAlerts().size() > alertsBefore) throw ReportedFailure();
    throw Failure(otherwise);
}

// Of several pictures in a file the first one is taken: when the module asks, they end with it.
FileOutcome OpenFirstPicture(const std::string& path) {
    person::SetReaction([](HWND dialog) {
        constexpr int kLastPicture = 16331;
        person::TypeInto(dialog, kLastPicture, "1");
        return false; // the dialog is accepted
    });
    const FileOutcome outcome = OpenFile(path);
    person::SetReaction({});
    return outcome;
}
} // namespace

void Open(const std::string& path) {
    StopIfAsked();
    std::error_code error;
    const fs::file_status status = fs::status(path, error);
    if (status.type() == fs::file_type::not_found) throw Failure("There is no file " + path + ".");
    if (fs::is_directory(status)) throw Failure(path + " is a folder.");
    if (error || access(path.c_str(), R_OK) != 0)
        throw Failure("The file " + path + " can't be read: " + std::strerror(errno) + ".");
    if (!fs::is_regular_file(status)) throw Failure(path + " is a device or a pipe, not a file.");

    const size_t alerts = ShownAlerts().size();
    Check(OpenFirstPicture(path), alerts,
          "The file " + path + " is damaged or of a kind that no module reads.");
}

void CheckTarget(const std::string& path) {
    std::error_code error;
    if (fs::is_directory(path, error)) throw Failure(path + " is a folder.");
    const fs::path folder = fs::absolute(path).parent_path();
    if (!fs::is_directory(folder, error)) throw Failure("There is no folder " + folder.string() + ".");
    const bool exists = fs::exists(path, error);
    if (access(exists ? path.c_str() : folder.c_str(), W_OK) != 0)
        throw Failure("The file " + path + " can't be written: " + std::strerror(errno) + ".");
    if (std::ranges::none_of(ExportFormats(), [&](const auto& format) { return FitsName(format, path); }))
        throw Failure("No module writes files like " + path + "; orvane list formats shows what they write.");
}

void Save(const std::string& path, const Arguments& arguments) {
    StopIfAsked();
    std::string options;
    for (const auto& [name, value] : arguments.settings)
        options += (options.empty() ? "" : ", ") + name + "=" + value;
    const size_t alerts = ShownAlerts().size();
    Check(SaveFile(path, kExportPage, options), alerts, "The file " + path + " can't be written.");
}

void Convert(const Arguments& arguments) {
    CheckTarget(arguments.words[1]);
    Open(arguments.words[0]);
    Save(arguments.words[1], arguments);
}
