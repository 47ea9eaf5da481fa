#include "Platform/Host/Document/Documents/File/DocumentFile.h"
#include "Core/API/ImageDocs.h"
#include "Core/API/ObjectMessages.h"
#include "Core/API/PaintObjects.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Images/PaintObjects.h"
#include "Platform/Host/Document/Links/Links.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/OwnersData.h"
#include "Platform/Host/Document/Text/Storage.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Document/Views/Testing/DrawnPage.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Streams/Streams.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/Suites.h"
#include "Platform/Host/Output/Export/Formats.h"
#include "Platform/Host/Output/Report/Report.h"

#include <filesystem>
#include <fstream>
#include <numeric>
#include <random>
#include <unistd.h>

namespace {
constexpr OwnerCode kOwner = FourCC("test");

// A module whose objects hold a fill, whose links name an object, and that keeps a table of connectors.
struct Owner {
    uint32_t failsAt = 0;
    LinkTableRef table;
    std::vector<uint32_t> messages;
};

int32_t WriteOwn(ObjectDataParams& params) {
    const auto fill = *static_cast<AttributeRef*>(GetObjectData(params.object));
    WriteStreamLong(params.stream, host->GetFillWriteIndex(fill));
    if (State<Owner>().failsAt == kMsgWriteObjectData) params.status = kOutOfMemory;
    return 1;
}

int32_t ReadOwn(ObjectDataParams& params) {
    int32_t index = 0;
    ReadStreamLong(params.stream, &index);
    if (State<Owner>().failsAt == kMsgReadObjectData) ReadStreamLong(params.stream, &index);
    const AttributeRef fill = host->ReadFillAttribute(params.stream, index);
    SetObjectPrivateData(params.object, &fill, sizeof fill);
    return 1; // also past the end of the stream
}

void ServeDocumentData(uint32_t message, DocumentDataParams& params) {
    Owner& owner = State<Owner>();
    if (message == kMsgGetDocumentDataSize) params.size = host->GetConnectorLinksSize(owner.table);
    if (message == kMsgWriteDocumentData) host->WriteConnectorLinks(owner.table, params.stream);
    if (message == kMsgReadDocumentData)
        host->ReadConnectorLinks(owner.table = host->NewConnectorLinkTable(), params.stream);
    params.answered = 1;
    params.succeeded = owner.failsAt != message;
}

int32_t Serve(ToolCall* call) {
    const uint32_t message = call->message;
    void* const params = call->params;
    State<Owner>().messages.push_back(message);
    if (message == kMsgWriteObjectData) return WriteOwn(*static_cast<ObjectDataParams*>(params));
    if (message == kMsgReadObjectData) return ReadOwn(*static_cast<ObjectDataParams*>(params));
    if (message == kMsgObjectLinkRead) {
        const auto& read = *static_cast<ObjectLinkReadParams*>(params);
        auto& named = *static_cast<ObjectRef*>(GetObjectLinkData(read.link));
        named = MapObjectReference(read.map, named);
    }
    if (message >= kMsgGetDocumentDataSize && message <= kMsgReadDocumentData)
        ServeDocumentData(message, *static_cast<DocumentDataParams*>(params));
    return 0;
}

void SetOwnerLoaded(bool isLoaded) {
    const int16_t index = FindToolIndex(kOwner);
    if (isLoaded && index < 0) AddModule(kOwner, Serve);
    if (!isLoaded && index > 0) UnloadModule(index);
}

class DocumentFiles : public DrawnPage {
protected:
    DocumentFiles() { SetOwnerLoaded(true); }
    ~DocumentFiles() override { std::filesystem::remove(path); }

    // The former document is open meanwhile, so that no reference means what it did.
    void Reopen() {
        const DocumentRef former = documents().GetCurrentDocument();
        ASSERT_EQ(SaveFile(path).message, "");
        const FileOutcome opened = OpenFile(path);
        ASSERT_TRUE(opened.Succeeded()) << opened.message;
        CloseDocument(former);
    }

    static AttributeRef NamedFill(const char* name) {
        ColorSpec color;
        MakeColorFromRGB(kBlue, &color);
        return NewFill(kFillColor, &color, sizeof color, name);
    }
    static std::string NameOf(AttributeRef attribute) {
        char name[256];
        GetAttributeName(attribute, name);
        return name;
    }
    static ObjectRef Nth(int32_t layer, int32_t index) { return pages().GetNthLayerObject({layer}, index); }

    static Channel* AddImage(ImageMode mode, int32_t height, int32_t width) {
        ImageRef image;
        NewImageDoc(mode, height, width, false, &image);
        const void* suite;
        GetBasicSuite()->AcquireSuite("KTR ZV Paint Object Suite", 1, &suite);
        const FixedRect frame = Rect(200, 20, 264, 84);
        ObjectRef object;
        static_cast<const PaintObjectSuite*>(suite)->NewPaintObjectWithImage(&frame, image, &object);
        return FindChannel(image->channels[0].channel);
    }

    static void AddShapes() {
        int left = 0;
        for (const int16_t kind :
             {kObjKindLine, kObjKindRect, kObjKindRoundRect, kObjKindOval, kObjKindArc}) {
            left += 50;
            SetColor(InsertShape(kind, Rect(20, left, 60, left + 40)), &kRed, &kBlue, 3);
        }
        const ObjectRef polygon = MakeShape(kObjKindPolygon, {});
        const Block<PointList> corners = AllocateBlock(PointListSize(3), kMovableZeroed);
        corners->count = 3;
        corners->points[1] = {100 * kFixedOne, 150 * kFixedOne};
        corners->points[2] = {150 * kFixedOne, 100 * kFixedOne};
        SetObjectPrivateData(polygon, corners, GetBlockSize(corners));
        DisposeBlock(corners);
        const ObjectRef group = GroupOf({polygon, host->MakePathCopy(Nth(1, 4))});
        InsertObject(group);
        const ZVFixedPoint centre{100 * kFixedOne, 100 * kFixedOne};
        RotateObject(group, -30 * kFixedOne, &centre);
        SetClipPathObject(Nth(1, 2), host->MakePathCopy(Nth(1, 4))); // it lies nowhere

        uint8_t pixels[256];
        std::iota(pixels, pixels + 256, uint8_t(0));
        AddImage(kGrayMode, 16, 16)->Write({0, 0, 16, 16}, pixels, 16, 1);

        InsertShape(kObjKindText, Rect(300, 20, 320, 200));
        InsertText("still\redited", 12, nullptr);
        RelayoutText(nullptr);
    }

    // An object of the module on the first page, linked and joined with an oval on the second.
    static void AddOwned() {
        const ObjectRef owned = InsertShape(kObjKindTool, Rect(0, 0, 9, 9));
        SetObjectInfo(owned, int32_t(kOwner), kInfoOwner);
        const AttributeRef fill = NamedFill("Held");
        SetObjectPrivateData(owned, &fill, sizeof fill);
        host->AttachToolData(owned, kOwner, "more", 4);
        SetObjectFill(owned, kOwner, "fill", 4, "");
        pages().SetCurrentPage(pages().InsertPage(1));
        const ObjectRef both[] = {owned, InsertShape(kObjKindOval, Rect(0, 0, 9, 9))};
        const LinkRef link = NewObjectLink(2, both, kOwner, kLinkMessages, nullptr, 7);
        ResizeObjectLinkData(link, sizeof(ObjectRef));
        *static_cast<ObjectRef*>(GetObjectLinkData(link)) = both[1];
        const ConnectorLinkEntry entry{0, 0, 0, 0, both[0], both[1], 0};
        host->AddConnectorLink(&entry, State<Owner>().table = host->NewConnectorLinkTable());
        SetDocResourceSize(NewDocResource(kOwner, 3), 10);
    }
    static void ExpectOwned() {
        const ObjectRef owned = Nth(1, 1), oval = Nth(2, 1);
        EXPECT_EQ(NameOf(*static_cast<AttributeRef*>(GetObjectData(owned))), "Held");
        const LinkRef link = FindObjectLink(owned, kOwner, 7);
        ASSERT_EQ(GetObjectLinkMember(link, 1), oval);
        EXPECT_EQ(*static_cast<ObjectRef*>(GetObjectLinkData(link)), oval);
        EXPECT_TRUE(host->HasConnectorLinks(oval, State<Owner>().table));
        EXPECT_EQ(GetDocResourceSize(GetDocResource(kOwner, 3)), 10);
    }

    std::string Bytes() const {
        std::ifstream file(path, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    void Write(const std::string& bytes) const { std::ofstream(path, std::ios::binary) << bytes; }

    const std::string path = testing::TempDir() + std::to_string(getpid()) + ".orvane";
};

TEST_F(DocumentFiles, GiveTheSameReportAndPicture) {
    AddShapes();
    ASSERT_TRUE(SaveFile(path).Succeeded());
    const Report report = MakeReport();
    const auto before = Draw();
    Reopen();
    EXPECT_EQ(MakeReport().pages, report.pages);
    const auto after = Draw();
    int differing = 0;
    for (int y = 0; y < 400; ++y)
        for (int x = 0; x < 400; ++x) differing += before->Pixel(x, y) != after->Pixel(x, y);
    EXPECT_EQ(differing, 0);
    EXPECT_EQ(GetObjectKind(GetClipPathObject(Nth(1, 2))), kObjKindBezier);
}

// Tiles that are all the same, smooth, and noise, which takes no less room when it is packed.
TEST_F(DocumentFiles, KeepEveryPixel) {
    constexpr int32_t kHeight = 150, kWidth = 3 * kTileSide + 5;
    std::vector<uint8_t> pixels(size_t(kHeight) * kWidth);
    std::mt19937 random(9);
    for (size_t i = 0; i < pixels.size(); ++i) {
        const size_t tile = i % kWidth / kTileSide;
        pixels[i] = tile == 0 ? 200 : uint8_t(tile == 1 ? i / kWidth + i % kWidth : random());
    }
    AddImage(kGrayMode, kHeight, kWidth)->Write({0, 0, kHeight, kWidth}, pixels.data(), kWidth, 1);
    AddImage(kBitmapMode, kHeight, kWidth)->WriteBits({0, 0, kHeight, kWidth}, pixels.data(), kWidth / 8, 0);
    const auto all = [] {
        std::vector<uint8_t> found;
        for (int32_t object = 1; object <= 2; ++object) {
            const Channel& channel =
                *FindChannel(PaintContentsOf(Nth(1, object))->image->channels[0].channel);
            for (int32_t row = 0; row < kHeight; ++row)
                for (int32_t column = 0; column < kWidth; ++column)
                    found.push_back(channel.PixelAt(row, column));
        }
        return found;
    };
    const std::vector<uint8_t> before = all();
    Reopen();
    EXPECT_TRUE(all() == before);
    EXPECT_LT(Bytes().size(), pixels.size());
}

TEST_F(DocumentFiles, KeepPagesLayersGuidesAndUnusedStyles) {
    documents().SetDocumentSize(300 * kFixedOne, 200 * kFixedOne);
    SetDocumentGrid(&hostGlobals->unitRecords[2]);
    pages().SetCurrentPage(pages().InsertPage(1));
    pages().SetPageName({}, "Back");
    pages().InsertPageLayer({}, {1}, 1);
    pages().SetLayerVisibleOnPage({}, {1}, false);
    pages().SetLayerName({2}, "Ink");
    hostGlobals->hostServices->guides->NewPageGuides({});
    hostGlobals->hostServices->guides->AddPageGuide({}, 2, 55 * kFixedOne);
    const ObjectStyleRecord sunny{"Sunny", {}, NamedFill("Sun"), {}, kStyleFill, 0, {}};
    CreateObjectStyle(&sunny);
    const TypeStyleRef heading = NewStyle(), body = NewStyle();
    strcpy(GetStyleRecord(heading)->name, "Heading");
    strcpy(GetStyleRecord(body)->name, "Body");
    GetStyleRecord(heading)->basedOn = body;
    GetStyleRecord(heading)->style.fill = NamedFill("Navy");
    Reopen();

    EXPECT_EQ(CurrentDocument()->height, 200 * kFixedOne);
    EXPECT_EQ(hostGlobals->currentDocument->measuringUnit, hostGlobals->unitRecords[2].unit);
    const Page& page = *CurrentDocument()->currentPage;
    EXPECT_EQ(page.reference, pages().GetNthPage(2));
    EXPECT_EQ(page.name, "Back");
    EXPECT_TRUE(pages().IsLayerOnPage({}, {1}) && !pages().IsLayerVisibleOnPage({}, {1}));
    EXPECT_TRUE(pages().IsLayerVisibleOnPage(pages().GetNthPage(1), {1}));
    EXPECT_EQ(CurrentDocument()->currentLayer->name, "Ink");
    ASSERT_TRUE(hostGlobals->hostServices->guides->HasPageGuides({}) && page.guides.size() == 1);
    EXPECT_EQ(page.guides[0].position, 55 * kFixedOne);
    EXPECT_EQ(NameOf(GetObjectStyleRecord(host->FirstObjectStyle())->fill), "Sun");
    const TypeStyleRecord& first = *GetStyleRecord(GetFirstStyle());
    EXPECT_EQ(NameOf(first.style.fill), "Navy");
    EXPECT_STREQ(GetStyleRecord(first.basedOn)->name, "Body");
}

TEST_F(DocumentFiles, KeepChainsOfFrames) {
    const ObjectRef frames[] = {MakeShape(kObjKindText, Rect(0, 0, 20, 90)),
                                MakeShape(kObjKindText, Rect(30, 0, 50, 90))};
    InsertObject(frames[1]);
    TextRecord& text = *hostGlobals->currentView->text;
    text.flags |= kTextHasExtension;
    text.extension = AllocateBlock(kLeastExtensionSize, kMovableZeroed);
    text.extension->kind = kTextFlows;
    GetTextFlowRecord(text.extension)->previous = frames[0];
    Reopen();
    const OwnedRecord read = RecordOf(Nth(1, 2));
    EXPECT_EQ(GetTextFlowRecord(read->extension)->previous, Nth(1, 1));
    EXPECT_FALSE(GetTextFlowRecord(read->extension)->next);
}

TEST_F(DocumentFiles, GoThroughTheOwnersOfTheirData) {
    AddOwned();
    Reopen();
    ExpectOwned();
}

TEST_F(DocumentFiles, KeepWhatAMissingModuleOwns) {
    AddOwned();
    ASSERT_TRUE(SaveFile(path).Succeeded());
    SetOwnerLoaded(false);
    ASSERT_TRUE(OpenFile(path).Succeeded());
    // Another attribute comes first in the file.
    AssignObjectPen(Nth(1, 1), NamedFill("Other"));
    Reopen();
    ASSERT_TRUE(SaveFile(path).Succeeded());
    SetOwnerLoaded(true);
    ASSERT_TRUE(OpenFile(path).Succeeded());
    ExpectOwned();
}

// Also when the document was saved on this machine in between, without the module.
TEST_F(DocumentFiles, HaveDataOfTheOtherByteOrderSwapped) {
    AddOwned();
    Owner& owner = State<Owner>();
    const auto swaps = [&] {
        SetOwnerLoaded(true);
        owner.messages.clear();
        EXPECT_TRUE(OpenFile(path).Succeeded());
        std::erase_if(owner.messages, [](uint32_t message) {
            return message == kMsgReadObjectData || message == kMsgReadDocumentData ||
                   message == kMsgObjectLinkRead || message == kMsgFillConvertIn ||
                   message == kMsgQueryFileFormat;
        });
        return owner.messages;
    };
    ASSERT_TRUE(SaveFile(path).Succeeded());
    EXPECT_EQ(swaps().size(), 0u);
    std::string bytes = Bytes();
    bytes[offsetof(DocumentFileHeader, byteOrder)] = kBigEndian;
    Write(bytes);
    const std::vector<uint32_t> all = {kMsgFillSwap,        kMsgSwapToolData, kMsgSwapObjectData,
                                       kMsgSwapObjectBytes, kMsgSwapLinkData, kMsgSwapDocumentData};
    EXPECT_EQ(swaps(), all);
    SetOwnerLoaded(false);
    ASSERT_TRUE(OpenFile(path).Succeeded() && SaveFile(path).Succeeded());
    EXPECT_EQ(swaps(), all);
}

TEST_F(DocumentFiles, TellOfAnOwnersFailureAndLoseNothing) {
    AddOwned();
    ASSERT_TRUE(SaveFile(path).Succeeded());
    const std::string saved = Bytes();
    for (const uint32_t message : {kMsgWriteObjectData, kMsgWriteDocumentData}) {
        State<Owner>().failsAt = message;
        EXPECT_NE(SaveFile(path).message.find("couldn't save its part"), std::string::npos);
        EXPECT_EQ(Bytes(), saved);
    }
    for (const uint32_t message : {kMsgReadObjectData, kMsgReadDocumentData}) {
        State<Owner>().failsAt = message;
        EXPECT_NE(OpenFile(path).message.find("couldn't read its part"), std::string::npos);
        EXPECT_EQ(host->CountDocuments(), 1);
    }
}

TEST_F(DocumentFiles, AreRefusedWhenDamagedOrNewer) {
    AddShapes();
    ASSERT_TRUE(SaveFile(path).Succeeded());
    const std::string whole = Bytes();
    const auto changed = [&](size_t at) { return std::string(whole).replace(at, 1, 1, char(whole[at] + 1)); };
    const std::pair<std::string, const char*> cases[] = {
        {"", "isn't an Orvane document"},
        {whole.substr(0, 12), "damaged"},
        {whole.substr(0, whole.size() - 1), "damaged"},
        {changed(whole.size() / 2), "damaged"},
        {changed(offsetof(DocumentFileHeader, version)), "newer version"},
    };
    for (const auto& [bytes, message] : cases) {
        Write(bytes);
        EXPECT_NE(OpenFile(path).message.find(message), std::string::npos) << message;
    }
    EXPECT_EQ(host->CountDocuments(), 1);
}

TEST_F(DocumentFiles, ArePlacedAsAGroup) {
    AddShapes();
    ASSERT_TRUE(SaveFile(path).Succeeded());
    const std::vector<ReportedObject> objects = MakeReport().pages[0].objects;
    ASSERT_TRUE(PlaceFile(path).Succeeded());
    EXPECT_EQ(MakeReport().pages[0].objects.back().members, objects);
    EXPECT_EQ(host->CountDocuments(), 1);
}
} // namespace
