#include "Platform/GraphicsFilters/Filters.h"

#include "Platform/Windows/Modules.h"

#include <cstring>
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>

namespace {
const std::string kFolder = MODULE_FOLDER "/Other Filters/";

std::string FileWith(const char* text) {
    const std::string path = testing::TempDir() + "graphics-filter.txt";
    std::ofstream(path) << text;
    return path;
}

// What a filter told its importer.
struct Importer {
    std::string records;

    static int32_t TakeOutput(void* importer, int32_t type, void* record, int32_t) {
        std::string& records = static_cast<Importer*>(importer)->records;
        if (type == kRecordStreamStart) records += '<';
        if (type == kRecord) {
            const auto letter = char(*static_cast<int32_t*>(record));
            if (letter == 'x') return -1;
            records += letter;
        }
        if (type == kRecordStreamEnd) records += '>';
        return 0;
    }
    static int32_t TakeStatus(HGLOBAL, int32_t, int32_t, uint32_t percent, uint32_t, int32_t, int32_t) {
        EXPECT_LT(percent, 100u);
        return 0;
    }
};

intptr_t ReadFromStream(void*, int32_t selector, void* data, int32_t count) {
    constexpr std::string_view kBytes = "stream";
    EXPECT_EQ(selector, kStreamRead);
    EXPECT_GE(count, int32_t(kBytes.size()));
    std::memcpy(data, kBytes.data(), kBytes.size());
    return kBytes.size();
}

int32_t ImportThrough(HMODULE filter, const std::string& file, Importer& importer,
                      FilterStreamProcedure* stream = nullptr) {
    const int32_t setup = CallCreateSetup(filter);
    if (stream) CallEscapeSetup(filter, setup, stream);
    const FilterCallbackBlock callbacks{.status = {},
                                        .statusProcedure = Importer::TakeStatus,
                                        .reserved = {},
                                        .outputProcedure = Importer::TakeOutput};
    const FilterImportParams parameters{0, setup, &importer, {}, &callbacks, {}};
    const int32_t result = CallImportFile(filter, file.c_str(), parameters);
    EXPECT_EQ(CallDestroySetup(filter, setup), 0);
    return result;
}
} // namespace

TEST(GraphicsFilters, ReadsAFileThroughAFilterOfTheFolder) {
    const HMODULE filter = LoadFilterLibrary((kFolder + "imtest.flt").c_str());
    ASSERT_TRUE(filter) << GetModuleLoadError();
    Importer whole, ofStream, missing, stopped;
    EXPECT_EQ(ImportThrough(filter, FileWith("abc"), whole), 0);
    EXPECT_EQ(whole.records, "<abc>");
    EXPECT_EQ(ImportThrough(filter, "", ofStream, ReadFromStream), 0);
    EXPECT_EQ(ofStream.records, "<stream>");
    EXPECT_EQ(ImportThrough(filter, "/no such file", missing), 3);
    EXPECT_EQ(ImportThrough(filter, FileWith("abxd"), stopped), 14);
    EXPECT_EQ(stopped.records, "<ab");
    EXPECT_EQ(CallGetFilterVersion(filter), 0u) << "it has no such entry";
    EXPECT_EQ(UnloadFilterLibrary(filter), 0);
}

TEST(GraphicsFilters, WritesThroughTheElementsOfTheSupportLibrary) {
    const std::string path = kFolder + "imtest.flt";
    const HMODULE support = LoadIsgdiBesideFilter(path.c_str());
    ASSERT_TRUE(support) << GetModuleLoadError();
    const auto openContexts = reinterpret_cast<int32_t (*)()>(GetProcAddress(support, "OpenContexts"));
    ElementContext context = OpenElementContext(support);
    ASSERT_TRUE(context.context);
    context.Call<void>(Element::CScalingMode, int32_t(1), 0.5);
    EXPECT_EQ(*static_cast<double*>(context.context), 0.5);
    EXPECT_EQ(openContexts(), 1);
    CloseElementContext(context);
    CloseElementContext(context);
    EXPECT_EQ(openContexts(), 0);

    const HMODULE filter = LoadFilterLibrary(path.c_str());
    EXPECT_TRUE(BindOutput(filter).filterEntry);
    UnloadFilterLibrary(filter);
    UnloadFilterLibrary(support);
}

TEST(GraphicsFilters, IdentifiesAFile) {
    const FileTypeRow rows[] = {{.fileTypeId = 0x6100, .filterFile = "ibbmp2.flt"},
                                {.fileTypeId = 0x1800, .filterFile = "imps_2.flt"}};
    const HMODULE identifier = LoadFilterLibrary((kFolder + "IMSTYPE.DLL").c_str());
    ASSERT_TRUE(identifier) << GetModuleLoadError();
    EXPECT_EQ(CallGetFileTypeInstalled(identifier, FileWith("imps_2.flt").c_str(), rows, 2), 1);
    EXPECT_EQ(CallGetFileTypeInstalled(identifier, FileWith("other").c_str(), rows, 2), kNoFileType);
    UnloadFilterLibrary(identifier);
}

TEST(GraphicsFilters, WhatIsMissingIsAnsweredQuietly) {
    EXPECT_FALSE(LoadFilterLibrary((kFolder + "missing.flt").c_str()));
    EXPECT_FALSE(LoadIsgdiBesideFilter("/no folder/imtest.flt"));
    EXPECT_EQ(UnloadFilterLibrary({}), 1);
    EXPECT_EQ(CallCreateSetup({}), 0);
    EXPECT_EQ(CallDestroySetup({}, 1), 1);
    EXPECT_EQ(CallImportFile({}, "", {}), 1);
    EXPECT_EQ(CallGetFileTypeInstalled({}, "", nullptr, 0), kNoFileType);
    EXPECT_FALSE(OpenElementContext({}).context);
}
