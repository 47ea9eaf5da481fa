#include "TOOLPROJ/IMPORT/Testing/ImportTest.h"

namespace {
RecordBuilder Escape(int kind) {
    return R(kApplicationData).Int32(kDataOfPresentations[0]).At(24).Int16(kind).At(28);
}

RecordBuilder Slide(int layout, int timing, int used, int defined, uint8_t flags, const char* name) {
    return Escape(702)
        .At(30)
        .Int16(layout)
        .At(42)
        .Int16(timing)
        .At(50)
        .Int16(used)
        .Int16(defined)
        .Put(flags)
        .At(56)
        .Name(name);
}

Records PictureOf(const RecordBuilder& shape) {
    return PictureStart("layer") + Records{shape, R(kEndPicture)};
}

FlattenEpsParams Flatten(Application& application, ObjectRef object, const std::string& records) {
    const std::string path = ReplayedFilters::Write(records);
    FlattenEpsParams request{object, path.c_str(), 77, ""};
    host->BeginUndoableChange();
    application.Send(kImport, kMsgFlattenEpsObject, &request);
    host->EndUndoableChange(kNoError);
    return request;
}
} // namespace

TEST_F(RecordsTest, SlidesArePagesThatShareTheLayersOfTheirTemplate) {
    const RecordBuilder circle = R(kCircle).Point(9, 9).Double(5),
                        line = R(kPolyline).Point(0, 0).Point(9, 9);
    const RecordBuilder hidingClip = R(kClipRectangle).Point(0, 0).Point(1, 1);
    Open(Records{R(kBeginMetafile), Escape(520), Slide(127, -1, 0, 1, 0, "master")} +
             PictureOf(Box(0, 0, 9, 9)) + PictureOf(circle) + Records{Slide(127, -1, 1, 0, 0, "dropped")} +
             PictureOf(line) + Records{Slide(1, 3, 1, 0, 12, "first")} + PictureOf(line) +
             Records{Slide(21, -1, 1, 0, 8, "second"), Slide(99, -1, 1, 0, 0, "no slide")} + PictureStart() +
             Records{R(kClipIndicator).Int16(1), hidingClip, line, R(kEndPicture), R(kEndMetafile)},
         kRowOfPpt);
    ASSERT_EQ(MakeReport().pages.size(), 2u) << "the background's page is gone";
    EXPECT_EQ(Kinds(Imported(0)), "rectangle oval polygon");
    EXPECT_EQ(Kinds(Imported(1)), "oval polygon");
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    char name[128];
    pages.GetPageName(pages.GetNthPage(1), name);
    EXPECT_STREQ(name, "first");
    EXPECT_EQ(pages.GetPageFrameDelay(pages.GetNthPage(1)), 300);
    Fixed width, height;
    hostGlobals->hostServices->documents->GetDocumentSize(&width, &height);
    EXPECT_EQ(std::pair(width, height), std::pair(200 * kFixedOne, 100 * kFixedOne));
}

TEST_F(RecordsTest, AFlattenedEpsTakesThePlaceOfItsObjectUntilThatIsUndone) {
    Play("oval 0,0 9,9\n rectangle 100,100 300,150\n line 0,0 9,9");
    const Report before = MakeReport();
    const Records content =
        Drawing({R(kLayerBegin).Int32(5), Box(0, 0, 10, 10), R(kLayerBegin).Int32(6), Box(10, 10, 20, 20)});

    EXPECT_EQ(Flatten(application, kNoObject, content.bytes).status, 77);
    for (const std::string& useless : {content.bytes + "cut", Drawing({}).bytes}) {
        const FlattenEpsParams failed = Flatten(application, Objects()[1], useless);
        EXPECT_EQ(failed.status, kFileFailed);
        EXPECT_THAT(failed.message, testing::StartsWith("The file cannot be opened."));
        EXPECT_EQ(MakeReport().pages, before.pages);
    }

    EXPECT_EQ(Flatten(application, Objects()[1], content.bytes).status, kFileDone);
    const Report after = MakeReport();
    ASSERT_EQ(Kinds(Imported()), "oval group(rectangle rectangle) line");
    EXPECT_EQ(BoundsIn(Imported()[1]), (SceneBounds{100, 140, 120, 150})) << "with the margins of its page";
    Play("undo");
    EXPECT_EQ(MakeReport().pages, before.pages);
    Play("redo");
    EXPECT_EQ(MakeReport().pages, after.pages);
}
