#include "Platform/Windows/Kernel/CodePages.h"
#include "TOOLPROJ/textkit/Testing/TextkitTest.h"

#include <algorithm>
#include <random>

namespace {

void Format(ObjectRef frame, int32_t position, uint32_t mask, const ParagraphFormat& format) {
    host->InsertObject(frame);
    host->SetTextSelection(position, position, nullptr);
    host->ApplyParagraphFormat(hostGlobals->currentView->text, mask, &format);
    host->RelayoutText(nullptr);
    host->LeaveTextEditing();
}

TEST_F(TextkitTest, ParagraphRulesMoveTheSeam) {
    // Five lines fit. The second paragraph begins in the fourth and has four, unless it is short.
    const struct {
        const char* name;
        uint32_t flags;
        int16_t widows, orphans, capital;
        bool isShort;
        size_t kept;
    } cases[] = {
        {"no rule", 0, 0, 0, 0, false, 5},
        {"together", kParagraphKeepTogether, 0, 0, 0, false, 3},
        {"together, and it fits", kParagraphKeepTogether, 0, 0, 0, true, 5},
        {"with the next", kParagraphKeepWithNext, 0, 0, 0, true, 3},
        {"two lines may stay", 0, 0, 2, 0, false, 5},
        {"three must stay", 0, 0, 3, 0, false, 3},
        {"three must go", 0, 3, 0, 0, false, 4},
        {"three go and two stay", 0, 3, 2, 0, false, 3},
        {"a capital of two lines", 0, 0, 0, 2, false, 5},
        {"a capital of three lines", 0, 0, 0, 3, false, 3},
        {"one that is taller than its paragraph", 0, 0, 0, 3, true, 3},
    };
    for (const auto& each : cases) {
        Play("new");
        const ObjectRef frame = Frame(50, 50, 200, 122);
        Paste(frame, each.isShort ? "a\3b\3c\rd\3e\rh" : "a\3b\3c\rd\3e\3f\3g\rh");
        ParagraphFormat format{};
        format.flags = each.flags;
        format.widowLines = each.widows;
        format.orphanLines = each.orphans;
        format.dropCaps = each.capital ? -1 : 0;
        format.dropCapLines = each.capital;
        Format(frame, 6, kParaKeepTogether | kParaKeepWithNext | kParaWidows | kParaOrphans | kParaDropCaps,
               format);
        EXPECT_EQ(LinesOf(frame).size(), each.kept) << each.name;
    }
}

TEST_F(TextkitTest, JapaneseLettersStayWholeWhereFramesEnd) {
    const ObjectRef first = Frame(50, 50, 110, 70), second = Frame(50, 100, 200, 200);
    Link(first, second);
    const std::string written = "港の広場でともしび祭り";
    std::string story = FromUnicode(FromUTF8(written), 932);
    Play("tool TEXT\nclick 52,55\ntype " + written);
    EXPECT_EQ(StoryFrom(first), story);
    const size_t seam = TextOf(first).size();
    ASSERT_LT(seam, story.size());
    Play("key home\nkey left\ntype X\nkey escape");
    EXPECT_EQ(StoryFrom(first), story.insert(seam - 2, "X"));
}

TEST_F(TextkitTest, HeadingsGoWhereTheirParagraphGoes) {
    // Five lines fit. The paragraph behind the headings has three, of which two must stay together.
    const struct {
        const char* name;
        const char* text;
        std::vector<int32_t> headings; // where they begin
        size_t kept;
    } cases[] = {
        {"no heading", "a\rb\rc\rd\rx\3y\3z", {}, 4},
        {"one", "a\rb\rc\rH\rx\3y\3z", {6}, 3},
        {"one above the other", "a\rb\rH\rh\rx\3y\3z", {4, 6}, 2},
        {"one that fits", "a\rb\rH\rx\3y\3z", {4}, 5},
        {"nothing else, so that they stay", "H\rH\rH\rH\rx\3y\3z", {0, 2, 4, 6}, 4},
    };
    for (const auto& each : cases) {
        Play("new");
        const ObjectRef frame = Frame(50, 50, 200, 122);
        Paste(frame, each.text);
        ParagraphFormat format{};
        format.orphanLines = 2;
        Format(frame, int32_t(strlen(each.text)) - 5, kParaOrphans, format);
        format.flags = kParagraphKeepWithNext;
        for (const int32_t heading : each.headings) Format(frame, heading, kParaKeepWithNext, format);
        EXPECT_EQ(LinesOf(frame).size(), each.kept) << each.name;
    }
}

TEST_F(TextkitTest, LinesThatBelongTogetherWaitForAFrameThatTakesThem) {
    // Two, one and four lines fit.
    const std::vector<ObjectRef> chain{Frame(50, 50, 200, 79), Frame(50, 100, 200, 115),
                                       Frame(50, 200, 200, 257)};
    Link(chain[0], chain[1]);
    Link(chain[1], chain[2]);
    Paste(chain[0], "a\rb\rc\3d\3e\rf");
    ParagraphFormat format{};
    format.flags = kParagraphKeepTogether;
    Format(chain[1], 0, kParaKeepTogether, format);
    const auto lines = [&] {
        return std::vector{LinesOf(chain[0]).size(), LinesOf(chain[1]).size(), LinesOf(chain[2]).size()};
    };
    const std::vector<size_t> waiting{2, 0, 4}, parted{2, 1, 3};
    EXPECT_EQ(lines(), waiting);
    // Without a frame that takes them all they are parted, until there is one.
    Play("select " + Inside(chain[2]) + "\ndrag 125,257 125,244");
    EXPECT_EQ(lines(), parted);
    Play("drag 125,244 125,257");
    EXPECT_EQ(lines(), waiting);
}

TEST_F(TextkitTest, ATextThatGetsAnotherWidthIsAsHighAsItsLines) {
    const std::string words = "one two three four five six seven eight";
    for (const std::string& begin :
         {"text 50,50 \"" + words + "\"", "tool TEXT\nclick 50,50\ntype \"" + words + "\"\nkey escape",
          "tool TEXT\ndrag 50,50 350,60\ntype \"" + words + "\"\nkey escape"}) {
        SCOPED_TRACE(begin);
        Play("new 600,400\n" + begin + "\ntool ARRW\nselect 55,55");
        const ObjectRef text = Objects().at(0);
        const auto before = MakeReport().pages;
        const SceneBounds wide = BoundsOf(text);
        const double middle = (wide.top + wide.bottom) / 2;
        Play("drag " + Place(wide.right, middle) + " " + Place(110, middle));
        const SceneBounds narrow = BoundsOf(text);
        EXPECT_NEAR(narrow.right, 110, 1);
        EXPECT_GT(LinesOf(text).size(), 3u);
        EXPECT_GT(narrow.bottom, wide.bottom + 30);
        EXPECT_EQ(TextOf(text), words);
        const auto after = MakeReport().pages;
        Play("undo");
        EXPECT_EQ(MakeReport().pages, before);
        Play("redo");
        EXPECT_EQ(MakeReport().pages, after);
    }
}

TEST_F(TextkitTest, ABrokenWordGoesOnInTheNextFrame) {
    const std::string words = "Extraordinary international communication, incomprehensible to many observers";
    const ObjectRef first = Frame(20, 20, 130, 62), second = Frame(160, 20, 270, 200);
    Paste(first, words);
    ParagraphFormat format{};
    format.flags = kParagraphHyphenate;
    Format(first, 0, kParaHyphenate, format);
    Link(first, second);
    EXPECT_EQ(LinesOf(first).back(), "cation, incompre");
    EXPECT_EQ(LinesOf(second).front(), "hensible to many ");
    EXPECT_EQ(StoryFrom(first), words);
    EXPECT_GT(InkIn(108, 48, 114, 62), 0) << "its hyphen";
}

TEST_F(TextkitTest, BehindAReturnAtTheEndOfAFrameTheCaretIsInTheNext) {
    const ObjectRef a = Frame(50, 50, 200, 94), b = Frame(220, 50, 370, 94);
    Link(a, b);
    const struct {
        const char* acts;
        ObjectRef edited;
        int32_t caret;
    } cases[] = {{"tool TEXT\nclick 60,60\ntype \"one\\ntwo\\n\"", a, 8}, // there is room for a third line
                 {"type \"three\\n\"", b, 0},
                 {"key backspace", a, 13},
                 {"key return", b, 0},
                 {"type four\nkey home\nkey left", a, 13},
                 {"key right", b, 0},
                 {"click 51,92", a, 8},
                 {"key end\nkey down", b, 0}};
    for (const auto& [acts, edited, caret] : cases) {
        Play(acts);
        EXPECT_EQ(hostGlobals->currentView->editedObject, edited) << acts;
        EXPECT_EQ(hostGlobals->currentView->text->selectionStart, caret) << acts;
    }
    EXPECT_EQ(StoryFrom(a), "one\rtwo\rthree\rfour");
}

TEST_F(TextkitTest, AParagraphHasOneFormatInAllItsFrames) {
    const ObjectRef first = Frame(50, 50, 200, 80), second = Frame(220, 50, 370, 400);
    Paste(first, Words(30) + "\rLast");
    Link(first, second);
    const auto indentAt = [](ObjectRef frame, int32_t position) {
        const TextObjectInfo info = InfoOf(frame);
        return host->FindParagraphFormat(&info, position)->firstIndent >> 16;
    };
    ParagraphFormat format{};
    for (const auto& [frame, indent] : {std::pair(first, 30), std::pair(second, 40)}) {
        format.firstIndent = indent * kFixedOne;
        Format(frame, 1, kParaFirstIndent, format);
        EXPECT_EQ(indentAt(first, 0), indent);
        EXPECT_EQ(indentAt(second, 0), indent);
        EXPECT_EQ(indentAt(second, InfoOf(second).length), 0);
    }
    EXPECT_EQ(InkIn(50, 50, 88, 62), 0);
    EXPECT_GT(InkIn(220, 50, 240, 62), 0); // it doesn't begin there again
}

TEST_F(TextkitTest, AllParagraphsOfSelectedFramesAreAligned) {
    const ObjectRef first = Frame(50, 50, 200, 80), second = Frame(220, 50, 370, 400);
    Link(first, second);
    Paste(first, "One\rTwo\rThree\rFour\rFive");
    ASSERT_EQ(TextOf(second), "Three\rFour\rFive");
    Play("select 60,60 230,60\nmenu \"Text > Align > Right\"");
    for (const ObjectRef frame : {first, second}) {
        const TextObjectInfo info = InfoOf(frame);
        for (int32_t at = 0; at < info.length; at++)
            EXPECT_EQ(host->FindParagraphFormat(&info, at)->justification, kAlignRight) << at;
    }
}

// What the chains should hold: their frames by place on the page, and each character with its size.
struct ModelChain {
    std::vector<int> frames;
    std::string characters;
    std::vector<int> sizes;
    bool operator==(const ModelChain&) const = default;
};
using Model = std::vector<ModelChain>;

class RandomActsTest : public TextkitTest {
protected:
    static constexpr int kFrames = 6;

    RandomActsTest() {
        for (int i = 0; i < kFrames; i++) {
            AddFrame(i);
            ModelChain& chain = model.back();
            chain.characters = Words(i % 3 * 25);
            chain.sizes.assign(chain.characters.size(), 12);
            Paste(FrameAt(i), chain.characters);
        }
        Reopen();
    }

    int Pick(size_t count) { return int(random() % count); }
    static double Left(int place) { return 20 + place % 3 * 190; }
    static double Top(int place) { return place < 3 ? 20 : 300; }
    static std::string Corner(int place) { return Place(Left(place) + 12, Top(place) + 8); }

    static ObjectRef FrameAt(int place) {
        for (const ObjectRef object : Objects())
            if (BoundsOf(object).left == Left(place) && BoundsOf(object).top == Top(place)) return object;
        return kNoObject;
    }

    void AddFrame(int place) {
        Frame(Left(place), Top(place), Left(place) + 120, Top(place) + 70);
        model.push_back({{place}, "", {}});
    }

    void Reopen() {
        Play("save random.orvane\nopen random.orvane");
        history.clear();
    }

    ModelChain Read(const ModelChain& expected) {
        ModelChain found;
        for (const ObjectRef frame : ChainFrom(FrameAt(expected.frames[0]))) {
            for (int place = 0; place < kFrames; place++)
                if (FrameAt(place) == frame) found.frames.push_back(place);
            const TextObjectInfo info = InfoOf(frame);
            found.characters.append(info.characters, size_t(info.length));
            for (int run = 0, at = 0; at < info.length; at++) {
                if (info.runs->runs[run + 1].start <= at) run++;
                found.sizes.push_back(info.styles[info.runs->runs[run].style].size);
            }
        }
        return found;
    }

    // Selects within a frame, and answers where that is in its story.
    size_t Select(int place, int32_t start, int32_t end) {
        Play("tool TEXT\nclick " + Corner(place));
        host->SetTextSelection(start, end, nullptr);
        return size_t(host->GetTextEditOffset() + start);
    }

    void Type(ModelChain& chain, int place, int32_t length) {
        const int32_t position = Pick(size_t(length) + 1);
        const size_t at = Select(place, position, position);
        TextStyle style{};
        style.size = int16_t(9 + Pick(12));
        host->SetTextStyle(kCharSize, &style, 0, nullptr);
        const char key = "W \rm"[Pick(4)];
        Play(key == '\r' ? "key return" : std::string("type \"") + key + "\"");
        chain.characters.insert(at, 1, key);
        chain.sizes.insert(chain.sizes.begin() + ptrdiff_t(at), style.size);
    }

    void Erase(ModelChain& chain, int place, int32_t length) {
        const int32_t start = Pick(size_t(length)), count = 1 + Pick(size_t(std::min(length - start, 12)));
        const auto at = ptrdiff_t(Select(place, start, start + count));
        Play("key backspace");
        chain.characters.erase(size_t(at), size_t(count));
        chain.sizes.erase(chain.sizes.begin() + at, chain.sizes.begin() + at + count);
    }

    void Join(size_t first, size_t second) {
        ModelChain &chain = model[first], added = model[second];
        Play("tool \"Text Link\"\nclick " + Corner(chain.frames.back()) + "\nclick " +
             Corner(added.frames[0]));
        if (!added.characters.empty()) {
            added.characters.insert(0, " \r");
            // In the size of the frame's first character, or of what would be typed there.
            added.sizes.insert(added.sizes.begin(), 2, Read(chain).sizes.at(chain.sizes.size()));
        }
        chain.frames.insert(chain.frames.end(), added.frames.begin(), added.frames.end());
        chain.characters += added.characters;
        chain.sizes.insert(chain.sizes.end(), added.sizes.begin(), added.sizes.end());
        model.erase(model.begin() + ptrdiff_t(second));
    }

    // False when the act that was drawn can't be done now.
    bool Change() {
        const size_t which = size_t(Pick(model.size())), other = size_t(Pick(model.size()));
        ModelChain& chain = model[which];
        const auto frame = chain.frames.begin() + Pick(chain.frames.size());
        const int place = *frame, missing = Pick(kFrames), act = Pick(10);
        const int32_t length = InfoOf(FrameAt(place)).length;
        const SceneBounds bounds = BoundsOf(FrameAt(place));
        if (act < 3) {
            Type(chain, place, length);
        } else if (act == 3 && length > 0) {
            Erase(chain, place, length);
        } else if (act == 4) {
            const double right = bounds.left + 40 + Pick(130), bottom = bounds.top + 20 + Pick(200);
            if (std::abs(right - bounds.right) < 4) return false;
            Play("select " + Corner(place) + "\ndrag " + Place(bounds.right, bounds.bottom) + " " +
                 Place(right, bottom));
        } else if ((act == 5 || act == 6) && which != other) {
            Join(which, other);
        } else if (act == 7 && frame + 1 != chain.frames.end()) {
            Play("tool Unlink\nclick " + Corner(place));
            const ModelChain rest{{frame + 1, chain.frames.end()}, "", {}};
            chain.frames.erase(frame + 1, chain.frames.end());
            model.push_back(rest);
        } else if (act == 8 && chain.frames.size() > 1) {
            Play("select " + Corner(place) + "\nkey delete");
            chain.frames.erase(frame);
        } else if (act == 9 && FrameAt(missing) == kNoObject) {
            AddFrame(missing);
        } else {
            return false;
        }
        Play("tool ARRW\nselect none");
        return true;
    }

    std::mt19937 random{22};
    Model model;
    std::vector<std::pair<Model, std::vector<ReportedPage>>> history;
};

TEST_F(RandomActsTest, NoCharacterIsLostOrDoubled) {
    for (int done = 0; done < 300 && !HasFailure();) {
        const auto before = std::pair(model, MakeReport().pages);
        if (const int draw = Pick(40); draw == 0) {
            Reopen();
            EXPECT_EQ(MakeReport().pages, before.second) << done;
        } else if (draw < 6 && !history.empty()) {
            Play("undo\nredo");
            EXPECT_EQ(MakeReport().pages, before.second) << done;
            Play("undo");
            model = history.back().first;
            EXPECT_EQ(MakeReport().pages, history.back().second) << done;
            history.pop_back();
        } else if (Change()) {
            history.push_back(before);
        } else {
            continue;
        }
        done++;
        for (const ModelChain& chain : model) {
            const ModelChain found = Read(chain);
            EXPECT_EQ(found.frames, chain.frames) << done;
            EXPECT_EQ(found.characters, chain.characters) << done;
            EXPECT_EQ(found.sizes, chain.sizes) << done;
        }
        // No seam is out of date.
        const auto pages = MakeReport().pages;
        host->CallTool(host->FindToolIndex(kToolCodeTextkit), nullptr, kMsgRebuildTextChains, nullptr);
        EXPECT_EQ(MakeReport().pages, pages) << done;
    }
}

} // namespace
