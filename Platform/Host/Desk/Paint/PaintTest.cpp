#include "Platform/Host/Desk/Paint/Paint.h"
#include "Core/API/HostServices.h"
#include "Core/API/Input.h"
#include "Platform/Host/BuildTables.h"
#include "Platform/Host/Desk/Paint/PixelChange.h"
#include "Platform/Host/Desk/Paint/Selection.h"
#include "Platform/Host/Desk/Paint/StrokeRun.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Suites.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"
#include "Platform/Host/Ground/Undo/Undo.h"
#include "Platform/Windows/User/Person.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <numeric>

namespace {
class Paint : public testing::Test {
protected:
    Paint() {
        BuildTables();
        const void* suite = nullptr;
        GetBasicSuite()->AcquireSuite("KTR ZV PESession Suite", 1, &suite);
        session = static_cast<const PaintSessionSuite*>(suite);
    }
    ~Paint() override { ResetHostState(); }

    // Each pixel has a value of its own in its tile.
    void Open(ImageMode mode, int32_t height, int32_t width, bool withMask = false) {
        ASSERT_EQ(NewImageDoc(mode, height, width, withMask, &image), kNoError);
        std::vector<uint8_t> pixels(size_t(height * width));
        for (size_t i = 0; i < pixels.size(); ++i) pixels[i] = uint8_t(i * 3 + i / size_t(width));
        for (int32_t i = 0; i < image->channelCount; ++i)
            FindChannel(image->channels[i].channel)->Write({0, 0, height, width}, pixels.data(), width, 1);
        if (withMask) MaskChannelOf(image)->Fill(255);
        document = OpenPaintDocument(image);
        EditPaintDocument(document);
    }
    uint8_t At(int32_t row, int32_t column, int32_t channel = 0) {
        return FindChannel(image->channels[channel].channel)->PixelAt(row, column);
    }
    ImageDocInfo& Info() { return FindPaintDocument(document)->info; }

    void Commit(Status (*change)(DocumentRef, AnyBlock*)) {
        PaintChangeRef opened;
        AnyBlock step;
        ASSERT_EQ(PaintUtils().BeginPaintChange(&opened), kNoError);
        ASSERT_EQ(change(document, &step), kNoError);
        ASSERT_EQ(PaintUtils().CommitPaintChange(opened, step), kNoError);
    }
    void Select(const ShortRect& rect) {
        PaintChangeRef opened;
        AnyBlock step;
        PaintUtils().BeginPaintChange(&opened);
        ASSERT_EQ(session->CommitRectSelection(document, &rect, &step), kNoError);
        PaintUtils().CommitPaintChange(opened, step);
    }

    const PaintSessionSuite* session;
    ImageRef image;
    DocumentRef document;
};

// A tool that raises the coverage under its brush to full, and at the end blends the colour in through it.
struct Dabs {
    std::vector<std::pair<int, int>> places;
    ShortRect touched{};
    std::vector<int16_t> selectors;
} dabs;

void PaintTile(FilterRecord& record, const ShortRect& tile, bool blend) {
    FilterHostExtension& extension = *record.hostProc;
    extension.paintRect = tile;
    record.inRect = record.outRect = blend ? tile : ShortRect{};
    ASSERT_EQ(record.advanceState(), kNoError);
    for (int32_t y = tile.top; y < tile.bottom; ++y) {
        for (int32_t x = tile.left; x < tile.right; ++x) {
            const int32_t place = (y - tile.top) * extension.paintRowBytes + x - tile.left;
            if (!blend) {
                extension.paintData[place] = 255;
            } else if (extension.paintData[place]) {
                record.outData[(y - tile.top) * record.outRowBytes + x - tile.left] = record.foreColor[0];
            }
        }
    }
}

void DabEntry(int16_t selector, FilterRecord* record, void** data, Status* result) {
    EXPECT_EQ(*data, &dabs);
    if (dabs.selectors.empty() || dabs.selectors.back() != selector) dabs.selectors.push_back(selector);
    FilterHostExtension& extension = *record->hostProc;
    if (selector == kFilterSelectorPrepare) extension.usesCoverage = true;
    if (selector == kPaintSelectorStrokeStep) {
        const int row = extension.pointerV >> 16, column = extension.pointerH >> 16;
        dabs.places.push_back({row, column});
        PaintTile(*record, {int16_t(row), int16_t(column), int16_t(row + 1), int16_t(column + 1)}, false);
    }
    if (selector == kPaintSelectorStrokeEnd) PaintTile(*record, record->filterRect, true);
    *result = kNoError;
}
} // namespace

TEST_F(Paint, SelectionsChangeWithUndo) {
    Open(kGrayMode, 200, 300);
    EXPECT_FALSE(session->HasSelection(document));
    Select({10, 20, 150, 160});
    EXPECT_TRUE(session->HasSelection(document));
    EXPECT_EQ(Info().selectionBounds.right, 160);
    Commit(session->InvertPixelSelection);
    EXPECT_EQ(Info().selectionBounds.right, 300);
    const Channel* selection = FindChannel(Info().selectionChannel);
    EXPECT_EQ(selection->PixelAt(10, 20), 0);
    EXPECT_EQ(selection->PixelAt(9, 20), 255);
    Commit(session->CommitEmptySelection);
    EXPECT_EQ(Info().selectionKind, kSelectionNone);
    Undo();
    Undo();
    EXPECT_EQ(Info().selectionBounds.right, 160);
    EXPECT_TRUE(Info().selectionIsRect);
    Redo();
    EXPECT_EQ(Info().selectionBounds.right, 300);
    Undo();
    Undo();
    EXPECT_FALSE(session->HasSelection(document));
}

TEST_F(Paint, NewMasksCombineWithTheSelection) {
    Open(kGrayMode, 130, 130);
    Select({0, 0, 130, 64});
    FindChannel(Info().selectionChannel)->FillRect({0, 0, 1, 1}, 100);
    struct Case {
        SelectionCombination operation;
        bool invert;
        uint8_t faint, both, onlySelected, onlyNew, neither;
    };
    // The new mask covers the columns from 32 to 96, and the faint pixel at 60.
    const Case cases[] = {{kCombineReplace, false, 60, 255, 0, 255, 0},
                          {kCombineAdd, false, 100, 255, 255, 255, 0},
                          {kCombineIntersect, false, 60, 255, 0, 0, 0},
                          {kCombineIntersect, true, 100, 0, 255, 0, 0}};
    for (const Case& test : cases) {
        auto made = std::make_unique<Channel>(130, 130, 8);
        made->FillRect({0, 32, 130, 96}, 255);
        made->FillRect({0, 0, 1, 1}, 60);
        const ChannelRef mask = AddChannel(std::move(made));
        const SelectionCombineRecord record = {test.operation, test.invert, mask, Info().selectionChannel};
        for (int32_t tile = 1; tile <= 4; ++tile)
            ASSERT_EQ(PaintUtils().CombineSelectionTile(&record, tile), kNoError);
        const Channel& result = *FindChannel(mask);
        EXPECT_EQ(result.PixelAt(0, 0), test.faint);
        EXPECT_EQ(result.PixelAt(129, 40), test.both);
        EXPECT_EQ(result.PixelAt(129, 10), test.onlySelected);
        EXPECT_EQ(result.PixelAt(50, 80), test.onlyNew);
        EXPECT_EQ(result.PixelAt(50, 129), test.neither);
    }
}

TEST_F(Paint, SelectedPixelsMoveAndLeaveTheBackground) {
    Open(kRgbMode, 100, 100);
    const uint8_t moved = At(10, 10, 1), under = At(30, 30, 1), outside = At(9, 10, 1);
    Select({10, 10, 20, 20});
    ASSERT_EQ(MoveSelection(document, 25, 85), kNoError);
    EXPECT_EQ(At(10, 10, 1), 255);
    EXPECT_EQ(At(9, 10, 1), outside);
    EXPECT_EQ(At(35, 95, 1), moved);
    EXPECT_EQ(Info().selectionBounds.left, 95);
    EXPECT_EQ(Info().selectionBounds.right, 100); // the rest is beyond the edge
    Undo();
    EXPECT_EQ(At(10, 10, 1), moved);
    EXPECT_EQ(At(30, 30, 1), under);
    EXPECT_EQ(Info().selectionBounds.left, 10);
    Redo();
    EXPECT_EQ(At(35, 95, 1), moved);
}

TEST_F(Paint, PixelsMovedAgainGiveBackWhatTheyCovered) {
    Open(kRgbMode, 100, 100);
    const auto picture = [&] {
        std::vector<uint8_t> bytes;
        for (int row = 0; row < 100; ++row)
            for (int column = 0; column < 100; ++column) bytes.push_back(At(row, column, 1));
        bytes.push_back(uint8_t(Info().selectionBounds.left));
        return bytes;
    };
    Select({10, 10, 20, 20});
    std::vector<std::vector<uint8_t>> states{picture()};
    const uint8_t moved = At(12, 12, 1), under = At(32, 32, 1);
    for (const ShortPoint by : {ShortPoint{20, 20}, {10, 65}, {-5, -30}}) { // the second goes over the edge
        ASSERT_EQ(MoveSelection(document, by.v, by.h), kNoError);
        states.push_back(picture());
    }
    EXPECT_EQ(At(32, 32, 1), under);
    EXPECT_EQ(At(37, 67, 1), moved);
    EXPECT_EQ(Info().selectionBounds.right, 75);
    for (int i = 2; i >= 0; --i) EXPECT_TRUE(Undo() && picture() == states[size_t(i)]) << i;
    for (int i = 1; i <= 3; ++i) EXPECT_TRUE(Redo() && picture() == states[size_t(i)]) << i;

    // Once the picture has changed, they are part of it.
    Select({0, 0, 5, 5});
    Select({35, 65, 45, 75});
    ASSERT_EQ(MoveSelection(document, 20, 0), kNoError);
    EXPECT_EQ(At(37, 67, 1), 255);

    // Until that is undone.
    while (picture() != states[1]) ASSERT_TRUE(Undo());
    ASSERT_EQ(MoveSelection(document, 10, 65), kNoError);
    EXPECT_EQ(picture(), states[2]);
}

TEST_F(Paint, CutPixelsArePastedInAnotherMode) {
    Open(kRgbMode, 60, 60, true);
    Select({10, 10, 20, 20});
    const uint8_t color[] = {At(12, 12, 0), At(12, 12, 1), At(12, 12, 2)};
    ASSERT_EQ(CutSelection(), kNoError);
    EXPECT_EQ(At(12, 12, 3), 0); // transparent, and white under it
    EXPECT_EQ(At(12, 12, 0), 255);
    EXPECT_EQ(At(9, 12, 3), 255);

    Open(kGrayMode, 40, 40);
    Select({0, 0, 15, 20});
    ASSERT_EQ(host->PasteIntoSelection(), kNoError);
    EXPECT_TRUE(session->IsSelectionFloating(document));
    const uint8_t before = At(5, 12), below = At(16, 12);
    Commit(session->DefloatSelection);
    EXPECT_EQ(At(4, 7), (77 * color[0] + 150 * color[1] + 28 * color[2]) / 255);
    EXPECT_NE(At(5, 12), before);
    EXPECT_EQ(At(16, 12), below);
    Undo();
    EXPECT_EQ(At(5, 12), before);
}

TEST_F(Paint, StrokesStepFromPixelToPixelAndBuildUpCoverage) {
    Open(kGrayMode, 200, 200);
    Select({0, 0, 200, 132});
    const uint8_t untouched = At(50, 135), before = At(50, 125);
    dabs = {};
    person::QueuePress({{}, 120, 50});
    person::QueueMove({{}, 135, 50}, 0);
    person::QueueMove({{}, 135, 47}, 0);
    person::QueueRelease({{}, 135, 47});
    IsMouseButtonDown();
    ReplacedPixels replaced;
    ASSERT_EQ(StrokeRun(document, DabEntry, &dabs, {}).Run(replaced), kNoError);
    RecordPixelChange(document, std::move(replaced));
    const std::vector<int16_t> selectors = {2, 3, 24, 25, 28, 5};
    EXPECT_EQ(dabs.selectors, selectors);
    ASSERT_EQ(dabs.places.size(), 1u + 15 + 3);
    EXPECT_EQ(dabs.places[7], std::make_pair(50, 127));
    EXPECT_EQ(dabs.places.back(), std::make_pair(47, 135));
    EXPECT_EQ(At(50, 125), 0);
    EXPECT_EQ(At(50, 131), 0);
    EXPECT_EQ(At(50, 135), untouched); // not selected
    EXPECT_NE(At(49, 125), 0);
    Undo();
    EXPECT_EQ(At(50, 125), before);
}

// The mouse is pressed at the first point, and goes on as the tool asks for it.
static bool DragPaintTool(DocumentRef document, const std::vector<StrokePoint>& points,
                          int16_t modifiers = 0) {
    const auto place = [](const StrokePoint& point) { return person::Place{{}, point.h, point.v}; };
    person::QueuePress(place(points.front()));
    for (const StrokePoint& point : points) person::QueueMove(place(point), 0);
    person::QueueRelease(place(points.back()));
    IsMouseButtonDown();
    const bool isTaken = BeginPaintDrag(document, modifiers);
    person::Work(); // what the tool didn't wait for would reach the next test
    return isTaken;
}

TEST_F(Paint, AToolFollowsTheMouseAndMayLeaveThePressToTheHost) {
    Open(kGrayMode, 60, 60);
    const ListenerProc tracker = [](ListenerRef, void*, uint32_t message, void* params) -> uint8_t {
        if (message != kMsgPaintBegin) return 0;
        const PaintBegin& begin = *static_cast<PaintBegin*>(params);
        if (begin.modifiers == kOptionKey) return 0;
        ZVFixedPoint last{};
        int32_t eventWord = 0;
        while (IsMouseStillDown()) begin.session->GetPaintMousePosition(begin.document, &last, &eventWord);
        const ShortRect rect = {int16_t(begin.point.v >> 16), int16_t(begin.point.h >> 16),
                                int16_t(last.v >> 16), int16_t(last.h >> 16)};
        AnyBlock step;
        PaintChangeRef change;
        begin.utils->BeginPaintChange(&change);
        begin.session->CommitRectSelection(begin.document, &rect, &step);
        begin.utils->CommitPaintChange(change, step);
        return 1;
    };
    const ListenerRef tool = host->NewPaintTool(1, FourCC("test"), 1, tracker, sizeof(ToolHeader));
    SelectTool(tool);
    EXPECT_TRUE(DragPaintTool(document, {{5, 6}, {30, 30}, {15, 26}}));
    EXPECT_EQ(Info().selectionBounds.bottom, 15);
    EXPECT_EQ(Info().selectionBounds.right, 26);
    const uint8_t moved = At(5, 6);
    EXPECT_FALSE(DragPaintTool(document, {{10, 10}, {12, 15}}, kOptionKey));
    EXPECT_EQ(At(7, 11), moved);
    EXPECT_EQ(Info().selectionBounds.top, 7);
}
