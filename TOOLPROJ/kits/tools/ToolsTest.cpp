#include "TOOLPROJ/kits/tools/Buttons.h"
#include "TOOLPROJ/kits/tools/Dialogs.h"
#include "TOOLPROJ/kits/tools/Labels.h"
#include "TOOLPROJ/kits/tools/Leaks.h"
#include "TOOLPROJ/kits/tools/Names.h"
#include "TOOLPROJ/kits/tools/PixelMaps.h"
#include "TOOLPROJ/kits/tools/Rectangles.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Host/Application.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Modules.h"
#include "Platform/Windows/User.h"

#include <array>
#include <cstring>
#include <gmock/gmock.h>

using testing::ElementsAre;

// What the shell of a module gives the kit: here the host's own texts, and the bitmaps of a test module.
HINSTANCE moduleInstance;
CResString CResString::LoadResString(int32_t id) {
    static char texts[8][256];
    static int next;
    char* text = texts[next++ % 8];
    LoadStringA(hostGlobals->hostInstance, UINT(id), text, 256);
    return Set(text);
}

namespace {
using Pixel = std::array<int, 3>;

class ToolKit : public testing::Test {
protected:
    ToolKit() {
        moduleInstance = LoadLibraryA(MODULE_FOLDER "/WindowsTestModule.DLL");
        const HDC screen = GetDC({});
        picture = CreateCompatibleBitmap(screen, 40, 40);
        ReleaseDC({}, screen);
        context = CreateCompatibleDC({});
        former = SelectObject(context, picture);
    }
    ~ToolKit() override {
        SelectObject(context, former);
        DeleteDC(context);
        DeleteObject(picture);
        FreeLibrary(moduleInstance);
    }
    Pixel At(int x, int y) const {
        const COLORREF color = GetPixel(context, x, y);
        return {GetRValue(color), GetGValue(color), GetBValue(color)};
    }
    Application application;
    HBITMAP picture;
    HDC context;
    HGDIOBJ former;
};
} // namespace

TEST_F(ToolKit, FramesAreLightAboveAndLeftWhenRaised) {
    const uint8_t gray[] = {100, 100, 100}, red[] = {230, 0, 0};
    DrawBevelFrame(context, {0, 0, 20, 30}, 2, false, gray);
    for (const auto& [x, y, level] :
         {std::array{0, 0, 150}, {1, 17, 150}, {27, 1, 150}, {29, 1, 50}, {28, 19, 50}, {2, 18, 50}})
        EXPECT_EQ(At(x, y), (Pixel{level, level, level})) << x << ' ' << y;
    DrawBevelFrame(context, {0, 0, 20, 30}, 1, true, red);
    EXPECT_EQ(At(29, 5), (Pixel{24, 50, 50})) << "bytes wrap around";
}

TEST_F(ToolKit, ButtonsShowTheirStateByTheFrame) {
    constexpr int16_t kBitmap = 60;
    const RECT all{0, 0, 40, 40};
    const auto draw = [&](BitmapButtonState state) {
        FillRect(context, &all, HBRUSH(GetStockObject(BLACK_BRUSH)));
        DrawBitmapButton(context, {0, 0, 20, 20}, kBitmap, state, 2);
        return std::array{At(0, 0), At(19, 19)};
    };
    EXPECT_EQ(draw(kButtonHidden)[0], (Pixel{0, 0, 0}));
    const auto flat = draw(kButtonFlat), raised = draw(kButtonRaised), pressed = draw(kButtonPressed);
    EXPECT_NE(flat, raised);
    EXPECT_EQ(raised[0], pressed[1]);
    EXPECT_EQ(raised[1], pressed[0]);
    EXPECT_NE(raised[0], raised[1]);

    FillRect(context, &all, HBRUSH(GetStockObject(BLACK_BRUSH)));
    const ShortRect place{2, 2, 20, 20};
    BlitResourceBitmap(context, &place, kBitmap, SRCCOPY, false);
    EXPECT_EQ(At(14, 7), (Pixel{0, 0, 0}));
    EXPECT_EQ(At(15, 7), (Pixel{255, 255, 255})) << "the light edge beside it";
}

TEST_F(ToolKit, ObjectsAreNamedByTheirKind) {
    const auto make = [](int16_t kind) {
        const ObjectRef object = host->NewObject();
        host->SetObjectKind(kind, object);
        return object;
    };
    const auto name = [](ObjectRef object) {
        char name[256];
        FormatObjectKindName(object, name);
        return std::string(name);
    };
    host->NewDocumentOfKind(1);
    EXPECT_EQ(name(make(4)), "Rectangle");
    EXPECT_EQ(name(make(77)), "Object");
    EXPECT_EQ(name(make(99)), "Group of 0 objects");
}

TEST_F(ToolKit, LabelsAreClippedAndUnderlined) {
    const RECT all{0, 0, 40, 40};
    const auto countDark = [&](int top, int bottom) {
        int count = 0;
        for (int y = top; y < bottom; ++y)
            for (int x = 0; x < 40; ++x) count += At(x, y)[0] < 128;
        return count;
    };
    FillRect(context, &all, HBRUSH(GetStockObject(WHITE_BRUSH)));
    DrawLabelText(context, "nnnnnnnnnnnn", {0, 0, 30, 20}, 4, false, false);
    const int plain = countDark(0, 40);
    EXPECT_GT(plain, 10);
    FillRect(context, &all, HBRUSH(GetStockObject(WHITE_BRUSH)));
    DrawLabelText(context, "nnnnnnnnnnnn", {0, 0, 30, 20}, 4, true, false);
    EXPECT_GT(countDark(0, 40), plain);
    for (int y = 0; y < 40; ++y) EXPECT_EQ(At(20, y), (Pixel{255, 255, 255}));
}

TEST_F(ToolKit, CommandsOfAMenuAreFound) {
    const MenuRef menu = host->LoadNamedMenu("kTestMenu");
    for (const int32_t command : {7, 8, 9}) EXPECT_TRUE(AddCommandMenuItem(menu, "Item", {}, command, 0));
    int32_t index;
    EXPECT_TRUE(FindMenuItemByCommand(menu, 9, &index));
    EXPECT_EQ(index, 3);
    EXPECT_FALSE(FindMenuItemByCommand(menu, 10, &index));
    EXPECT_EQ(index, 0);
    host->DisposeMenu(menu);
}

TEST_F(ToolKit, RectanglesMoveAndGrow) {
    ShortRect rect{10, 20, 30, 50};
    MoveRectTo(&rect, 1, 2);
    EXPECT_THAT((std::array{rect.top, rect.left, rect.bottom, rect.right}), ElementsAre(2, 1, 22, 31));
    FixedRect fixed{kFixedOne, kFixedOne, 3 * kFixedOne, 5 * kFixedOne};
    ScaleRectSize(&fixed, kFixedOne / 2, 2 * kFixedOne);
    EXPECT_THAT((std::array{fixed.top, fixed.left, fixed.bottom, fixed.right}),
                ElementsAre(kFixedOne, kFixedOne, 5 * kFixedOne, 3 * kFixedOne));
}

TEST_F(ToolKit, TextsMatch) {
    const struct {
        const char *pattern, *text;
        bool keepCase, sameLength, matches;
    } cases[] = {{"ring", "A STRING", false, false, true},
                 {"ring", "A STRING", true, false, false},
                 {"ring", "String", true, false, true},
                 {"ring", "String", true, true, false},
                 {"aab", "aaab", true, false, true},
                 {"", "String", false, false, false},
                 {"", "", false, true, false},
                 {"longer", "long", false, false, false}};
    for (const auto& [pattern, text, keepCase, sameLength, matches] : cases)
        EXPECT_EQ(MatchText(pattern, text, keepCase, sameLength), matches) << pattern << " in " << text;
}

TEST_F(ToolKit, TheCheckerboardLiesTheSameInEveryPart) {
    PreviewPixelMap whole{}, part{};
    ASSERT_EQ(AllocatePixelMap(&whole, {0, 0, 64, 48}, kRgbMode), kNoError);
    ASSERT_EQ(AllocatePixelMap(&part, {0, 0, 64, 48}, kRgbMode), kNoError);
    EXPECT_EQ(part.rowBytes, 48);
    EXPECT_EQ(part.planeBytes, 64 * 48);
    std::memset(part.baseAddr, 1, 3 * 64 * 48);
    FillCheckerboard(&whole, whole.bounds, 255, 224);
    FillCheckerboard(&part, {3, 5, 80, 20}, 255, 224);
    for (int plane = 0; plane < 3; ++plane)
        for (int row = 0; row < 64; ++row)
            for (int column = 0; column < 48; ++column) {
                const int at = plane * 64 * 48 + row * 48 + column;
                const bool isIn = row >= 3 && column >= 5 && column < 20;
                ASSERT_EQ(whole.baseAddr[at], (row / 8 % 2 == column / 8 % 2) ? 224 : 255);
                ASSERT_EQ(part.baseAddr[at], isIn ? whole.baseAddr[at] : 1) << row << ' ' << column;
            }
    DisposePixelMap(&whole);
    DisposePixelMap(&part);
}

TEST_F(ToolKit, TheViewDrawsIntoAPixelMap) {
    host->NewDocumentOfKind(kDocumentIllustration);
    PreviewPixelMap map{};
    ASSERT_EQ(AllocatePixelMap(&map, {0, 0, 20, 30}, kRgbMode), kNoError);
    FillCheckerboard(&map, map.bounds, 255, 224);
    uint8_t levels[] = {90, 30};
    const PSPixelMap gray{1, {0, 0, 1, 2}, kGrayMode, 2, 1, 2, levels};
    ImageRef image;
    ASSERT_EQ(ImageDocFromPixelMap(gray, nullptr, true, &image), kNoError);
    {
        const PixelMapDrawing drawing(map);
        ASSERT_EQ(drawing.status, kNoError);
        DrawImageInRect(image, {}, {5 * kFixedOne, 10 * kFixedOne, 15 * kFixedOne, 20 * kFixedOne});
    }
    const auto at = [&](int32_t row, int32_t column) { return map.baseAddr[row * map.rowBytes + column]; };
    for (int32_t column = 10; column < 20; ++column)
        EXPECT_EQ(at(10, column), column < 15 ? 90 : 30) << "the pixels are seen";
    EXPECT_EQ(at(2, 2), 224) << "what was there stays";
    EXPECT_EQ(at(10, 2), 255);
    hostGlobals->hostServices->imageDocs->DisposeImageDoc(image);
    DisposePixelMap(&map);
}

TEST_F(ToolKit, AnImageIsMadeOfAPixelMap) {
    constexpr int32_t kRowBytes = 300, kPlaneBytes = 300 * 200, kTop = 10, kLeft = 20, kHeight = 150,
                      kWidth = 260;
    std::vector<uint8_t> pixels(4 * kPlaneBytes);
    for (size_t i = 0; i < pixels.size(); ++i) pixels[i] = uint8_t(i * 7 / 3);
    PSPixelMap map{
        1, {kTop, kLeft, kTop + kHeight, kLeft + kWidth}, kRgbMode, kRowBytes, 1, kPlaneBytes, pixels.data()};
    PSPixelMap mask = map;
    mask.baseAddr += 3 * kPlaneBytes;

    for (const bool relative : {false, true}) {
        ImageRef image;
        ASSERT_EQ(ImageDocFromPixelMap(map, &mask, relative, &image), kNoError);
        const ImageDocSuite& images = *hostGlobals->hostServices->imageDocs;
        EXPECT_EQ(CheckImageResolution(image), kNoError);
        std::vector<uint8_t> found(kHeight * kWidth);
        for (int plane = 0; plane < 4; ++plane) {
            ASSERT_EQ(CopyChannelRect(images.GetImageDocChannel(image, plane), {0, 0, kHeight, kWidth},
                                      found.data(), kFromChannel),
                      kNoError);
            const int top = relative && plane < 3 ? 0 : kTop, left = relative && plane < 3 ? 0 : kLeft;
            for (int row = 0; row < kHeight; ++row)
                for (int column = 0; column < kWidth; ++column)
                    ASSERT_EQ(found[size_t(row * kWidth + column)],
                              pixels[size_t(plane * kPlaneBytes + (row + top) * kRowBytes + column + left)])
                        << plane << ": " << row << ' ' << column;
        }
        images.SetImageDocVResolution(image, 0);
        EXPECT_EQ(CheckImageResolution(image), kResolutionUnknown);
        images.DisposeImageDoc(image);
    }

    // Bits: the left column lies within a byte.
    const uint8_t bits[] = {0b00001101, 0b10000000};
    ImageRef image;
    const PSPixelMap bitMap{1, {0, 4, 1, 10}, kBitmapMode, 2, 1, 0, const_cast<uint8_t*>(bits)};
    ASSERT_EQ(ImageDocFromPixelMap(bitMap, nullptr, false, &image), kNoError);
    uint8_t found = 0;
    const PixelRect all{0, 0, 1, 6};
    hostGlobals->hostServices->channels->ReadChannelBits(
        hostGlobals->hostServices->imageDocs->GetImageDocChannel(image, 0), &all, &found, 1, 0);
    EXPECT_EQ(found & 0b11111100, 0b11011000);
    hostGlobals->hostServices->imageDocs->DisposeImageDoc(image);
}

TEST_F(ToolKit, BlocksThatAreLeftAreListed) {
    Block<char> blocks[3];
    for (int i = 0; i < 3; ++i) {
        host->NewBlock(&blocks[i], 1);
        AddLeakRecord(blocks[i], i, "Source.cpp");
    }
    int32_t index;
    RemoveLeakRecord(blocks[0]);
    RemoveLeakRecord(blocks[0]);
    EXPECT_FALSE(FindLeakRecord(blocks[0], &index));
    ASSERT_TRUE(FindLeakRecord(blocks[2], &index));
    EXPECT_EQ(index, 1);
    EXPECT_EQ(FindLeakRecord(blocks[2], &index)->line, 2);
    ReportLeaks();
    EXPECT_FALSE(FindLeakRecord(blocks[2], &index));
    for (const Block<char> block : blocks) host->DisposeBlock(block);
}
