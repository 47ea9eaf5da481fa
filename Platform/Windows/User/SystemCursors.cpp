#include "Platform/Windows/Gdi/Objects.h"
#include "Platform/Windows/User/Icons.h"

#include <algorithm>

namespace user {
namespace {
struct Drawing {
    WORD number;
    POINT hotSpot;
    std::vector<std::string> rows; // '#' is black and '.' white; what is behind shows through blanks
};

const Drawing kDrawings[] = {
    {32512, // an arrow
     {0, 0},
     {"#           ", "##          ", "#.#         ", "#..#        ", "#...#       ", "#....#      ",
      "#.....#     ", "#......#    ", "#.......#   ", "#........#  ", "#.........# ", "#......#####",
      "#...#..#    ", "#..##..#    ", "#.#  #..#   ", "##   #..#   ", "#     #..#  ", "      #..#  ",
      "       ##   "}},
    {32514, // an hourglass
     {6, 9},
     {"#############", "#...........#", "#############", " #.........# ", " #.........# ", " #.#.#.#.#.# ",
      " #..#.#.#..# ", "  #..#.#..#  ", "   #..#..#   ", "    #.#.#    ", "   #.....#   ", "  #...#...#  ",
      " #....#....# ", " #...#.#...# ", " #..#.#.#..# ", " #.#.#.#.#.# ", "#############", "#...........#",
      "#############"}},
};
} // namespace

std::unique_ptr<Icon> DrawSystemCursor(WORD number) {
    const auto found = std::ranges::find(kDrawings, number, &Drawing::number);
    const auto& [_, hotSpot, rows] = found == std::end(kDrawings) ? kDrawings[0] : *found;
    auto cursor = std::make_unique<Icon>();
    cursor->isCursor = true;
    cursor->hotSpot = hotSpot;
    cursor->width = int(rows[0].size());
    cursor->height = int(rows.size());
    // The upper half tells what stays as it is, the lower one what is white.
    const size_t rowBytes = size_t(gdi::RowBytes(cursor->width, 1, 2));
    std::vector<uint8_t> bits(2 * rows.size() * rowBytes);
    for (size_t y = 0; y < rows.size(); y++)
        for (size_t x = 0; x < rows[y].size(); x++) {
            const uint8_t bit = uint8_t(0x80 >> x % 8);
            if (rows[y][x] == ' ') bits[y * rowBytes + x / 8] |= bit;
            if (rows[y][x] == '.') bits[(rows.size() + y) * rowBytes + x / 8] |= bit;
        }
    cursor->mask = CreateBitmap(cursor->width, 2 * cursor->height, 1, 1, bits.data());
    return cursor;
}
} // namespace user
