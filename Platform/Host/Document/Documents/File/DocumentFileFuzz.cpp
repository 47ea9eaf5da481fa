// Opens damaged documents, draws and reports them, and saves them again. The input is a document file; its
// header is put right, so that the damage gets past the checksum.
#include "Platform/Host/Application.h"
#include "Platform/Host/Document/Documents/File/DocumentFile.h"
#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Document/Views/Pages.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Output/Export/Formats.h"
#include "Platform/Host/Output/Report/Report.h"

#include <cstring>
#include <filesystem>
#include <fstream>
#include <unistd.h>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    constexpr size_t kSizeOffset = 8; // of the size that the saved form tells of itself
    if (size < sizeof(DocumentFileHeader) + kSizeOffset + sizeof(int32_t)) return 0;
    static Application application;
    static const std::string path =
        std::filesystem::temp_directory_path() / ("fuzz-" + std::to_string(getpid()) + ".orvane");
    std::vector<uint8_t> body(data + sizeof(DocumentFileHeader), data + size);
    const int32_t bodySize = int32_t(body.size());
    std::memcpy(&body[kSizeOffset], &bodySize, sizeof bodySize);
    const DocumentFileHeader header = HeaderFor(body);
    std::ofstream(path, std::ios::binary)
        .write(reinterpret_cast<const char*>(&header), sizeof header)
        .write(reinterpret_cast<const char*>(body.data()), bodySize);
    if (OpenFile(path).Succeeded()) {
        const FixedRect area{0, 0, 400 * kFixedOne, 400 * kFixedOne};
        Picture(area, 0.1, 0xffffff, [] { DrawPage(*CurrentDocument()->currentPage); });
        DocumentReport();
        SaveFile(path);
        host->CloseDocument(CurrentDocument()->reference);
    }
    std::filesystem::remove(path);
    return 0;
}
