// What only the older program wrote: a written file is given such records before it is read.
#include "Core/API/Connectors.h"
#include "Core/API/MacroLibrary.h"
#include "Platform/Windows/Gdi.h"
#include "TOOLPROJ/legacydoc/Format/DocumentRecords.h"
#include "TOOLPROJ/legacydoc/Format/ObjectData.h"
#include "TOOLPROJ/legacydoc/Tests/Fixture.h"

namespace {
using testing::ElementsAre;

constexpr size_t kDocRecord = kHeaderSize + kBlockSizeTableSize,
                 kRecords = kDocRecord + kDocRecordSize + kReservedSize;

struct HandOver : LegacyTest {
    HandOver() : LegacyTest({"legacydoc", "connectors", "pathtext", "preflight", "textkit"}) {}

    // The scene's objects are the records from 3 on.
    void Write(const std::string& scene) {
        Play(scene + "\n save out.zvs");
        file = BytesOfFile(Written("out.zvs"));
    }
    void Put(size_t offset, const FieldWriter& fields) { std::ranges::copy(fields.Written(), &file[offset]); }
    template <class Edit> void Change(size_t number, Edit edit) {
        auto record =
            FieldReader(file, false).Get<ObjectRecord>(int64_t(kRecords + number * kObjectRecordSize));
        edit(record);
        Put(kRecords + number * kObjectRecordSize, FieldWriter()(record));
    }
    size_t DataOf(const ObjectRecord& record) const {
        return kRecords + FieldReader(file, false).Get<uint32_t>() + kBlockEntrySize + record.dataRef;
    }
    void SetData(size_t number, int8_t type, OwnerCode owner, const FieldWriter& data) {
        Change(number, [&](ObjectRecord& record) {
            record.type = type;
            record.owner = owner;
            Put(DataOf(record), data);
        });
    }
    // Leaves the first objects on the one layer.
    void ListOnly(int16_t count) {
        const size_t block = kRecords + FieldReader(file, false).Get<uint32_t>();
        const auto entry = FieldReader(file, false).Get<BlockEntry>(int64_t(block));
        Put(block + kBlockEntrySize + size_t(entry.size) + 4, FieldWriter()(int16_t(count + 1)));
    }

    std::vector<uint8_t> file;
};

const std::string kLine = "line 0,0 9,9\n"; // has room for 46 bytes of data

TEST_F(HandOver, ConnectorsFollowTheirObjectsAndABrokenOneGoesAlone) {
    Write("rectangle 10,10 50,50\n oval 110,10 150,50\n" + kLine + "line 50,30 110,30\n" + kLine + kLine);
    const ZVFixedPoint ends[] = {{30 << 16, 50 << 16}, {30 << 16, 110 << 16}};
    const auto joining = [&](int16_t first, int16_t second) {
        return FieldWriter()(ends, ends, int16_t(0), first, second, int16_t(0), 0);
    };
    SetData(5, kObjKindTool, kOwnerConnector, joining(3, 99));
    SetData(6, kObjKindTool, kOwnerConnector, joining(3, 4));
    const int16_t severalPorts[] = {2, 0, 5, 1, 0, 6, 5, 0}, onePort[] = {1, 0, 0, 3, 0};
    SetData(7, kObjKindTool, kOwnerConnector, FieldWriter()(severalPorts));
    SetData(8, kObjKindTool, kOwnerConnector, FieldWriter()(onePort));
    Change(3, [](ObjectRecord& record) { record.chain = 7; });
    Change(4, [](ObjectRecord& record) { record.chain = 8; });
    ListOnly(4);
    ASSERT_TRUE(Open(file).Succeeded());
    ASSERT_THAT(Kinds(), ElementsAre("rectangle", "oval", "OLnk"));
    const ObjectRef connector = Objects()[2];
    const auto record = *static_cast<const ConnectorRecord*>(host->GetObjectData(connector));
    EXPECT_TRUE(record.startAnchor == 5 && record.endAnchor == 3);
    Play("drag 130,20 130,120");
    EXPECT_GT(BoundsOf(connector).bottom, 100);
    EXPECT_NEAR(BoundsOf(connector).bottom, BoundsOf(Objects()[1]).top + 20, 0.1);
}

TEST_F(HandOver, ATextIsBoundToItsPath) {
    Write(kLine + "text 20,20 \"Along\"\n curve 100,200 200,120 300,200");
    Change(3, [](ObjectRecord& record) {
        record.type = kObjKindTool;
        record.owner = kOwnerPathText;
        record.link = 4;
        record.pathLink = 5;
    });
    ListOnly(1);
    ASSERT_TRUE(Open(file).Succeeded());
    ASSERT_THAT(Kinds(), testing::Contains("ZvTe"));
    EXPECT_EQ(host->CountMembers(kSelection), 0);
    EXPECT_THAT(Kinds(), testing::Not(testing::Contains("text")));
    Redraw();
    EXPECT_EQ(PixelAt(280, 181), 0xffffffu); // the path is hidden
    Play("save out.orvane\n open out.orvane");
    EXPECT_EQ(PixelAt(280, 181), 0xffffffu); // for good
    GoOutAndIn();
    ASSERT_THAT(Kinds(), ElementsAre("group"));
    EXPECT_EQ(host->CountMembers(Objects()[0]), 5); // the letters
    EXPECT_GT(BoundsOf(Objects()[0]).top, 100);
}

TEST_F(HandOver, MacrosGoToTheLibraryAndTheirObjectsNameThem) {
    Write(kLine + "rectangle 10,10 50,40\n" + kLine);
    Change(3, [](ObjectRecord& record) {
        record.type = kObjKindTool;
        record.owner = FourCC("Macr");
    });
    SetData(5, kObjKindGroup, 0, FieldWriter()(int16_t(1), int16_t(4)));
    Put(kDocRecord + 144, FieldWriter()(int16_t(5)));
    Put(kDocRecord + 282, FieldWriter()("Box"));
    ListOnly(1);
    ASSERT_TRUE(Open(file).Succeeded());
    ASSERT_THAT(Kinds(), ElementsAre("MACO"));
    MacroEntry entry;
    const AnyBlock saved = SuiteOf<MacroLibrarySuite>(MacroLibrarySuite::kName)->GetNthMacro(1, &entry);
    EXPECT_STREQ(entry.name, "Box");
    EXPECT_EQ(entry.description.kind, kObjKindRect);
    EXPECT_TRUE(
        host->CompareBytes(static_cast<uint8_t*>(host->GetObjectData(Objects()[0])) + 72, entry.stamp, 16));
    host->DisposeBlock(saved);
}

TEST_F(HandOver, FramesOfAChainAreMadeOnceEvenInARing) {
    const std::string lines = "a\\nb\\nc\\nd\\ne\\nf\\ng\\nh\\ni\\nj\\nk"; // whose spare bytes take the link
    Write("text 20,20 \"" + lines + "\"\n text 200,20 \"" + lines + "\"");
    constexpr int32_t kLinkedFrameSize = 34, kSpare = 4 * 11 - 8;
    const auto link = [&](size_t number, int16_t previous, int16_t next) {
        Change(number, [&](ObjectRecord& record) {
            const auto start = file.begin() + ptrdiff_t(DataOf(record));
            const std::string tag = "DeR2";
            const auto ruler =
                size_t(std::search(start, file.end(), tag.begin(), tag.end()) - file.begin()) - 2;
            Put(ruler + 6, FieldWriter()(kTextHasExtension));
            Put(ruler + 32, FieldWriter()(kLinkedFrameSize));
            const size_t end = DataOf(record) + size_t(record.dataLength);
            const size_t paragraphs = 12 + FieldReader({&file[end - 4], 4}, false).Get<uint32_t>();
            Put(end - paragraphs - kSpare, FieldWriter()(kTextFlows).At(20)(int16_t(160), previous, next));
        });
    };
    link(3, 0, 4);
    link(4, 3, 0);
    ASSERT_TRUE(Open(file).Succeeded());
    ASSERT_THAT(Kinds(), testing::SizeIs(2));
    TextObjectInfo text;
    host->GetTextObjectInfo(Objects()[0], &text);
    ASSERT_TRUE(text.extension);
    EXPECT_EQ(host->GetTextFlowRecord(text.extension)->next, Objects()[1]);
    EXPECT_NE(host->FindObjectLink(Objects()[1], FourCC("TexU"), 1), kNoLink);
    link(3, 4, 4);
    link(4, 3, 3);
    ASSERT_TRUE(Open(file).Succeeded());
    EXPECT_EQ(Objects().size(), 2u);
}

TEST_F(HandOver, LayersBecomeSlidesOverTheirMasterWhenTheUserSaysSo) {
    Write("rectangle 10,10 50,50\n page new\n oval 60,10 90,50\n page new\n line 0,0 9,9");
    FieldWriter resources;
    resources(64).Code(FourCC("Peep")).Code(FourCC("Data"))(int16_t(1)).At(68)(22);
    resources(int16_t(0), 4 * kFixedOne, int16_t(1), int16_t(2)).At(94);
    file.resize(file.size() - 8);
    file.insert(file.end(), resources.Written().begin(), resources.Written().end());
    ASSERT_TRUE(Open(file).Succeeded());
    EXPECT_THAT(Kinds(), ElementsAre("rectangle", "oval", "line"));
    EXPECT_EQ(FailureOf("answer Cancel\n open changed.zvs"), "Stopped.");
    Play("open \"" + Written("changed.zvs") + "\" \"Presentation Document\"=yes");
    ASSERT_EQ(Pages().CountPages(), 2);
    EXPECT_EQ(Pages().GetPageFrameDelay(Pages().GetNthPage(2)), 400);
    Redraw();
    EXPECT_NE(PixelAt(75, 10), 0xffffffu); // the master's oval
}

TEST_F(HandOver, APreviewIsDrawnInTheMiddleUnlessItsRowsAreMissing) {
    Write(kLine);
    const FileSystemSuite& files = *hostGlobals->hostServices->files;
    FilePreviewParams params{};
    files.NewFileSpec(&params.file);
    files.SetFileSpecPath(params.file, Written("changed.zvs").c_str());
    params.context = CreateCompatibleDC({});
    const HBITMAP bitmap = CreateBitmap(80, 80, 1, 32, nullptr);
    SelectObject(params.context, bitmap);
    params.area = {0, 0, 80, 80};
    constexpr uint8_t kRow[8] = {0, 0, 0xFF, 0, 0, 0xFF};
    for (const int32_t height : {9, 1}) {
        FieldWriter preview; // two red pixels side by side
        preview(48, 40, 2, height, int16_t(1), int16_t(24)).At(44)(kRow);
        std::vector<uint8_t> later = file;
        later[53] = 106;
        later.insert(later.begin() + kHeaderSize, preview.Written().begin(), preview.Written().end());
        EXPECT_TRUE(Open(later).Succeeded());
        host->CallTool(host->FindToolIndex(FourCC("zv35")), nullptr, kMsgDrawFilePreview, &params);
        EXPECT_EQ(params.drawn, height == 1);
    }
    EXPECT_EQ(GetPixel(params.context, 79, 20), RGB(255, 0, 0));
    EXPECT_NE(GetPixel(params.context, 79, 19), RGB(255, 0, 0));
    DeleteDC(params.context);
    DeleteObject(bitmap);
    files.DisposeFileSpec(params.file);
}
} // namespace
