#include "Program/StagedFile.h"

#include "Platform/Host/Alerts/Alerts.h"
#include "Platform/Host/Files/Crashes.h"
#include "Program/Program.h"

#include <cstdlib>

namespace fs = std::filesystem;

// A link stays a link: what it leads to is written.
StagedFile::StagedFile(const std::string& path) : target(fs::weakly_canonical(path)) {
    std::string name = target.parent_path() / ".orvane-XXXXXX";
    if (!mkdtemp(name.data())) return;
    folder = name;
    RemoveAtCrash(name);
    HideInAlerts(folder.filename().string() + "/");
}

StagedFile::~StagedFile() {
    std::error_code error;
    if (!folder.empty()) fs::remove_all(folder, error);
}

void StagedFile::PutInPlace() {
    if (folder.empty()) return;
    std::error_code error;
    const fs::file_status before = fs::status(target, error);
    if (fs::exists(before)) fs::permissions(Path(), before.permissions(), error);
    for (const auto& file : fs::directory_iterator(folder)) {
        fs::rename(file.path(), target.parent_path() / file.path().filename(), error);
        if (error)
            throw Failure("The file " + target.string() + " can't be written: " + error.message() + ".");
    }
}
