#include "Core/API/PaintObjects.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Suites.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Person.h"
#include "Program/Scenes/Testing/SceneTest.h"
#include "TOOLPROJ/preflight/Panose/Panose.h"

#include <gmock/gmock.h>

namespace {
using testing::ElementsAre;
using Names = std::vector<std::string>;

constexpr OwnerCode kChecker = FourCC("chck");

TEST(Panose, WeighsEachDigitAndRefusesWhatCannotBeCompared) {
    constexpr PanoseNumber kBook{2, 2, 5, 3, 5, 4, 5, 2, 3, 4};
    const struct {
        size_t digit;
        uint8_t value;
        int32_t distance;
    } cases[] = {{1, 2, 0},
                 {1, 6, 6 * 7},
                 {2, 8, 4 * 8},
                 {4, 9, 4 * 5},
                 {4, 0, 0},
                 {3, 1, 10 * 9},
                 {0, 0, kPanoseTooVague},
                 {0, 3, kPanoseOtherFamily},
                 {0, 7, kPanoseUnknownFamily},
                 {9, 8, 2 * kPanoseUnknownClass}};
    for (const auto& [digit, value, distance] : cases) {
        PanoseNumber other = kBook;
        other[digit] = value;
        EXPECT_EQ(PanoseDistance(kBook, other), distance) << digit << ' ' << int(value);
        EXPECT_EQ(PanoseDistance(other, kBook), distance);
    }
}

struct Preflight : SceneTest {
    Preflight() : SceneTest({"preflight", "pathtext"}) {}

    static int16_t MissingFont(const std::string& name) {
        DocumentFont font{};
        CopyName(name, font.name, sizeof font.name);
        return host->AddMissingFont(&font);
    }
    // A text for each font.
    void SaveWith(const Names& fonts) {
        for (const std::string& name : fonts) {
            Play("text 50,50 abc");
            hostGlobals->pendingTextStyle.font = MissingFont(name);
            hostGlobals->pendingTextStyleMask = kCharFont;
            host->ApplyPendingStyleToObject(Objects().back(), 0);
        }
        Play("save fonts.orvane");
    }
    static Names FontsBy(void (*name)(int16_t, uint8_t*)) {
        Names names;
        for (const ObjectRef object : Objects()) {
            TextObjectInfo info;
            PascalString text;
            host->GetTextObjectInfo(object, &info);
            name(info.styles[0].font, text);
            names.push_back(NameOf(text));
        }
        return names;
    }
    // The list of the dialog that a message opens; empty when it opens none.
    Names ToolsShown(uint32_t message, void* params = nullptr) {
        Names names;
        const auto former = person::SetReaction([&](HWND dialog) {
            char name[64];
            for (WPARAM row = 0; SendDlgItemMessageA(dialog, 405, LB_GETTEXT, row, LPARAM(name)) > 0; ++row)
                names.emplace_back(name);
            return person::Click(dialog, kOKItem);
        });
        application.Send(kChecker, message, params);
        person::SetReaction(former);
        return names;
    }

    const std::string open = "\n open " + Written("fonts.orvane");
};

TEST_F(Preflight, ProposesFontsThatLookAlikeAndKeepsTheDocumentsNames) {
    SaveWith({"Times", "Palatino", "Courier", "Nobody's Own"});
    Play("answer OK" + open);
    const auto hasSerifs = testing::HasSubstr("Serif"); // which of them depends on what is installed
    EXPECT_THAT(FontsBy(host->GetFontName), ElementsAre(hasSerifs, hasSerifs, "Courier New", "Arial"));
    EXPECT_THAT(FontsBy(host->GetRequestedFontName),
                ElementsAre("Times", "Palatino", "Courier", "Nobody's Own"));
}

TEST_F(Preflight, AChoiceForSeveralRowsIsMadePermanentAndProposedNextTime) {
    SaveWith({"Times", "Courier", "Geneva"});
    Play("hold shift\n answer click 102 20,40; With=Arial \"Make Permanent\"=yes OK" + open +
         "\n release shift");
    EXPECT_THAT(FontsBy(host->GetRequestedFontName), ElementsAre("Arial", "Arial", "DejaVu Sans"));
    Play("answer With=\"DejaVu Serif\" \"Clear Changes\" OK" + open);
    EXPECT_THAT(FontsBy(host->GetFontName), ElementsAre("Arial", "Arial", "DejaVu Sans"));
}

TEST_F(Preflight, AFaceIsReplacedInAllItsCharacterSetsAndItsLettersStay) {
    SaveWith({"Nobody's Own", "Nobody's Own CE", "Nobody's Own CYR", "Nobody's Own Greek",
              "Nobody's Own (Western)"});
    const auto keepsLetters = ElementsAre("P052", "P052 CE", "P052 CYR", testing::EndsWith(" Greek"), "P052");
    for (const std::string keeps : {"no", "yes"}) {
        Play("answer With=P052 \"Make Permanent\"=" + keeps + " OK" + open);
        EXPECT_THAT(FontsBy(host->GetFontName), keepsLetters);
    }
    EXPECT_THAT(FontsBy(host->GetRequestedFontName), keepsLetters);
    Play(open);
    ASSERT_EQ(ShownAlerts().size(), 1u);
    EXPECT_EQ(ShownAlerts()[0].message, "Fonts that aren't installed are replaced: Nobody's Own by P052.");
}

TEST_F(Preflight, WhoLeavesTheDialogUnansweredIsToldWhatWasReplaced) {
    SaveWith({"Nobody's Own", "Courier"});
    Play("answer OK" + open);
    EXPECT_THAT(ShownAlerts(), testing::IsEmpty());
    Play(open);
    ASSERT_EQ(ShownAlerts().size(), 1u);
    EXPECT_EQ(ShownAlerts()[0].message,
              "Fonts that aren't installed are replaced: Courier by Courier New, Nobody's Own by Arial.");
}

TEST_F(Preflight, OfWhatIsPlacedTheNewFontsAreTold) {
    SaveWith({"Nobody's Own"});
    std::string place = open;
    place.replace(place.find("open"), 4, "place");
    Play("new" + place);
    ASSERT_EQ(ShownAlerts().size(), 1u);
    EXPECT_EQ(ShownAlerts()[0].message, "Fonts that aren't installed are replaced: Nobody's Own by Arial.");
    EXPECT_EQ(Objects().size(), 1u);
    EXPECT_NE(FailureOf("answer Cancel" + place), "");
    EXPECT_EQ(Objects().size(), 1u);
}

TEST_F(Preflight, CancellingEndsTheOpening) {
    SaveWith({"Times"});
    EXPECT_NE(FailureOf("answer Cancel" + open), "");
    EXPECT_FALSE(host->HasActiveDocument());
}

// Of which a picture is made when it is drawn.
TEST_F(Preflight, AFontInAHalfTransparentObjectOfAModuleIsListed) {
    SaveWith({"Nobody's Own"});
    Play("curve 20,200 100,170 200,230 280,200\n select all\n menu \"Bind Text\"\n key escape");
    const void* suite;
    ASSERT_EQ(GetBasicSuite()->AcquireSuite("KTR ZV Object Transparency Suite", 1, &suite), kNoError);
    static_cast<const ObjectTransparencySuite*>(suite)->SetObjectOpacity(Objects().back(), 100);
    Play("save fonts.orvane" + open);
    EXPECT_EQ(ShownAlerts().size(), 1u);
}

TEST_F(Preflight, AFontThatIsUsedNowhereIsNotListed) {
    Play("text 50,50 abc");
    MissingFont("Times");
    host->RunModalDialog = [](const DialogRecord*) { return 0; };
    CheckDocumentParams result{true};
    application.Send(kChecker, kMsgCheckImportedDocument, &result);
    EXPECT_FALSE(result.wasCancelled);
}

TEST_F(Preflight, NamesEachMissingToolOnce) {
    Play("rectangle 10,10 20,20\n oval 30,10 40,20\n oval 50,10 60,20\n oval 70,10 80,20");
    const std::vector<ObjectRef> objects = Objects();
    const auto own = [](ObjectRef object, OwnerCode owner) {
        host->ChangeObjectKind(object, kObjKindTool);
        host->SetObjectInfo(object, int32_t(owner), kInfoOwner);
    };
    own(objects[3], kChecker);
    EXPECT_THAT(ToolsShown(kMsgCheckTools), ElementsAre());
    const int32_t record[2] = {};
    for (const size_t i : {0u, 1u})
        host->SetObjectFill(objects[i], kFillHatch, record, sizeof record, nullptr);
    host->SetObjectPen(objects[1], kFillGradient, record, sizeof record, nullptr);
    own(objects[2], FourCC("what"));
    Play("select all\n menu Group\n save fonts.orvane\n answer OK" + open);
    EXPECT_THAT(ToolsShown(kMsgCheckTools), ElementsAre("Gradient Fill", "Unknown Tool", "Hatch"));

    const OwnerCode codes[] = {FourCC("DIMN"), FourCC("Extr"), FourCC("DIMN")};
    CheckObjectListParams list{codes, 3};
    EXPECT_THAT(ToolsShown(kMsgCheckObjectList, &list), ElementsAre("Measure", "Measure", "Extrude"));
}
} // namespace
