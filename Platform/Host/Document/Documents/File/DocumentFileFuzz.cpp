// Opens damaged documents, draws and reports them, and saves them again. The input is a document file of any
// version; its checksum is put right, so that the damage gets past it.
#include "Platform/Host/Application.h"
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Document/Documents/File/Testing/Checksums.h"
#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Document/Views/Pages.h"
#include "Platform/Host/Output/Export/Formats.h"
#include "Platform/Host/Output/Report/Report.h"

#include <filesystem>
#include <fstream>
#include <unistd.h>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static Application application;
    static const std::string path =
        std::filesystem::temp_directory_path() / ("fuzz-" + std::to_string(getpid()) + ".orvane");
    std::vector<uint8_t> file(data, data + size);
    if (!RenewChecksum(file)) return 0;
    std::ofstream(path, std::ios::binary)
        .write(reinterpret_cast<const char*>(file.data()), std::streamsize(size));
    if (OpenFile(path).Succeeded()) {
        const FixedRect area{0, 0, 400 * kFixedOne, 400 * kFixedOne};
        Picture(area, 0.1, 0xffffff, [] { DrawPage(*CurrentDocument()->currentPage); });
        MakeReport();
        SaveFile(path);
        CloseDocument(CurrentDocument()->reference);
    }
    std::filesystem::remove(path);
    return 0;
}
