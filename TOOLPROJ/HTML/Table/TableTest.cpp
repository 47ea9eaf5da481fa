#include "TOOLPROJ/HTML/Table/Grid.h"
#include "TOOLPROJ/HTML/Table/Regions.h"

#include <gmock/gmock.h>
#include <random>

namespace {
// Row by row, as "kind width x height" with the spans that are more than 1.
std::string TableOf(std::vector<TableCellRecord> cells) {
    int32_t width = 100, height = 100;
    if (!LayOutTableGrid(cells, width, height)) return "none";
    std::string text;
    uint32_t row = cells[0].firstRow;
    for (const TableCellRecord& cell : cells) {
        if (std::exchange(row, cell.firstRow) != cell.firstRow) text += "/ ";
        text += cell.flags & kTextCell     ? 'T'
                : cell.flags & kImageCell  ? 'I'
                : cell.flags & kFillerCell ? 'f'
                                           : 's';
        text += std::to_string(cell.width) + 'x' + std::to_string(cell.height);
        if (cell.lastColumn > cell.firstColumn)
            text += 'c' + std::to_string(cell.lastColumn - cell.firstColumn + 1);
        if (cell.lastRow > cell.firstRow) text += 'r' + std::to_string(cell.lastRow - cell.firstRow + 1);
        text += ' ';
    }
    return text + "= " + std::to_string(width) + 'x' + std::to_string(height);
}

TableCellRecord Cell(int32_t x, int32_t y, int32_t width, int32_t height, uint16_t flags = kImageCell) {
    return {.x = x, .y = y, .width = width, .height = height, .flags = flags};
}

TEST(TableGrid, LaysCellsOut) {
    constexpr uint16_t kLeft = kTextCell | kLeftAlignedCell, kRight = kTextCell | kRightAlignedCell;
    const std::pair<std::vector<TableCellRecord>, const char*> cases[] = {
        {{}, "none"},
        {{Cell(0, 0, 100, 100)}, "I100x100 = 100x100"},
        {{Cell(0, 40, 30, 60), Cell(30, 40, 70, 60)}, "f30x40 f70x40 / I30x60 I70x60 = 100x100"},
        {{Cell(10, 10, 20, 20, kLeft)}, "f10x10 f90x10 / f10x90 T90x90 = 100x100"},
        {{Cell(10, 10, 20, 20, kRight)}, "f30x10 f70x10 / T30x90 f70x90 = 100x100"},
        {{Cell(0, 0, 20, 100, kLeft | kFixedCell)}, "f20x1 f80x1 / T20x100 f80x100 = 100x101"},
        {{Cell(0, 0, 50, 100, kLeft), Cell(50, 60, 50, 40)},
         "s1x1 f50x1 f50x1 / s1x60 T50x100r2 f50x60 / s1x40 I50x40 = 101x101"},
        {{Cell(-5, -5, 105, 105), Cell(100, 0, 0, 100)}, "I100x100 = 100x100"},
    };
    for (const auto& [cells, table] : cases) EXPECT_EQ(TableOf(cells), table);
}

TEST(TableGrid, CoversThePageOnceWithMoreFillersThanSixteenBitsCount) {
    std::vector<TableCellRecord> cells;
    for (int32_t y = 1; y < 400; y += 2)
        for (int32_t x = 1; x < 400; x += 2) cells.push_back(Cell(x, y, 1, 1));
    int32_t width = 401, height = 401, area = 0;
    ASSERT_TRUE(LayOutTableGrid(cells, width, height));
    for (const TableCellRecord& cell : cells) area += cell.width * cell.height;
    EXPECT_EQ(area, width * height);
}

TEST(PictureRegions, TakeTheShorterCuts) {
    Rectangles regions;
    BuildPictureRegions({{0, 0, 100, 1000}}, {{25, 450, 75, 550}}, regions);
    EXPECT_THAT(regions, testing::ElementsAre(
                             testing::FieldsAre(0, 0, 100, 450), testing::FieldsAre(0, 550, 100, 1000),
                             testing::FieldsAre(0, 450, 25, 550), testing::FieldsAre(75, 450, 100, 550)));
}

TEST(PictureRegions, CoverWhatIsDrawnOnceAndNoElement) {
    std::mt19937 random;
    for (int round = 0; round < 30; ++round) {
        Rectangles drawn(14), elements(3), regions;
        for (Rectangles* list : {&drawn, &elements})
            for (FixedRect& each : *list) {
                const auto top = Fixed(random() % 30), left = Fixed(random() % 30);
                each = {top, left, top + 1 + Fixed(random() % 9), left + 1 + Fixed(random() % 9)};
            }
        BuildPictureRegions(drawn, elements, regions);
        KeepCoveringRegions(regions, drawn);
        for (Fixed place = 0; place < 40 * 40; ++place) {
            const auto count = [point = FixedRect{place / 40, place % 40, place / 40 + 1, place % 40 + 1}](
                                   const Rectangles& list) {
                return std::ranges::count_if(
                    list, [&](const FixedRect& each) { return RectsOverlap(each, point); });
            };
            ASSERT_LE(count(regions), count(elements) ? 0 : 1);
            ASSERT_GE(count(regions), count(drawn) && !count(elements));
        }
    }
}
} // namespace
