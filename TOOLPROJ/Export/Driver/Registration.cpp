#include "TOOLPROJ/Export/Driver/CEXINSOFILT.h"
#include "TOOLPROJ/Export/Driver/Formats.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <cstdio>
#include <cstring>

namespace {
constexpr Checker Check{"CEXINSOFILT"};
constexpr int32_t kToolDataSize = 284;
constexpr OwnerCode kPreferencesType = FourCC("exrk");
constexpr uint32_t kIllustratorFlags = 0x4880, kOtherFlags = 0xa880;

struct Preferences {
    int32_t version = 0x700;
    uint8_t reserved[4] = {};
};

bool IsThere(const FilterFormat& format) {
    FileSpec* file = nullptr;
    if (Files().NewFileSpec(&file) != kNoError) return false;
    const OnExit dispose([file] { Files().DisposeFileSpec(file); });
    Status reason = kNoError;
    return Files().SetFileSpecPath(file, FilterPath(format).c_str()) == kNoError &&
           Files().FileSpecExists(file, &reason);
}

void PreparePreferences() {
    const Preferences usual;
    if (const PrefResourceRef entry = host->GetPrefResource(kPreferencesType, 0)) {
        const auto size = size_t(host->GetPrefResourceSize(entry));
        if (size == sizeof usual) return;
        const bool isOfThisVersion =
            size >= sizeof usual.version &&
            std::memcmp(host->GetPrefResourcePtr(entry), &usual.version, sizeof usual.version) == 0;
        Check(!isOfThisVersion, "AppToolData for I/O Filter Driver tool has a wrong size !!");
        host->RemovePrefResource(entry);
    }
    const PrefResourceRef entry = host->NewPrefResource(kPreferencesType, 0);
    if (!entry) return;
    if (host->SetPrefResourceSize(entry, sizeof usual) == kNoError)
        std::memcpy(host->GetPrefResourcePtr(entry), &usual, sizeof usual);
    else
        host->RemovePrefResource(entry);
}
} // namespace

int32_t CExInsoFilter::Register() {
    if (host->ResizeToolData(toolIndex, kToolDataSize) == kNoError) {
        std::memset(host->GetToolData(toolIndex), 0, kToolDataSize);
        PreparePreferences();
    }
    for (const FilterFormat& row : kFilterFormats) {
        FileFormatRecord format{};
        format.owner = kToolCodeExport;
        format.hasPattern = 1;
        format.kind = 1;
        std::snprintf(format.filePattern, sizeof format.filePattern, "%s%s", row.pattern, row.otherPatterns);
        std::memcpy(format.displayName, row.displayName, sizeof row.displayName);
        std::memcpy(format.extension, row.shortName, sizeof row.shortName);
        format.row = row.id;
        if (!IsThere(row)) std::snprintf(format.secondName, sizeof format.secondName, "%s", row.filterFile);
        format.flags = row.id == kFormatIllustrator ? kIllustratorFlags : kOtherFlags;
        RegisterFormat(format);
    }
    return 0;
}
