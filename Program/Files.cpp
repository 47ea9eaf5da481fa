#include "Platform/Host/Alerts/Alerts.h"
#include "Platform/Host/Export/Formats.h"
#include "Program/Program.h"

#include <filesystem>
#include <fstream>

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
} // namespace

void Open(const std::string& path) {
    if (!fs::exists(path)) throw Failure("There is no file " + path + ".");
    if (fs::is_directory(path)) throw Failure(path + " is a folder.");
    if (!std::ifstream(path)) throw Failure("The file " + path + " can't be read: no permission.");
    const size_t alerts = ShownAlerts().size();
    Check(OpenFile(path), alerts, "The file " + path + " is damaged or of a kind that no module reads.");
}

void Save(const std::string& path, const Arguments& arguments) {
    std::string options;
    for (const auto& [name, value] : arguments.settings)
        options += (options.empty() ? "" : ", ") + name + "=" + value;
    const size_t alerts = ShownAlerts().size();
    Check(SaveFile(path, kExportPage, options), alerts, "The file " + path + " can't be written.");
}

void Convert(const Arguments& arguments) {
    Open(arguments.words[0]);
    Save(arguments.words[1], arguments);
}
