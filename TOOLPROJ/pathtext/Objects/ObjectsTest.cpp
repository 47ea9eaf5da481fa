#include "Core/API/Drawing.h"
#include "TOOLPROJ/pathtext/Testing/PathTextTest.h"

#include <fstream>

namespace {

struct PathTextObjects : PathTextTest {
    // Laying it out anew changes nothing, so the text lies on its own path.
    void ExpectAllOnTheirPaths(const std::string& after) {
        host->BeginQuietChange();
        for (const ObjectRef text : Texts()) {
            ASSERT_NE(PathOf(text), kNoObject) << after;
            const SceneBounds before = BoundsOf(text);
            host->ReportObjectOperation(PathOf(text), kOperationGeometry);
            EXPECT_EQ(BoundsOf(text), before) << after;
        }
        host->EndQuietChange();
    }
};

TEST_F(PathTextObjects, ATextIsBoundWhereThePathIsClicked) {
    const struct {
        const char *line, *place;
        double left, baseline;
    } cases[] = {{"line 100,100 400,100", "click 130,100", 130, 100},
                 {"line 400,100 100,100", "click 130,100", 130, 100},
                 {"line 100,100 400,100", "click 130,300", 100, 100},
                 {"line 100,100 400,100", "key escape", 100, 100},
                 {"pen black 6\nline 100,100 400,100", "click 130,100", 130, 97}};
    for (const auto& [line, place, left, baseline] : cases) {
        Play(std::string("new\n") + line + "\ntext 10,10 bound\nselect all\nmenu \"Bind Text\"");
        PlayUndoably(place);
        ASSERT_EQ(Objects().size(), 2u);
        const CurveTextData& record = Record(Texts().at(0));
        EXPECT_EQ(TextOf(Texts()[0]), "bound");
        EXPECT_NEAR(BoundsOf(Texts()[0]).left, left, 0.01) << line << place;
        EXPECT_NEAR(Points(record.refOrigin.v + record.Characters()[0].theLoc.v), baseline, 0.01);
    }
    Play("undo\nclick 200,100");
    EXPECT_NEAR(BoundsOf(Texts().at(0)).left, 200, 0.01) << "undo lets it be placed again";
    Play("text 10,10 second\nselect 15,15 390,100\nmenu \"Bind Text\"");
    PlayUndoably("click 300,100");
    EXPECT_NE(PathOf(Texts().at(0)), PathOf(Texts().at(1)));
    EXPECT_THAT(FailureOf("text 10,10 x\nmenu Lock\nselect 12,15 390,100\nmenu \"Bind Text\""),
                testing::HasSubstr("the object is locked"));
}

TEST_F(PathTextObjects, AColourStaysWhileATextOrUndoNamesIt) {
    const ObjectRef text = OnLine("coloured");
    const auto colour = [&](const char* name) {
        Play(std::string("fill ") + name);
        const AttributeRef fill = StyleAt(text, 0).fill;
        const ColorSpec color = *static_cast<const ColorSpec*>(host->GetFillRecord(fill));
        return [fill, color] {
            return host->GetFillKind(fill) == kFillColor &&
                   !std::memcmp(host->GetFillRecord(fill), &color, sizeof color);
        };
    };
    const auto isFirstThere = colour("#123456");
    const auto isSecondThere = colour("#654321");
    Play("rectangle 10,10 20,20");
    EXPECT_TRUE(isFirstThere()) << "undo needs it";
    EXPECT_TRUE(isSecondThere()) << "the text needs it";
    Play("undo\nundo");
    EXPECT_TRUE(isSecondThere()) << "redo needs it";
    Play("rectangle 10,10 20,20");
    EXPECT_TRUE(isFirstThere());
    EXPECT_FALSE(isSecondThere()) << "nothing can bring it back";
}

TEST_F(PathTextObjects, ANewTextIsUprightWhateverWasStyledBefore) {
    TypeOn("line 400,100 100,100", "100,100", "to the left");
    Play("key escape\ntool ARRW\nfill red");
    EXPECT_TRUE(Record(Texts().at(0)).settings.reversed);
    TypeOn("line 100,200 400,200", "100,200", "to the right");
    EXPECT_FALSE(Record(Texts().at(1)).settings.reversed);
}

TEST_F(PathTextObjects, TextAndPathKeepTogether) {
    const struct {
        const char* acts;
        size_t texts;
        double left; // of the last one; 0 when it doesn't matter
    } cases[] = {
        {"drag 125,93 145,150", 1, 120},
        {"select 350,100\ndrag 350,100 380,150", 1, 130},
        {"select all\ndrag 350,100 380,150", 1, 130},
        {"select 350,100\ndrag 400,100 400,300", 1, 0},
        {"answer 30\nmenu Turn", 1, 0},
        {"select 350,100\nanswer 30\nmenu Turn", 1, 0},
        {"menu Duplicate", 2, 110},
        {"select all\nmenu Duplicate", 2, 110},
        {"menu Copy\nmenu Paste", 2, 100},
        {"select all\nmenu Copy\nmenu Paste", 2, 100},
        {"select 350,100\nmenu Delete", 1, 100},
        {"menu Delete", 0, 0},
        {"context 125,93 \"Hide Path\"", 1, 100},
        {"context 125,93 \"Vertical Text\"", 1, 100},
    };
    for (const auto& [acts, texts, left] : cases) {
        Play("new");
        OnLine("together now");
        PlayUndoably(acts);
        ASSERT_EQ(Texts().size(), texts) << acts;
        EXPECT_TRUE(left == 0 || std::abs(BoundsOf(Texts().back()).left - left) < 0.01) << acts;
        ExpectAllOnTheirPaths(acts);
        const auto before = State();
        Play("save kept.orvane\nopen kept.orvane");
        EXPECT_EQ(State(), before) << acts;
        ExpectAllOnTheirPaths(acts);
    }
}

TEST_F(PathTextObjects, AHiddenPathFollowsAndComesBackInItsPlace) {
    const ObjectRef text = OnLine("hidden way");
    Play("context 125,93 \"Hide Path\"");
    EXPECT_EQ(Objects().size(), 1u);
    PlayUndoably("drag 125,93 145,143");
    PlayUndoably("select 145,143\ncontext 145,143 \"Show Path\"");
    EXPECT_EQ(Objects(), (std::vector{PathOf(text), text}));
    EXPECT_EQ(BoundsOf(PathOf(text)), (SceneBounds{120, 150, 420, 150}));
}

TEST_F(PathTextObjects, AClickWithAltTakesThePathAlong) {
    const ObjectRef text = OnLine("both of them");
    const std::string click = "select none\nhold alt\nclick 125,93\nrelease alt";
    Play(click);
    EXPECT_THAT(Selected(), testing::UnorderedElementsAre(text, PathOf(text)));
    Play("select 125,93\ncontext 125,93 \"Hide Path\"");
    PlayUndoably(click);
    EXPECT_EQ(Objects(), (std::vector{PathOf(text), text}));
    Play("select none");
    EXPECT_EQ(PixelAt(350, 100), 0xffffffu) << "it comes back without its paint";
}

TEST_F(PathTextObjects, AFillForTheFrameIsABandBehindTheLetters) {
    const ObjectRef text = OnLine("a      band");
    const AttributeRef letters = StyleAt(text, 0).fill;
    Play("select none");
    const std::vector<uint32_t> plain = ViewPixels();
    Play("select 103,96");
    hostGlobals->textFrameAttribute = 1;
    Play("fill red");
    hostGlobals->textFrameAttribute = 0;
    Play("select none");
    EXPECT_EQ(PixelAt(116, 95), 0xff0000u);
    EXPECT_EQ(PixelAt(200, 95), 0xffffffu);
    EXPECT_EQ(StyleAt(text, 0).fill, letters);
    Play("undo\nselect none");
    EXPECT_TRUE(ViewPixels() == plain);
    Play("redo\nsave band.orvane\nopen band.orvane\nselect none");
    EXPECT_EQ(PixelAt(116, 95), 0xff0000u);
}

TEST_F(PathTextObjects, GroupsAreMovedAndResizedWithTheirTexts) {
    TypeOn("oval 100,100 200,200", "115,115", "grouped");
    Play("key escape\ntool ARRW\nselect all\nmenu Group");
    const ObjectRef text = host->GetMember(Objects().at(0), 1);
    const double width = Points(Record(text).textLength),
                 anchor = Points(Record(text).settings.offsetAlongPath);
    PlayUndoably("drag 185,185 205,185");
    const SceneBounds group = BoundsOf(Objects()[0]);
    Play("select all");
    PlayUndoably("drag 220,200 " + std::to_string(440 - group.left) + "," + std::to_string(400 - group.top));
    EXPECT_NEAR(Points(Record(text).textLength), 2 * width, 0.1);
    EXPECT_NEAR(Points(Record(text).settings.offsetAlongPath), 2 * anchor, 0.1);
}

TEST_F(PathTextObjects, HandlesSlideLiftTurnAndStretch) {
    const ObjectRef text = OnLine("three handles");
    const auto drag = [&](double right, double down, double byX, double byY) {
        Play("select" + OnCharacter(text, 3));
        const ZVFixedPoint foot = Record(text).handleFoot;
        PlayUndoably("drag" + At(text, foot, right, down) + At(text, foot, right + byX, down + byY));
    };
    drag(8, 2, 50, 0);
    EXPECT_NEAR(BoundsOf(text).left, 150, 0.6);
    drag(2, 8, 0, -10);
    EXPECT_NEAR(Points(Record(text).settings.baselineOffset), -10, 0.6);
    drag(2, 8, 0, 200);
    EXPECT_EQ(Record(text).settings.baselineOffset, 2 * Record(text).Characters()[0].height);

    const SceneBounds before = BoundsOf(text);
    Play("select" + OnCharacter(text, 3));
    PlayUndoably("click" + At(text, Record(text).handleFoot, 2, 2));
    EXPECT_TRUE(Record(text).settings.reversed);
    EXPECT_NEAR(BoundsOf(text).left, before.left, 0.01);

    Play("undo\nselect" + OnCharacter(text, 3));
    const std::string row = "," + std::to_string((before.top + before.bottom) / 2);
    PlayUndoably("drag " + std::to_string(before.right) + row + " " +
                 std::to_string(2 * before.right - before.left) + row);
    EXPECT_NEAR(BoundsOf(text).right, 2 * before.right - before.left, 1);
}

TEST_F(PathTextObjects, OverflowIsDirectedToASecondPath) {
    Play("line 100,200 140,200\nline 100,300 400,300\nline 100,100 160,100");
    const ObjectRef first = Bind("xxxxxxxxxxoooooo and the rest");
    EXPECT_EQ(ChainOf(first), "xxxxxxxxxx|oooooo and the rest");
    PlayUndoably("click" + OnMark(first) + "\nclick 100,200"); // under a handle
    EXPECT_EQ(ChainOf(first), "xxxxxxxxxx|oooooo| and the rest");
    Play("key escape");
    Play("click" + OnMark(Texts().at(1)) + "\nclick 100,300");
    EXPECT_EQ(ChainOf(first), "xxxxxxxxxx|oooooo| and the rest|");

    Play("click 102,95");
    PlayUndoably("key delete");
    EXPECT_EQ(ChainOf(first), "xxxxxxxxxo|ooooo |and the rest|");
    Play("drag 149,95 113,195");
    PlayUndoably("type Z");
    EXPECT_EQ(ChainOf(first), "xxxxxxxxZo|oo and |the rest|");
    Play("key escape\ntool ARRW\nselect 110,193");
    PlayUndoably("menu Delete");
    EXPECT_EQ(ChainOf(first), "xxxxxxxxZo|oo and the rest|");
    Play("select all\nmenu Duplicate\nsave chain.orvane\nopen chain.orvane");
    EXPECT_EQ(ChainOf(Texts().at(2)), "xxxxxxxxZo|oo and the rest|");
    AddAct("split", [] { CurveFlow().SplitCurveFlow(Texts()[1]); });
    AddAct("join", [] { CurveFlow().ContinueCurveFlow(Texts()[0], Texts()[1]); });
    PlayUndoably("split");
    EXPECT_EQ(ChainOf(Texts()[0]), "xxxxxxxxZo|");
    const ObjectRef last = Texts()[1];
    CurveFlowInfo info{};
    CurveFlow().GetCurveFlowInfo(last, &info);
    host->RemoveFromObjectLink(host->FindObjectLink(last, FourCC("TEXT"), 6), 1, &info.next);
    EXPECT_EQ(ChainOf(last), "oo and the rest");
    CurveFlow().RepairCurveFlow(last, 0, kNoObject, 0);
    EXPECT_EQ(ChainOf(last), "oo and the rest|");
    PlayUndoably("join");
    EXPECT_EQ(ChainOf(Texts()[0]), "xxxxxxxxZo| oo and the rest|");
}

TEST_F(PathTextObjects, ADraggedTextShowsWhereItsPathGoes) {
    OnLine("moved");
    int dashes = 0;
    AddAct("look", [&] {
        for (int x = 300; x < 330; ++x) dashes += PixelAt(x, 150) == 0;
    });
    Play("down 110,96\nmove 110,120\nmove 110,146\nlook\nup");
    EXPECT_GT(dashes, 5);
}

TEST_F(PathTextObjects, AChangeThatMakesATextOverflowIsOneStep) {
    const ObjectRef text = OnLine("xxxxxxxxxx", 58);
    PlayUndoably("menu \"Text > Size > Larger\"");
    EXPECT_EQ(ChainOf(text), "xxxxxxxxx|x");
}

TEST_F(PathTextObjects, TextsThatAreJoinedKeepTheirWordsApart) {
    AddAct("join", [] { CurveFlow().ContinueCurveFlow(Texts()[0], Texts()[1]); });
    for (const auto& [first, second, joined] : {std::tuple("the end.", "Second", "the end. Second||"),
                                                {"the end. ", "Second", "the end. Second||"}}) {
        Play("new\nline 100,100 400,100\nline 100,200 400,200");
        Play("select 100,100");
        Bind(first);
        Play("select 100,200");
        Bind(second);
        PlayUndoably("join");
        EXPECT_EQ(ChainOf(Texts()[0]), joined);
    }
}

TEST_F(PathTextObjects, WhatOverflowsSurvivesTheClipboardAndConverting) {
    Play("line 100,100 160,100");
    Bind("xxxxxxxxxx and the rest");
    Play("key control+x\nkey control+v");
    EXPECT_EQ(ChainOf(Texts().at(0)), "xxxxxxxxxx| and the rest");
    PlayUndoably("menu \"Convert to Text\"");
    EXPECT_EQ(MakeReport().pages[0].objects.back().text, "xxxxxxxxxx and the rest");
    EXPECT_TRUE(Texts().empty());
}

TEST_F(PathTextObjects, TheOverflowMarkIsInNoExport) {
    Play("line 100,100 160,100");
    Bind("xxxxxxxxxx and the rest");
    Play("select none\nsave page.png");
    EXPECT_NE(PixelAt(157, 106), 0xffffffu);
    Play("open page.png\nselect none");
    EXPECT_EQ(PixelAt(157, 106), 0xffffffu);
}

// As a machine of the other byte order would have written a stream with one font.
std::vector<uint8_t> InForeignOrder(std::vector<uint8_t> stream, const CurveTextData& record) {
    constexpr ptrdiff_t kFontEntry = 136, kTrailer = 16;
    auto next = stream.begin();
    const auto turn = [&](std::string_view widths) {
        for (const char width : widths) {
            std::reverse(next, next + (width - '0'));
            next += width - '0';
        }
    };
    int32_t recordSize;
    std::memcpy(&recordSize, stream.data(), sizeof recordSize);
    turn("4");
    const auto path = next + recordSize;
    turn("112444444111144444444224444444224222211114444224444444444");
    for (int i = 0; i < record.charArrayOffset; ++i) turn("2242222112422444444444422");
    for (int i = 0; i < record.numOfCharacters; ++i) turn("2111124444444444444");
    for (next = path; next < stream.end() - kFontEntry - kTrailer;) turn("4");
    turn("2222");
    next = stream.end() - kTrailer;
    turn("4444");
    return stream;
}

TEST_F(PathTextObjects, TheOtherByteOrderIsReadWithPathAndFont) {
    const ObjectRef text = OnLine("either order");
    Play("answer 30\nmenu Turn");
    const std::vector<uint8_t> stream = StreamOf(text);
    const ObjectRef native = ReadPathText(stream),
                    foreign = ReadPathText(InForeignOrder(stream, Record(text)), true);
    EXPECT_EQ(TextOf(foreign), "either order");
    EXPECT_EQ(BoundsOf(PathOf(foreign)), BoundsOf(PathOf(text)));
    Record(foreign).ownerObject = native;
    EXPECT_TRUE(StreamOf(foreign) == StreamOf(native));
}

TEST_F(PathTextObjects, StoredDataIsDrawnWithoutAnObject) {
    std::vector<uint8_t> stream = StreamOf(OnLine("stored"));
    static std::string drawn;
    drawn.clear();
    host->BeginCustomDrawing()->DrawTextAtPen = [](HDC, int16_t, int16_t, const char* bytes, int32_t length,
                                                   Fixed, int32_t, Fixed) -> int32_t {
        drawn.append(bytes, size_t(length));
        return 0;
    };
    IsReadBy(stream, [&](StreamRef from) {
        ObjectDataParams params{kNoObject, int32_t(stream.size()), from, {}, kNoError};
        return host->CallTool(host->FindToolIndex(kToolCodePathtext), nullptr, kMsgDrawObjectData, &params) !=
               0;
    });
    host->EndCustomDrawing();
    EXPECT_EQ(drawn, "stored");
}

TEST_F(PathTextObjects, DamagedDataDoesNoHarm) {
    const std::vector<uint8_t> stream = StreamOf(OnLine("ab"));
    const ObjectRef whole = ReadPathText(stream);
    EXPECT_EQ(TextOf(whole), "ab");
    EXPECT_EQ(BoundsOf(PathOf(whole)), (SceneBounds{100, 100, 400, 100}));
    for (size_t at = 0; at + 4 <= stream.size(); at += at == 372 ? 656 : 4) // not the record's spare room
        for (const int32_t value : {INT32_MAX, INT32_MIN, -1}) {
            std::vector<uint8_t> damaged = stream;
            std::memcpy(&damaged[at], &value, sizeof value);
            const ObjectRef object = ReadPathText(damaged, value == -1 && at % 8);
            host->RedrawObjectNow(object);
            CurveFlow().ReplaceCurveText(object, "c", 0, 1);
            EXPECT_EQ(StreamOf(object).empty(), !host->GetObjectData(object)) << at;
            host->DisposeObject(object);
        }
}

TEST_F(PathTextObjects, LettersKeepTheirOutlinesWhenTheirDrawingIsPlacedToFit) {
    const auto outlineAtHalfSize = [this](const std::string& outline) {
        Play("new");
        OnLine("Sailing", 300);
        Play(outline + "\nsave sign.orvane replace=yes\nnew\nplace " + Written("sign.orvane") +
             " 0,0 150,500");
        const ObjectRef group = Objects().at(0);
        const ObjectRef text = host->GetMember(group, host->CountMembers(group) - 1);
        EXPECT_EQ(TextOf(text), "Sailing");
        Fixed across = 0, down = 0;
        if (const AttributeRef line = StyleAt(text, 0).frameLineStyle)
            host->GetLineStylePenSize(line, &across, &down);
        return double(across) / kFixedOne;
    };
    EXPECT_EQ(outlineAtHalfSize(""), 0);
    EXPECT_NEAR(outlineAtHalfSize("pen blue 4"), 2, 0.1);
    Play("undo");
    EXPECT_TRUE(Objects().empty());
}

} // namespace
