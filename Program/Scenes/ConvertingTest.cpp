// What takes an object's place looks as it did, and keeps what belonged to it.
#include "Core/API/Connectors.h"
#include "Core/API/LinkSuite.h"
#include "Core/API/TextFlow.h"
#include "Program/Scenes/Testing/SceneTest.h"

#include <cmath>

namespace {
const std::string kGradient =
    "menu \"Gradient Fills\"\n answer yellow\n in Gradient Style=Directional 38=90; "
    "click 24 2,38; press 28; press Apply";

const std::string kLettering =
    "tool \"Path Text\"\n click 80,200\n type \"On a line\"\n key escape\n tool Arrow";

const std::string kLinkedFrames =
    "fill none\n tool \"Text Object\"\n drag 20,20 120,50\n tool \"Text Object\"\n drag 200,20 300,200\n "
    "tool \"Text Link\"\n click 30,30\n click 210,30\n tool TEXT\n click 30,30\n "
    "type \"Words that go on in another frame when the first is full of them\"\n key escape\n tool Arrow";

struct Converting : SceneTest {
    Converting()
        : SceneTest({"Gradient", "draftshapes", "pathtext", "connectors", "hotlinks", "textkit", "typesheet",
                     "Knife"}) {}

    static std::string UrlOf(ObjectRef object) {
        UrlToolParams request{object, {}, {}, 0, 0, {}, 0};
        host->CallTool(host->FindToolIndex(kToolCodeLinks), nullptr, kMsgCallUrlTool, &request);
        const std::string url = request.urls ? Block<char>(request.urls) : "";
        for (const AnyBlock block : {request.urls, request.areas, request.more}) host->DisposeBlock(block);
        return url;
    }
    static bool Repels(ObjectRef object) {
        return host->FindObjectLink(object, kRepelOwner, kStandOffKey) != kNoLink;
    }
    static ConnectorRecord& Line() {
        for (const ObjectRef object : Objects())
            if (OwnerCode(host->GetObjectInfo(object, kInfoOwner)) == kToolCodeConnectors)
                return *static_cast<ConnectorRecord*>(host->GetObjectData(object));
        throw std::runtime_error("There is no smart line.");
    }

    std::vector<uint32_t> Shown() {
        Play("select none");
        return ViewPixels();
    }
    // Pixels in which a colour differs by more than that.
    static size_t Differences(const std::vector<uint32_t>& a, const std::vector<uint32_t>& b, int tolerance) {
        size_t count = a.size() != b.size();
        for (size_t i = 0; i < std::min(a.size(), b.size()); ++i)
            for (const int shift : {0, 8, 16})
                if (std::abs(int(a[i] >> shift & 255) - int(b[i] >> shift & 255)) > tolerance) {
                    ++count;
                    break;
                }
        return count;
    }
};

TEST_F(Converting, ToPathsChangesNothingThatOneSees) {
    constexpr int kShapes = 24, kLetters = 140; // the font smooths the edges of its letters otherwise
    const std::string large =
        "text 100,100 Words\n menu \"Text > Type\"\n in Type tab Character; Size=60; press Apply\n ";
    const struct {
        const char* name;
        std::string scene;
        int tolerance;
    } cases[] = {
        {"a pale shape", "rectangle 100,60 300,240\n pale", kShapes},
        {"a turned gradient", kGradient + "\n rectangle 100,100 300,200\n answer 30\n menu Turn", kShapes},
        {"letters with a gradient", large + kGradient, kShapes},
        {"underlined letters", large + "in Type press Underline; press Apply", kLetters},
        {"pale letters", large + "pale", kLetters},
        {"letters of a banner", "new 2000,900\n " + large + "in Type Size=900; press Apply", kLetters},
        {"letters of a PostScript font",
         "new 2000,900\n " + large + "in Type Font=\"Nimbus Sans\"; Size=900; press Apply", kLetters},
        {"pale letters that reach out of their frame",
         "new 1000,600\n text 200,100 fjf\n menu \"Text > Type\"\n "
         "in Type tab Character; Font=Z003; Size=400; press Apply\n pale",
         kLetters},
        {"a filled arc", "fill red\n tool \"Arc 3 Points\"\n click 100,200\n click 300,200\n click 200,120",
         kShapes},
        {"the folds of a ribbon", "fill yellow\n tool draftshapes:28201\n drag 80,80 320,220\n tool Arrow",
         kShapes},
        {"a cloud", "fill yellow\n tool draftshapes:28106\n drag 80,80 320,220\n tool Arrow", kShapes},
        {"the rim of a disk", "fill yellow\n tool draftshapes:28131\n drag 80,80 320,220\n tool Arrow",
         kShapes},
        {"a kinked smart line", "fill red\n tool connectors:5\n drag 80,80 320,220\n tool Arrow", kShapes},
        {"a text in two frames", kLinkedFrames, kLetters},
        {"lettering on a path", "fill none\n curve 80,200 200,120 320,200\n " + kLettering, kLetters},
    };
    AddAct("pale", [] { host->SetSelectionOpacity(90); });
    for (const auto& [name, scene, tolerance] : cases) {
        SCOPED_TRACE(name);
        Play("new 400,300\n fill #3070c0\n pen black 1\n " + scene + "\n select all");
        const auto before = Shown();
        const auto document = MakeReport().pages;
        Play("select all\n menu \"Convert to Paths\"");
        const auto converted = MakeReport().pages;
        EXPECT_NE(converted, document);
        EXPECT_LT(Differences(Shown(), before, tolerance), 250u);
        Play("undo");
        EXPECT_EQ(MakeReport().pages, document);
        EXPECT_EQ(Differences(Shown(), before, 0), 0u);
        Play("redo");
        EXPECT_EQ(MakeReport().pages, converted);
    }
}

TEST_F(Converting, EachPartOfAnEasyShapeKeepsItsFillAndItsOutline) {
    constexpr std::pair<int, int32_t> kPartsOf[] = {{28106, 4}, {28154, 3}, {28131, 2}};
    for (const auto& [tool, parts] : kPartsOf) {
        Play("new 400,300\n fill red\n pen black 1\n tool draftshapes:" + std::to_string(tool) +
             "\n drag 80,80 320,220\n tool Arrow\n select all\n menu \"Convert to Paths\"");
        const ObjectRef group = Objects().at(0);
        ASSERT_EQ(host->CountMembers(group), parts) << tool;
        for (int32_t i = 0; i < parts; ++i) {
            EXPECT_TRUE(host->GetObjectFill(host->GetMember(group, i))) << tool << " part " << i;
            EXPECT_TRUE(host->GetObjectLineStyle(host->GetMember(group, i))) << tool << " part " << i;
        }
    }
}

TEST_F(Converting, ACutFilledArcKeepsItsSector) {
    Play("new 400,300\n fill #3070c0\n pen none\n tool \"Arc 3 Points\"\n click 100,200\n click 300,200\n"
         " click 200,80");
    const auto before = Shown();
    Play("tool Knife\n drag 60,120 340,130\n tool Arrow");
    EXPECT_EQ(Objects().size(), 2u);
    EXPECT_EQ(Differences(Shown(), before, 140), 0u);
}

TEST_F(Converting, PassesOnWhatBelongsToAnObject) {
    Play("rectangle 100,100 200,200\n link there\n menu \"Wrap > Repel\"\n select none\n rectangle 300,100 "
         "340,140\n "
         "select none\n tool connectors:1\n drag 200,150 300,120\n tool Arrow\n select 120,120");
    const ObjectRef box = Selected().at(0);
    ASSERT_EQ(Line().startObject, box);
    host->SetObjectName(box, "Box");
    Play("menu \"Convert to Paths\"");
    const ObjectRef path = Selected().at(0);
    char name[8] = "";
    host->GetObjectName(path, name, sizeof name);
    EXPECT_STREQ(name, "Box");
    EXPECT_EQ(UrlOf(path), "there");
    EXPECT_TRUE(Repels(path));
    EXPECT_EQ(Line().startObject, path);
    Play("drag 120,120 120,140");
    EXPECT_EQ(Line().startPoint.v, 170 * kFixedOne);
    Play("undo\n undo");
    EXPECT_EQ(UrlOf(box), "there");
    EXPECT_TRUE(Repels(box));
    EXPECT_EQ(Line().startObject, box);
    Play("drag 120,120 120,140");
    EXPECT_EQ(Line().startPoint.v, 170 * kFixedOne);
}

TEST_F(Converting, PassesItOnAgainAfterTheObjectGotItAnew) {
    Play("rectangle 100,100 200,200\n link there\n menu \"Wrap > Repel\"");
    const ObjectRef box = Selected().at(0);
    Play("menu \"Convert to Paths\"");
    const ObjectRef path = Selected().at(0);
    Play("undo\n undo\n undo\n redo\n redo\n redo");
    EXPECT_EQ(UrlOf(path), "there");
    EXPECT_TRUE(Repels(path));
    Play("select 120,120\n menu \"Remove Wrap\"\n undo\n undo");
    EXPECT_EQ(UrlOf(box), "there");
    EXPECT_TRUE(Repels(box));
}

TEST_F(Converting, EachPieceOfACutObjectKeepsWhatBelongedToIt) {
    Play("rectangle 100,100 200,200\n link there\n menu \"Wrap > Repel\"\n select none\n rectangle 300,100 "
         "340,140\n "
         "select none\n tool connectors:1\n drag 200,150 300,120\n tool Arrow");
    const auto before = MakeReport().pages;
    const ObjectRef box = Line().startObject;
    Play("tool Knife\n drag 150,50 150,250\n tool Arrow");
    int pieces = 0;
    for (const ObjectRef object : Objects())
        if (host->GetObjectKind(object) == kObjKindBezier) {
            ++pieces;
            EXPECT_EQ(UrlOf(object), "there");
            EXPECT_TRUE(Repels(object));
        }
    EXPECT_EQ(pieces, 2);
    EXPECT_EQ(BoundsOf(Line().startObject), (SceneBounds{150, 100, 200, 200}));
    Play("undo");
    EXPECT_EQ(MakeReport().pages, before);
    EXPECT_EQ(Line().startObject, box);
}

TEST_F(Converting, ATextGoesOnInTheLargestPieceOfItsShape) {
    Play("new 400,300\n fill none\n pen none\n rectangle 100,50 200,250\n text 110,100 \"Words in a box\"\n "
         "select all\n menu \"Inside Shape\"");
    const auto before = Shown();
    Play("tool Knife\n answer OK\n drag 50,120 250,120\n tool Arrow");
    const auto after = Shown();
    constexpr uint32_t kWhite = 0xffffff;
    for (int y = 50; y < 250; ++y)
        for (int x = 100; x < 200; ++x) ASSERT_TRUE(y >= 120 || PixelAt(x, y) == kWhite) << x << "," << y;
    EXPECT_NE(after, std::vector<uint32_t>(after.size(), kWhite));
    Play("undo");
    EXPECT_EQ(Shown(), before);
    Play("redo");
    EXPECT_EQ(Shown(), after);
}

TEST_F(Converting, OneOfTwoLinkedFramesTakesItsWordsAlong) {
    Play("new 400,300\n " + kLinkedFrames);
    const auto before = Shown();
    const auto document = MakeReport().pages;
    Play("select 30,30\n menu \"Convert to Paths\"");
    EXPECT_LT(Differences(Shown(), before, 140), 250u);
    const auto converted = MakeReport().pages;
    Play("undo");
    EXPECT_EQ(MakeReport().pages, document);
    Play("redo");
    EXPECT_EQ(MakeReport().pages, converted);
}

TEST_F(Converting, LetteringBecomesATextAgain) {
    Play("line 80,200 300,200\n " + kLettering + "\n select all\n menu \"Convert to Text\"");
    EXPECT_EQ(MakeReport().pages[0].objects.back().text, "On a line");
}
} // namespace
