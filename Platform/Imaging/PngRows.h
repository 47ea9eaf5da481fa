// The pixels of a PNG file, packed on all cores.
#pragma once

#include "Platform/Imaging/Formats.h"
#include "Platform/Windows/Kernel/ZlibPieces.h"

#include <functional>
#include <vector>

// Rows are packed in bands. Each begins where the one before ends in the file's one stream, and knows that
// one's last bytes, so nothing of the packing is lost.
class PngRows {
public:
    using Write = std::function<void(FileBytes)>; // the content of an IDAT chunk

    // A step is a pixel's bytes; 0 for rows that are better left unfiltered, as those with a palette.
    PngRows(size_t rowBytes, size_t rowCount, size_t step, Write write);

    void Add(const uint8_t* row); // as it lies in the file
    void Finish();

private:
    struct Band {
        size_t firstRow, rowCount;
        ZlibPiece piece;
    };
    uint8_t* Row(size_t number) { return rows.data() + number * (kMargin + rowBytes) + kMargin; }
    uint8_t* Filtered(size_t row) { return filtered.data() + kZlibWindow + row * (rowBytes + 1); }
    void Filter(const Band& band);
    void Pack(Band& band, bool isLast);
    void PackRows(bool isEnd);

    static constexpr size_t kMargin = 8; // zeros before each row, for what stands left of its first pixel

    const size_t rowBytes, step, rowsInBand, mostWaiting;
    const Write write;
    std::vector<uint8_t> rows;     // the one before the first, then those that wait
    std::vector<uint8_t> filtered; // what was packed latest, then the rows with their filters
    size_t waiting = 0;
    unsigned long sum = 1;
    bool hasBegun = false;
};
