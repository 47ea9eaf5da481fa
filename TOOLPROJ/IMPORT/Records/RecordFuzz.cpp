// Gives any records to the importers.
#include "Platform/Host/Application.h"
#include "Platform/Host/Document/Documents/Documents.h"
#include "TOOLPROJ/IMPORT/Testing/ReplayedFilters.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    constexpr int32_t kRows[] = {kRowOfCgm, kRowOfPpt, kRowOfCdr, kRowOfTiff};
    static Application application;
    [[maybe_unused]] static const bool isLoaded =
        (application.LoadModules({MODULE_FOLDER "/" MODULE ".ZVT"}), true);
    static const ReplayedFilters filters;
    if (size == 0) return 0;
    const DocumentRef document = host->NewDocumentOfKind(kDocumentIllustration);
    ReplayedFilters::Import({reinterpret_cast<const char*>(data) + 1, size - 1},
                            kRows[data[0] % std::size(kRows)]);
    CloseDocument(document);
    return 0;
}
