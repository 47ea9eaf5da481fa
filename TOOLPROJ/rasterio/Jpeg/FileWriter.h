// Puts a JFIF file together.
#pragma once

#include "TOOLPROJ/rasterio/Export/ByteWriter.h"
#include "TOOLPROJ/rasterio/Jpeg/Scans.h"

class JpegFileWriter {
public:
    JpegFileWriter(const JpegFrame& frame, const JpegHuffmanTables& tables);

    void Reserve(const std::vector<JpegPart>& parts) {
        size_t bytes = 4096;
        for (const JpegPart& part : parts) bytes += size_t(part.bits / 8 + part.bits / 256) + 64;
        file.bytes.reserve(bytes);
    }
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
