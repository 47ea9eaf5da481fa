// Lets the module find the replaying filter under any name, so that each importer can be given records.
#pragma once

#include "Core/API/Export.h"
#include "Platform/Host/Ground/Tables.h"

#include <filesystem>
#include <fstream>
#include <unistd.h>
#include <utility>

// Rows of the filter table + 1.
constexpr int32_t kRowOfEps = 1, kRowOfCdr = 29, kRowOfCgm = 31, kRowOfPdf = 48, kRowOfPpt = 49,
                  kRowOfTiff = 58;

class ReplayedFilters {
public:
    ReplayedFilters() {
        namespace fs = std::filesystem;
        const fs::path filters = Folder() + "Image Stream", built = fs::absolute(MODULE_FOLDER);
        fs::create_directories(filters);
        fs::create_symlink(built / "Image Stream/ISGDI32.DLL", filters / "ISGDI32.DLL");
        for (const char* name :
             {"impsz2.flt", "imcdr2.flt", "imcgm2.flt", "impdf2.flt", "ipppt2.flt", "ibtif2.flt"})
            fs::create_symlink(built / "Test Filters/replay.flt", filters / name);
        host->GetApplicationFolder = [](char* folder, int32_t size) {
            std::snprintf(folder, size_t(size), "%s", Folder().c_str());
            return kNoError;
        };
    }
    ReplayedFilters(const ReplayedFilters&) = delete;
    ~ReplayedFilters() { std::filesystem::remove_all(Folder()); }

    static std::string Folder() {
        return (std::filesystem::temp_directory_path() / ("replayed-" + std::to_string(getpid()) + "/"))
            .string();
    }

    static std::string Write(std::string_view records) {
        const std::string path = Folder() + "records";
        std::ofstream(path, std::ios::binary) << records;
        return path;
    }

    // Into the current document.
    static ImportFileParams Import(std::string_view records, int32_t row, int16_t mode = kImportAsDocument) {
        const FileSystemSuite& files = *hostGlobals->hostServices->files;
        ImportFileParams request{};
        files.NewFileSpec(&request.file);
        files.SetFileSpecPath(request.file, Write(records).c_str());
        request.row = row;
        request.mode = mode << 16;
        request.document = hostGlobals->hostServices->documents->GetCurrentDocument();
        host->CallTool(host->FindToolIndex(FourCC("ioft")), nullptr, kMsgImportFile, &request);
        files.DisposeFileSpec(std::exchange(request.file, nullptr));
        return request;
    }
};
