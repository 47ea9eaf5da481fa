// Plays scenes that nobody wrote, with all modules. Undo must lead back to what was and redo to what came of
// it, and a saved document must open as it is. A failure shows the scene.
//
//     ORVANE_SEEDS=1-200 build/test/bin/RandomTests    plays others than the few of each test run
//
// A Release build without the sanitizers plays thirty times as many.
#include "Core/API/Drawing.h"
#include "Platform/Host/Desk/Dialogs/Labels.h"
#include "Platform/Host/Desk/Input/ViewInput.h"
#include "Platform/Host/Document/Documents/File/Testing/Checksums.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Text/Chains.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Preferences/Preferences.h"
#include "Platform/Host/Ground/Tools/DeferredCalls.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"
#include "Platform/Host/Ground/Undo/Undo.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Testing/Screen.h"
#include "Program/Random/Testing/Acts.h"
#include "Program/Random/Testing/Seeds.h"
#include "Program/Scenes/Testing/SceneTest.h"
#include "Program/Scenes/Windows.h"

#include <cstring>
#include <fstream>
#include <iostream>
#include <map>
#include <set>

namespace {
const std::string kStory = [] {
    std::string story;
    for (int i = 0; i < 8; ++i)
        story += "All winter the crew have scraped and painted, and on Monday the ferry sails again. ";
    return story;
}();

struct Look {
    PageRef shownPage;
    std::vector<ReportedPage> pages;
    std::vector<uint32_t> pixels;
};

class RandomScene : public testing::TestWithParam<int> {
protected:
    RandomScene() : chance(uint32_t(GetParam())), folder(testing::TempDir() + "random-XXXXXX") {
        EXPECT_TRUE(mkdtemp(folder.data()));
        LeavePreferencesAlone();
        player = std::make_unique<Player>(folder);
        playersReaction = person::SetReaction([this](HWND window) { return Answer(window); });
        application.LoadModulesOf(MODULE_FOLDER);
        Play(
            "new 40,30\nfill #3070c0\noval 4,4 30,26\nsave small.png\ntext 3,8 \"Small\"\nsave small.orvane");
        Play("new 400,300\nfill white\npen black 1");
    }
    ~RandomScene() override {
        Play("new");
        person::SetReaction(playersReaction);
        player.reset();
        std::filesystem::remove_all(folder);
    }

    // Many acts can't be done as things are; that is no fault.
    bool Play(const std::string& text) {
        std::cout << text << std::endl;
        try {
            player->Play(text, "scene");
            return true;
        } catch (const Failure& failure) {
            std::cout << "# " << failure.what() << std::endl;
            ForgetFailures();
            for (const int key : std::exchange(player->heldKeys, {})) person::QueueKey(key, false);
            person::Work();
            return false;
        }
    }

    void PlayByChance(int acts) {
        for (; acts > 0 && !HasFailure(); --acts) {
            answersByChance = true;
            Play(NextAct(chance));
            answersByChance = false;
            Now();
        }
        Settle();
    }

    void UndoAndRedoAll(const Look& start) {
        std::vector<Look> looks{Now()};
        while (Run(Undo)) looks.push_back(Now());
        Expect(start, NowOnPageOf(start), "Undo");
        for (looks.pop_back(); !looks.empty() && !HasFailure(); looks.pop_back()) {
            const std::string what = RedoText();
            ASSERT_TRUE(Run(Redo));
            Expect(looks.back(), NowOnPageOf(looks.back()), what);
        }
        Settle();
    }

    void SaveAndOpen() {
        Play("page 1\nselect none");
        hostGlobals->currentView->settings->origin = {}; // typing may have scrolled to its place
        InvalidateRect(DocumentView(), nullptr, true);
        Look before = Now();
        if (!Play("save run.orvane")) return;
        ASSERT_TRUE(Play("open run.orvane\nselect none"));
        Look now = Now();
        for (Look* look : {&before, &now}) ForgetSolids(*look);
        Expect(before, now, "Opening");
    }

    // What a palette shows follows from what is selected, not from who told it of a change. What was typed
    // into one and not applied goes as the selection changes. A style is chosen there when it was made, also
    // where the selection, such as a dimension, can't take all of it.
    void ExpectPalettesOfNow(const std::string& act) {
        hasTyped |= act.starts_with("in ") || act.ends_with("press Create");
        if (!RunningTrackers().empty()) return;
        SetFocus(DocumentView()); // an item that has it looks otherwise
        const std::vector<ObjectRef> selected = SelectedObjects();
        const auto shown = ShownInPalettes();
        SelectObjects({});
        ShownInPalettes();
        SelectObjects(selected);
        for (const auto& [title, pixels] : ShownInPalettes()) {
            const auto before = shown.find(title);
            EXPECT_TRUE(before == shown.end() || before->second == pixels || hasTyped)
                << act << "\nleft the palette \"" << title << "\" as it was.";
        }
        hasTyped = false;
    }

    // Lines follow from what lies beside them now, and not from what was noticed of its changes.
    void ExpectWrapsOfNow(const std::string& act) {
        const Look before = Now();
        WrapTextsAnew();
        Expect(before, Now(), "Wrapping all texts anew after\n" + act + "\n");
    }

    Look Now() {
        person::Work();
        Idle();
        host->RefreshDocumentWindow();
        host->RefreshDocumentViews(1);
        const std::vector<uint32_t> paintedInPieces = WindowPixels(DocumentView());
        InvalidateRect(DocumentView(), nullptr, true);
        host->RefreshDocumentWindow();
        const PageSuite& pages = *hostGlobals->hostServices->pages;
        Look look{pages.GetCurrentPage(), MakeReport().pages, WindowPixels(DocumentView())};
        Expect({look.shownPage, look.pages, paintedInPieces}, look, "Painting in pieces");
        for (const ObjectRef object : SelectedObjects())
            EXPECT_TRUE(host->IsObjectShown(object)) << "What another page shows is selected.";
        return look;
    }

    // Turning pages is no step of its own.
    Look NowOnPageOf(const Look& other) {
        hostGlobals->hostServices->pages->SetCurrentPage(other.shownPage);
        return Now();
    }

    Chance chance;

    // Writes a saved document with damage in some places, but with a sound checksum.
    void DamageDocument(const std::string& from, const std::string& to) {
        std::ifstream file(folder + "/" + from, std::ios::binary);
        std::vector<uint8_t> bytes{std::istreambuf_iterator(file), {}};
        for (int i = 1 + chance.Below(4); i > 0; --i) {
            constexpr int32_t kValues[] = {0, 1, -1, INT32_MIN, INT32_MAX, 0x10000, 0xff};
            const int32_t value = chance.Is(50) ? chance.Of(kValues) : chance.Below(INT32_MAX);
            const size_t size = chance.Is(50) ? sizeof value : 1;
            std::memcpy(&bytes[size_t(chance.Below(int(bytes.size() - size)))], &value, size);
        }
        RenewChecksum(bytes);
        std::ofstream(folder + "/" + to, std::ios::binary)
            .write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
    }

private:
    static std::map<std::string, std::vector<uint32_t>> ShownInPalettes() {
        person::Work();
        Idle();
        std::map<std::string, std::vector<uint32_t>> shown;
        for (const HWND palette : OpenPalettes())
            if (IsWindowVisible(palette)) shown[TextOf(palette)] = WindowPixels(palette);
        return shown;
    }

    // What is transparent may be rounded otherwise when a part of it is painted alone.
    static bool LookAlike(uint32_t pixel, uint32_t other) {
        for (int shift = 0; shift < 24; shift += 8)
            if (std::abs(int(pixel >> shift & 255) - int(other >> shift & 255)) > 1) return false;
        return true;
    }

    // Undo may take up the editing of an object again, which shows its handles.
    static void Expect(const Look& expected, const Look& now, const std::string& what) {
        EXPECT_EQ(now.pages, expected.pages) << what;
        if (!RunningTrackers().empty()) return;
        ASSERT_EQ(now.pixels.size(), expected.pixels.size()) << what;
        RECT view, different{};
        GetClientRect(DocumentView(), &view);
        for (size_t i = 0; i < now.pixels.size(); ++i) {
            const LONG x = LONG(i) % view.right, y = LONG(i) / view.right;
            const RECT pixel{x, y, x + 1, y + 1};
            if (!LookAlike(now.pixels[i], expected.pixels[i])) UnionRect(&different, &different, &pixel);
        }
        EXPECT_TRUE(IsRectEmpty(&different))
            << what << " changed pixels from " << different.left << ',' << different.top << " to "
            << different.right << ',' << different.bottom;
    }

    // The frame of a solid fits it closely after opening.
    static void ForgetSolids(Look& look) {
        for (ReportedPage& page : look.pages)
            for (ReportedObject& object : page.objects) ForgetSolids(object);
    }
    static void ForgetSolids(ReportedObject& object) {
        if (object.owner == "Extr" || object.kind == "group") object.bounds = {};
        for (ReportedObject& member : object.members) ForgetSolids(member);
    }

    static bool Run(bool (*undoOrRedo)()) {
        const bool isDone = undoOrRedo();
        RunDeferredCalls();
        SelectObjects({});
        return isDone;
    }

    void Settle() {
        Play("key escape escape escape\ntool Arrow\nselect none\nanswer 100\nmenu \"View > Zoom...\"");
    }

    // Pop-ups without a title are left as they open.
    bool Answer(HWND window) {
        const bool takesAnswers = person::ShownMenu(window) || !TextOf(window).empty();
        if (answersByChance && takesAnswers && answered.insert(window.Number()).second) {
            const std::string acts = NextAnswer(chance, window);
            std::cout << "# answer " << acts << std::endl;
            player->ExpectFirst(SplitWords(acts));
        }
        return playersReaction(window);
    }

    Application application;
    std::string folder;
    std::unique_ptr<Player> player;
    person::Reaction playersReaction;
    std::set<uint32_t> answered;
    bool answersByChance = false;
    bool hasTyped = false; // into a palette, since the selection changed
};
} // namespace

TEST_P(RandomScene, IsUndoneRedoneAndSaved) {
    constexpr int kRounds = 2, kActs = 20;
    for (int i = 0; i < kRounds && !HasFailure(); ++i) {
        const Look start = Now();
        Play("page new\npage 1");
        PlayByChance(kActs);
        UndoAndRedoAll(start);
        SaveAndOpen();
    }
}

TEST_P(RandomScene, ItsDamagedDocumentIsRefusedOrWorks) {
    constexpr int kActs = 20, kDamages = 10;
    constexpr const char* kFormats[] = {"orvane", "pdf", "dxf", "eps", "zvs", "png", "htm", "ai"};
    PlayByChance(kActs);
    if (!Play("save run.orvane")) return;
    for (int i = 0; i < kDamages; ++i) {
        DamageDocument("run.orvane", "damaged.orvane");
        if (!Play("open damaged.orvane")) continue;
        host->RefreshDocumentWindow();
        Play("select all\nmenu \"Edit > Duplicate\"\nundo");
        Play(std::string("save damaged.") + chance.Of(kFormats) + " replace=yes");
    }
}

TEST_P(RandomScene, ItsPalettesShowWhatIsSelected) {
    constexpr int kActs = 30;
    for (const char* palette :
         {"Object Specs", "Transform", "Type", "Gradient Fills", "Envelope", "Channels", "Brushes", "Find"})
        Play(std::string("menu \"Palettes > ") + palette + '"');
    Play("menu \"Effects > Extrude\"");
    for (int i = 0; i < kActs && !HasFailure(); ++i) {
        const std::string act = NextAct(chance);
        Play(act);
        ExpectPalettesOfNow(act);
    }
}

TEST_P(RandomScene, ItsTextsRunRoundWhatIsThere) {
    constexpr int kActs = 30;
    Play("tool TEXT\ndrag 20,20 380,40\ntype \"" + kStory +
         "\"\nkey escape\ntool Arrow\nselect none\n"
         "rectangle 60,60 140,110\nmenu \"Wrap > Repel\"\nselect none\n"
         "line 200,60 300,120\npen black 6 End\nmenu \"Wrap > Repel\"\nselect none\n"
         "place small.png 160,160 240,220\nanswer Top=9\nmenu \"Repel Options\"\nselect none\n"
         "text 165,141 \"Quay\"\nselect none\n"
         "text 280,170 \"Words\"\noval 300,190 340,230\nselect 285,177 320,210\nmenu Group\nmenu \"Wrap > "
         "Repel\"\nselect none");
    for (int i = 0; i < kActs && !HasFailure(); ++i) {
        const std::string act = NextAct(chance);
        Play(act);
        ExpectWrapsOfNow(act);
    }
}

INSTANTIATE_TEST_SUITE_P(Seeds, RandomScene, SeedsTo(10));
