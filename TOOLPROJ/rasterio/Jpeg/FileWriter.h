// Puts a JFIF file together.
#pragma once

#include "TOOLPROJ/rasterio/Export/ByteWriter.h"
#include "TOOLPROJ/rasterio/Jpeg/Scans.h"

class JpegFileWriter {
public:
    // The parts tell how large the file becomes.
    JpegFileWriter(const JpegFrame& frame, const JpegHuffmanTables& tables, std::span<const JpegPart> parts);

    // What EncodePart made of each part, in their order.
    void Add(const JpegPart& part, std::span<const uint8_t> bytes);
    std::vector<uint8_t> Finish();

private:
    void EndScan();
    void AddToLastByte(uint32_t bits);

    const JpegFrame& frame;
    const JpegHuffmanTables& tables;
    ByteWriter file{true};
    bool hasAcTable = false;
    int bitsInLastByte = 0; // 0 when it is full
};
