// Names with letters of any alphabet: of layers, pages and the document's properties.
#include "Core/API/Documents.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include "Platform/Windows/User.h"
#include "Program/Scenes/Testing/SceneTest.h"

#include <cstdlib>
#include <fstream>
#include <gmock/gmock.h>

using testing::ElementsAre, testing::HasSubstr;

namespace {
struct NamesTest : SceneTest {
    NamesTest() : SceneTest({"rasterio", "typesheet"}) {}

    static std::vector<std::string> Names() {
        std::vector<std::string> names;
        const Report report = MakeReport();
        for (const ReportedPage& page : report.pages) {
            names.push_back(page.name);
            for (const ReportedLayer& layer : page.layers) names.push_back(layer.name);
        }
        return names;
    }
    static std::string Property(int32_t number) {
        const void* found = nullptr;
        host->GetBasicSuite()->AcquireSuite("KTR ZV Document Properties Suite", 1, &found);
        const auto& suite = *static_cast<const DocumentPropertiesSuite*>(found);
        PropertySetRef set;
        char text[1024] = "";
        suite.OpenDocumentPropertySet(1, &set);
        suite.ReadDocumentPropertyString(set, number, text, sizeof text);
        return NameToUTF8(text);
    }
};

struct JapaneseNamesTest : JapaneseSystem, SceneTest {
    JapaneseNamesTest() : SceneTest({"typesheet"}) {}
};

// In the system's code page they would be other letters for modules and windows.
TEST_F(JapaneseNamesTest, AreAlwaysInUtf8) {
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    for (const std::string name : {"表示", "±5 ¶", "予定ソ"}) {
        char given[128];
        Play("layer name \"" + name + '"');
        pages.GetLayerName(pages.GetCurrentLayer(), given);
        EXPECT_EQ(given, name);
        pages.SetLayerName(pages.GetCurrentLayer(), given);
        EXPECT_EQ(MakeReport().pages[0].layers[0].name, name);
    }
    Play(R"(text 10,10 One
            menu "Palettes > Type"
            in Type tab Styles
            answer Name=本文; press Save
            in Type press Create
            in Type Style="C¶ - 本文"; press Apply)");
}

TEST_F(NamesTest, StayThemselvesThroughUndoAndFiles) {
    Play(R"(new 100,100
            layer name Стены
            rectangle 10,10 50,50
            layer new Küche
            page name Łódź
            page name Ã¼
            undo
            redo
            page new
            page name "📐 План"
            answer "Author=Łukasz Żak, Кухня – Küche"
            menu Properties
            undo)");
    EXPECT_EQ(Property(kPropertyAuthor), "");
    Play("redo\n save a.orvane\n new 10,10\n open " + Written("a.orvane"));
    EXPECT_THAT(Names(), ElementsAre("Ã¼", "Стены", "Küche", "📐 План", ""));
    EXPECT_EQ(Property(kPropertyAuthor), "Łukasz Żak, Кухня – Küche");
    Play("page 1\n layer стены\n answer press OK\n menu Properties\n save a.png layers=Стены");
    EXPECT_EQ(Property(kPropertyAuthor), "Łukasz Żak, Кухня – Küche") << "as the dialog had it";
    EXPECT_THAT(FailureOf("save b.png layers=Фасад"), HasSubstr("there are: Стены, Küche."));
}

TEST_F(NamesTest, ReachModulesInTheCodePageOrInUtf8) {
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    const LayerRef layer = pages.GetCurrentLayer();
    const std::string cyrillic = "Ж";
    std::string longest;
    for (int i = 0; i < 70; ++i) longest += cyrillic;
    const struct {
        std::string given, taken;
    } cases[] = {{"T\xFCr", "T\xFCr"}, {"Tür", "T\xFCr"}, {"Ж", "Ж"}, {longest, longest.substr(0, 126)}};
    for (const auto& [given, taken] : cases) {
        char name[128];
        pages.SetLayerName(layer, given.c_str());
        pages.GetLayerName(layer, name);
        EXPECT_EQ(name, taken);
    }
}

TEST_F(NamesTest, AreEditedLetterByLetter) {
    Play(R"(new 100,100
            answer Title=Кухня; key end left backspace; type "Łü"; key shift+home control+c; click Author 5,5; key control+v; press OK
            menu Properties)");
    EXPECT_EQ(Property(kPropertyTitle), "КухŁüя");
    EXPECT_EQ(Property(kPropertyAuthor), "КухŁü");
}

TEST_F(NamesTest, OfStylesStandInListsAsTheyAre) {
    Play(R"(new 200,100
            menu "Palettes > Type"
            text 10,10 One
            in Type tab Styles
            answer Name=Заголовок; press Save
            in Type press Create
            answer Name=Größe; press Save
            in Type press Create
            in Type Style="C¶ - Заголовок"; press Apply
            in Type Style="C¶ - Größe"; press Apply)");
}
} // namespace
