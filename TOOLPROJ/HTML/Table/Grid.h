// Makes a table of cells that lie anywhere on a page. It works on whole pixels and knows nothing of HTML.
#pragma once

#include <cstdint>
#include <vector>

class CHtmlElement;

constexpr uint16_t kSpacerCell = 0x1; // of the column that fixes the heights of the rows
constexpr uint16_t kFillerCell = 0x2;
constexpr uint16_t kImageCell = 0x4;
constexpr uint16_t kTextCell =
    0x8; // grows into free space: downwards, and away from the side it is aligned to
constexpr uint16_t kWholeTextCell = 0x10, kLineCell = 0x20;
constexpr uint16_t kLeftAlignedCell = 0x40, kRightAlignedCell = 0x80;
constexpr uint16_t kFixedCell = 0x100; // never grows

struct TableCellRecord {
    int32_t x = 0, y = 0, width = 0, height = 0;
    // From 1; the spacer column, and a spacer row that was inserted, have 0.
    uint32_t firstColumn = 0, lastColumn = 0, firstRow = 0, lastRow = 0;
    uint16_t flags = 0;
    CHtmlElement* element = nullptr; // none for fillers and spacers
    int32_t border = 0;              // of the element, within the width and height
};

// Gives the cells their spans and sizes, adds fillers and spacers, and sorts all row by row. A cell that is
// left no place is taken out. The page's size, 0 when it doesn't count, becomes the table's. False without
// cells.
bool LayOutTableGrid(std::vector<TableCellRecord>& cells, int32_t& width, int32_t& height);
