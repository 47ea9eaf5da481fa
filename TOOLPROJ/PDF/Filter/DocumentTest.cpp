// The file as a whole: its pages, the ways to ask for it, and runs that fail.
#include "Core/API/Drawing.h"
#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "TOOLPROJ/PDF/Filter/PdfFilter.h"
#include "TOOLPROJ/PDF/Testing/WrittenPdf.h"

#include <filesystem>

using testing::ContainsRegex;
using testing::HasSubstr;
using testing::StartsWith;

namespace {
struct PdfDocument : WrittenPdf {
    void AddPages() {
        Play("text 50,50 one\n page new\n text 50,50 two\n page new\n text 50,50 three\n page 2");
    }
    std::string Words() const {
        std::string text = Run("pdftotext FILE -");
        std::erase(text, '\n');
        return text;
    }
    int32_t ExportForTool(int32_t scope, int16_t resolution) const {
        const OwnedFileSpec file = FileSpecOfPath(Path().c_str());
        ExportForToolParams request{file.get(), scope, {}, &resolution};
        return host->CallTool(host->FindToolIndex(FourCC(" PDF")), nullptr, kMsgExportForTool, &request);
    }
    void ExpectOnlyTheEarlierFile() const {
        EXPECT_EQ(ReadBytes(Path()), "earlier");
        EXPECT_EQ(std::distance(
                      std::filesystem::directory_iterator(std::filesystem::path(Path()).parent_path()), {}),
                  1);
        EXPECT_EQ(hostGlobals->currentView->drawProcs->DrawViewCurves,
                  hostGlobals->standardDrawProcs->DrawViewCurves);
        EXPECT_EQ(hostGlobals->currentView->drawProcs->ViewOutputKind(), 0);
        EXPECT_EQ(host->ViewZoom(), kFixedOne);
    }
};

TEST_F(PdfDocument, HasItsObjectsInOrder) {
    CurrentDocument()->properties = {{{1, kPropertyTitle}, "A (short) title"},
                                     {{1, kPropertyAuthor}, "\x93 5 \x80\x94 (\xE9)"}};
    const std::string file = Save();
    EXPECT_THAT(file,
                StartsWith("%PDF-1.2\r\n%\xA9\x9E\xED\x9D\xAE\r\n1 0 obj\r\n<<\r\n/Creator (ORVANE 7 "));
    EXPECT_THAT(file, HasSubstr("/Title (A \\050short\\051 title)\r\n/CreationDate (D:2"));
    EXPECT_THAT(Run("pdfinfo FILE"), ContainsRegex("Author: +“ 5 €” \\(é\\)\n"));
    EXPECT_THAT(
        file, HasSubstr("4 0 obj\r\n<<\r\n/Type /Page\r\n/Resources <</ProcSet [/PDF]>>\r\n/Parent 3 0 R\r\n"
                        "/Contents 5 0 R\r\n/MediaBox [0 0 612 792]\r\n>>\r\nendobj\r\n5 0 obj"));
    EXPECT_THAT(file, HasSubstr("stream\r\nq\r\n1 0 0 -1 0 792 cm\r\n0 w\r\nQ\r\nendstream\r\nendobj\r\n6 0 "
                                "obj\r\n30\r\nendobj\r\n3 0 obj"));
    EXPECT_THAT(file, HasSubstr("trailer\r\n<</Size 7 /Root 2 0 R /Info 1 0 R>>\r\nstartxref\r\n"));
}

TEST_F(PdfDocument, TakesThePagesAndLayersThatArePrinted) {
    AddPages();
    const PageRef current = Pages().GetCurrentPage(), first = Pages().GetNthPage(1);
    Save();
    EXPECT_EQ(Words(), "one\ftwo\fthree\f");
    EXPECT_EQ(Pages().GetCurrentPage(), current);
    EXPECT_EQ(ExportForTool(kExportCurrentPage, 72), 0);
    EXPECT_EQ(Words(), "two\f");

    for (const PageRef page : {first, current})
        Pages().SetLayerPrintableOnPage(page, Pages().GetNthPageLayer(page, 1), false);
    Pages().NewPageLayer(current, 2);
    Save();
    EXPECT_EQ(Words(), "\fthree\f");
}

TEST_F(PdfDocument, FindsItsResolutionOrAsks) {
    const auto expectScale = [&](const std::string& scale, size_t questions) {
        EXPECT_THAT(ReadBytes(Path()), HasSubstr("\n" + scale + " 0 0 -" + scale + " 0 792 cm")) << questions;
        EXPECT_EQ(ShownAlerts().size(), questions);
    };
    Save(true);
    expectScale("0.24", 0);
    ExportForTool(kExportPage, 144);
    expectScale("0.5", 0);
    AnswerNextAlert({2, "", false});
    ExportForTool(kExportPage, 700);
    expectScale("0.24", 1);
    EXPECT_EQ(ShownAlerts().back().message, "Choose the graphics resolution:");
    SaveFile(Path());
    expectScale("1", 2);
    for (const auto& [setting, scale] :
         {std::pair{"resolution=300", "0.24"}, {"", "1"}, {"reso=300", "0.24"}}) {
        Play(std::string("save out.pdf ") + setting);
        expectScale(scale, 2);
    }
    Play("save out.pdf reso=150");
    expectScale("1", 3);
}

TEST_F(PdfDocument, ThatIsCancelledLeavesTheEarlierFile) {
    AddPages();
    std::ofstream(Path()) << "earlier";
    AnswerNextAlert({3, "", false});
    EXPECT_EQ(SaveFile(Path()).result, kFileCanceled);
    AskToStopAfter(2);
    EXPECT_FALSE(SaveFile(Path(), kExportPage, "OutputRez,Printer").Succeeded());
    EXPECT_EQ(ShownAlerts().size(), 1u) << "the question";
    ExpectOnlyTheEarlierFile();
}

TEST_F(PdfDocument, OnAFullDiskSaysSoAndLeavesTheEarlierFile) {
    Play("rectangle 10,10 50,50");
    std::ofstream(Path()) << "earlier";
    hostGlobals->hostServices->files->WriteHostFile = [](HostFile*, int32_t*, const void*) {
        return kDiskFull;
    };
    EXPECT_EQ(SaveFile(Path()).result, kFileFailed);
    EXPECT_EQ(ShownAlerts().back().message, "Cannot write to the file\n\n" + Path());
    ExpectOnlyTheEarlierFile();
}

TEST_F(PdfDocument, WithoutARendererLeavesTheViewAsItWas) {
    std::ofstream(Path()) << "earlier";
    hostGlobals->hostServices->viewDraw->CreateRenderer = [](RendererRef*, int32_t, int32_t) {
        return kOutOfMemory;
    };
    EXPECT_EQ(SaveFile(Path(), kExportPage, "OutputRez,Printer").result, kFileNotFinished);
    ExpectOnlyTheEarlierFile();
}

TEST_F(PdfDocument, MayHaveMoreObjectsAndNamesThanSixteenBitsCount) {
    TextOutput out;
    out.WriteTextItem("%PDF-1.2", true);
    CPdfObjectTable table(out);
    auto& catalog = table.RegisterObject<CPdfDictionary>();
    auto& root = table.RegisterObject<CPdfPageNode>();
    root.InitNewNode(nullptr, table);
    catalog.SetNameId("Type"_name, "Catalog"_name);
    catalog.SetReference("Pages"_name, root);
    NameId name = 0;
    ReleaseDynamicNames();
    for (int i = 0; i < 66'000; ++i)
        table.WriteAndRelease(table.RegisterObject<CPdfName>(name = NewResourceName()));
    root.NewPage(table).SetMediaBox({0, 0, 456 << 16, 123 << 16});
    ASSERT_TRUE(table.WriteEnd(catalog, table.RegisterObject<CPdfDictionary>()));
    std::ofstream(Path()) << out.TakeBytes();
    Run("qpdf --check FILE");
    EXPECT_EQ(Run("qpdf --show-object=66002 FILE"), "/Rx66000\n");
    EXPECT_THAT(Run("pdfinfo FILE"), HasSubstr("123 x 456"));
}

// No setting asks for the structure yet, so the filter runs here, not in its module.
TEST_F(PdfDocument, MarksItsStructureWhenAskedTo) {
    Play("text 50,50 one");
    Pages().SetLayerName(Pages().NewPageLayer({}, 2), "Upper");
    CPdfFilter filter;
    filter.GetPortRecord().writeStructure = true;
    const OwnedFileSpec file = FileSpecOfPath(Path().c_str());
    int16_t resolution = 72;
    ExportForToolParams request{file.get(), kExportPage, {}, &resolution};
    ASSERT_EQ(filter.HandleFilterMessage(kMsgExportForTool, &request), 0);
    Run("qpdf --check FILE");
    EXPECT_THAT(
        ReadBytes(Path()),
        ContainsRegex("/DocumentSetup.*/Mode /Single.*BDC../Layer.*BDC../OrvaneObject MP..BT.*ET..EMC.."
                      "/Layer.*/Title \\(Upper\\)../Visible true.*BDC..EMC..EMC..Q"));
    EXPECT_EQ(Words(), "one\f");
}
} // namespace
