// The segments of a JFIF file.
#include "TOOLPROJ/rasterio/Export/ByteWriter.h"
#include "TOOLPROJ/rasterio/Jpeg/Scans.h"

#include <algorithm>

namespace {
enum Marker : uint16_t {
    kBaselineFrame = 0xFFC0,
    kProgressiveFrame = 0xFFC2,
    kHuffmanTable = 0xFFC4,
    kStartOfImage = 0xFFD8,
    kEndOfImage = 0xFFD9,
    kStartOfScan = 0xFFDA,
    kQuantTables = 0xFFDB,
    kJfifHeader = 0xFFE0,
    kColorHeader = 0xFFEE,
};

void BeginSegment(ByteWriter& file, Marker marker, size_t contentBytes) {
    file.Short(marker);
    file.Short(uint32_t(contentBytes + 2));
}

void WriteJfifHeader(ByteWriter& file, const JpegFrame& frame) {
    constexpr uint32_t kVersion = 0x0102, kDotsPerInch = 1, kNoThumbnail = 0;
    BeginSegment(file, kJfifHeader, 14);
    file.Text("JFIF");
    file.Byte(0);
    file.Short(kVersion);
    file.Byte(kDotsPerInch);
    file.Short(uint32_t(frame.horizontalDensity));
    file.Short(uint32_t(frame.verticalDensity));
    file.Short(kNoThumbnail);
}

// Tells readers that the four components are inks as they are, with 255 for none.
void WriteColorHeader(ByteWriter& file) {
    constexpr uint32_t kVersion = 100, kNoFlags = 0, kNoTransform = 0;
    BeginSegment(file, kColorHeader, 12);
    file.Text("Adobe");
    file.Short(kVersion);
    file.Long(kNoFlags);
    file.Byte(kNoTransform);
}

void WriteQuantTables(ByteWriter& file, const JpegFrame& frame) {
    const uint8_t first = frame.components.front().tableId, last = frame.components.back().tableId;
    BeginSegment(file, kQuantTables, size_t(65 * (last - first + 1)));
    for (uint32_t id = first; id <= last; ++id) {
        file.Byte(id);
        for (const uint8_t place : kZigZag) file.Byte(uint32_t(frame.quantTables[id][place]));
    }
}

void WriteFrameHeader(ByteWriter& file, const JpegFrame& frame) {
    constexpr uint32_t kPrecision = 8;
    BeginSegment(file, frame.isProgressive ? kProgressiveFrame : kBaselineFrame,
                 6 + 3 * frame.components.size());
    file.Byte(kPrecision);
    file.Short(uint32_t(frame.height));
    file.Short(uint32_t(frame.width));
    file.Byte(uint32_t(frame.components.size()));
    uint32_t id = 0;
    for (const JpegComponent& component : frame.components) {
        file.Byte(++id);
        file.Byte(uint32_t(component.factor << 4 | component.factor));
        file.Byte(component.tableId);
    }
}

// Its number is both its class and its id.
void WriteHuffmanTable(ByteWriter& file, const JpegHuffmanTables& tables, size_t number) {
    const JpegHuffmanTable& table = tables[number];
    BeginSegment(file, kHuffmanTable, 17 + table.order.size());
    file.Byte(uint32_t(number << 4 | number));
    file.Bytes(table.codesOfLength);
    file.Bytes(table.order);
}

void WriteScan(ByteWriter& file, const JpegFrame& frame, const JpegScan& scan,
               const JpegHuffmanTables& tables) {
    constexpr uint32_t kNoApproximation = 0;
    const size_t count = scan.IsBand() ? 1 : frame.components.size();
    BeginSegment(file, kStartOfScan, 4 + 2 * count);
    file.Byte(uint32_t(count));
    for (size_t i = 0; i < count; ++i) {
        file.Byte(uint32_t(scan.component + i + 1));
        file.Byte(kDcTable << 4 | kAcTable);
    }
    file.Byte(uint32_t(scan.first));
    file.Byte(uint32_t(scan.last));
    file.Byte(kNoApproximation);
    EncodeScan(frame, scan, tables, file.bytes);
}
} // namespace

std::vector<uint8_t> WriteJpegFile(const JpegFrame& frame) {
    const std::vector<JpegScan> scans = BuildScans(frame);
    const JpegHuffmanTables tables = BuildHuffmanTables(frame, scans);
    ByteWriter file(true);
    file.Short(kStartOfImage);
    WriteJfifHeader(file, frame);
    if (frame.components.size() == 4) WriteColorHeader(file);
    WriteQuantTables(file, frame);
    WriteFrameHeader(file, frame);
    WriteHuffmanTable(file, tables, kDcTable);
    // The AC table comes before the first scan that needs it.
    const JpegScan* const firstAcScan = &scans[frame.isProgressive ? 1 : 0];
    for (const JpegScan& scan : scans) {
        if (&scan == firstAcScan) WriteHuffmanTable(file, tables, kAcTable);
        WriteScan(file, frame, scan, tables);
    }
    file.Short(kEndOfImage);
    return std::move(file.bytes);
}
