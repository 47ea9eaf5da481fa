// The run over the pages that CExportFilter offers. The module's own filter has another one.
#include "Platform/Host/Application.h"
#include "TOOLPROJ/Export/Frame/ZVGATE.h"
#include "TOOLPROJ/kits/owners/Files.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {
// Lists the objects that are drawn.
struct Lister : CExportFilter {
    struct File : ExportFile {
        explicit File(Lister& lister) : lister(lister) {}
        bool Open() override { return true; }
        bool Finish() override { return lister.isFinished = true; }
        bool TakesEveryPage() const override { return lister.takesEveryPage; }
        Lister& lister;
    };

    AIExportOptions& GetExportOptions() override { return options; }
    void InstallHooks(BypassTable& table) override { InstallReplacements(table, true); }
    std::unique_ptr<ExportFile> CreateExportFile(const ExportFileParams&) override {
        return std::make_unique<File>(*this);
    }
    bool ExportPage(const ExportFileParams&, ExportFile&, OrvaneGate& gate, int32_t number) override {
        return number != refusedPage && gate.ExportCurrentPage();
    }
    void ObjectInfo(const ExportObjectInfo& info, bool isEnd) override {
        if (!isEnd) objects.push_back(info.object);
    }

    AIExportOptions options;
    bool takesEveryPage = true, isFinished = false;
    int32_t refusedPage = 0;
    std::vector<ObjectRef> objects;
};

struct ExportRun : testing::Test {
    ExportRun() {
        host->NewDocumentOfKind(kDocumentIllustration);
        for (int32_t page = 1; page <= 3; ++page) {
            if (page > 1) Pages().SetCurrentPage(Pages().InsertPage(page - 1));
            const ObjectRef object = drawn.emplace_back(host->NewObject());
            const FixedRect frame{0, 0, 50 * kFixedOne, 50 * kFixedOne};
            host->SetObjectKind(kObjKindOval, object);
            host->SetObjectFrame(object, &frame);
            host->InsertObject(object);
        }
        Pages().SetCurrentPage(Pages().GetNthPage(2));
        MakeFileSpec((testing::TempDir() + "file").c_str(), file);
    }

    int32_t Run(Lister& lister, int32_t scope) {
        ExportFileParams request{};
        request.file = file.get();
        request.scope = scope;
        ToolCall call{};
        call.message = kMsgExportFile;
        call.params = &request;
        return lister.HandleMessage(call);
    }

    Application application;
    FileSpecOwner file;
    std::vector<ObjectRef> drawn; // one on each page
};

TEST_F(ExportRun, TakesThePagesThatAreAskedForAndComesBack) {
    const struct {
        int32_t scope;
        bool takesEveryPage;
        std::vector<ObjectRef> objects;
    } cases[] = {
        {kExportPage, true, drawn},
        {kExportCurrentPage, true, {drawn[1]}},
        {kExportPage, false, {drawn[0]}},
    };
    for (const auto& [scope, takesEveryPage, objects] : cases) {
        Lister lister;
        lister.takesEveryPage = takesEveryPage;
        EXPECT_EQ(Run(lister, scope), kFileDone);
        EXPECT_TRUE(lister.isFinished);
        EXPECT_EQ(lister.objects, objects) << scope << takesEveryPage;
        EXPECT_EQ(Pages().GetCurrentPage(), Pages().GetNthPage(2));
    }
}

TEST_F(ExportRun, EndsWithThePageThatFails) {
    Lister lister;
    lister.refusedPage = 2;
    EXPECT_EQ(Run(lister, kExportPage), kFileNotFinished);
    EXPECT_FALSE(lister.isFinished);
    EXPECT_THAT(lister.objects, ElementsAre(drawn[0]));
    EXPECT_EQ(Pages().GetCurrentPage(), Pages().GetNthPage(2));
    EXPECT_EQ(hostGlobals->currentView->drawProcs->DrawViewCurves,
              hostGlobals->standardDrawProcs->DrawViewCurves);
}
} // namespace
