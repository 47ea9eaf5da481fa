#include "Platform/Host/Output/Export/Formats.h"
#include "Core/API/Files.h"
#include "Platform/Host/Document/Objects/Testing/OpenDocument.h"
#include "Platform/Host/Ground/Tools/Modules.h"

#include <cstring>
#include <fstream>

namespace {

constexpr OwnerCode kFirst = FourCC("frst"), kSecond = FourCC("scnd");

// Stands in for the modules that own the formats.
struct Request {
    int16_t owner;
    uint32_t message;
    int32_t row;
};
std::vector<Request> requests;
int32_t firstResult;

int32_t Answer(ToolCall* call) {
    const int16_t owner = call->toolIndex;
    const uint32_t message = call->message;
    void* const params = call->params;
    if (message == kMsgImportFile) {
        auto& import = *static_cast<ImportFileParams*>(params);
        requests.push_back({owner, message, import.row});
        import.result = owner == 1 ? firstResult : kFileDone;
        if (import.result == kFileFailed) strcpy(import.message, "It is damaged.");
    } else if (message == kMsgExportFile) {
        auto& request = *static_cast<ExportFileParams*>(params);
        requests.push_back({owner, message, request.row});
        request.result = request.scope == kExportPage ? kFileDone : kFileNotBegun;
    } else if (message == kMsgExportToFile) {
        auto& request = *static_cast<ExportToFileParams*>(params);
        requests.push_back({owner, message, request.script->row});
        request.done = strcmp(request.script->options, "reso=72") == 0;
        request.result = 0;
    }
    return 0;
}

class Formats : public OpenDocument {
protected:
    Formats() {
        requests.clear();
        firstResult = kFileDone;
        AddModule(kFirst, Answer);
        AddModule(kSecond, Answer);
        Register(kFirst, "*.one;*.uno", 3);
        Register(kSecond, "*.two", 8);
        for (const char* name : {"drawing.one", "drawing.two", "drawing.xyz"})
            std::ofstream(Path(name)) << name;
    }
    static std::string Path(const char* name) { return testing::TempDir() + name; }

    static void Register(OwnerCode owner, const char* pattern, int32_t row) {
        FileFormatRecord format{};
        format.owner = owner;
        format.row = row;
        strcpy(format.filePattern, pattern);
        EXPECT_TRUE(host->RegisterImportFormat(&format));
        EXPECT_TRUE(host->RegisterExportFormat(&format));
    }
};

TEST_F(Formats, GoByTheNameOfTheFile) {
    EXPECT_TRUE(SaveFile("/tmp/Drawing.UNO").Succeeded());
    EXPECT_TRUE(SaveFile("/tmp/drawing.two").Succeeded());
    EXPECT_EQ(SaveFile("/tmp/drawing.uno.old").result, kFileNotRecognised);
    ASSERT_EQ(requests.size(), 2u);
    EXPECT_EQ(requests[0].row, 3);
    EXPECT_EQ(requests[1].row, 8);
}

TEST_F(Formats, AreTriedInTurnUntilOneKnowsTheFile) {
    EXPECT_TRUE(OpenFile(Path("drawing.two")).Succeeded());
    EXPECT_EQ(requests.size(), 1u);
    firstResult = kFileNotRecognised;
    EXPECT_TRUE(OpenFile(Path("drawing.xyz")).Succeeded());
    EXPECT_EQ(requests.size(), 3u);
    EXPECT_EQ(host->CountDocuments(), 3);
}

TEST_F(Formats, TellWhatWentWrong) {
    firstResult = kFileFailed;
    const FileOutcome outcome = OpenFile(Path("drawing.one"));
    EXPECT_EQ(outcome.result, kFileFailed);
    EXPECT_EQ(outcome.message, "It is damaged.");
    EXPECT_EQ(host->CountDocuments(), 1) << "the new document is closed again";
    EXPECT_EQ(OpenFile(Path("missing.one")).result, kFileFailed);
    EXPECT_EQ(requests.size(), 1u);
}

TEST_F(Formats, TakeOptionsWithoutAsking) {
    EXPECT_TRUE(SaveFile("/tmp/drawing.two", kExportPage, "reso=72").Succeeded());
    EXPECT_FALSE(SaveFile("/tmp/drawing.two", kExportPage, "reso=7").Succeeded());
    EXPECT_EQ(requests[0].message, kMsgExportToFile);
    EXPECT_EQ(requests[0].row, 8);
    EXPECT_FALSE(SaveFile("/tmp/drawing.two", kExportPage, std::string(600, 'x')).Succeeded());
}

TEST_F(Formats, GoWithTheirModule) {
    DropFormatsOf(kFirst);
    EXPECT_EQ(SaveFile("/tmp/drawing.one").result, kFileNotRecognised);
    EXPECT_EQ(ImportFormats().size(), 2u) << "the other module's, and the host's own";
}

} // namespace
