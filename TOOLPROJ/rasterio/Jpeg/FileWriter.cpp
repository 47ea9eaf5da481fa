#include "TOOLPROJ/rasterio/Jpeg/FileWriter.h"

#include <utility>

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

void BeginScan(ByteWriter& file, const JpegFrame& frame, const JpegScan& scan) {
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
}
} // namespace

JpegFileWriter::JpegFileWriter(const JpegFrame& frame, const JpegHuffmanTables& tables,
                               std::span<const JpegPart> parts)
    : frame(frame), tables(tables) {
    constexpr size_t kHeaders = 4096, kScanHeader = 16;
    size_t size = kHeaders;
    for (const JpegPart& part : parts) size += part.MostBytes() + kScanHeader;
    file.bytes.reserve(size); // to grow would copy it again and again
    file.Short(kStartOfImage);
    WriteJfifHeader(file, frame);
    if (frame.components.size() == 4) WriteColorHeader(file);
    WriteQuantTables(file, frame);
    WriteFrameHeader(file, frame);
    WriteHuffmanTable(file, tables, kDcTable);
}

void JpegFileWriter::Add(const JpegPart& part, std::span<const uint8_t> bytes) {
    if (part.bitsBefore == 0) {
        EndScan();
        if (part.scan.last > 0 && !std::exchange(hasAcTable, true)) WriteHuffmanTable(file, tables, kAcTable);
        BeginScan(file, frame, part.scan);
    } else if (bitsInLastByte > 0) {
        AddToLastByte(bytes.front());
        bytes = bytes.subspan(1);
    }
    file.Bytes(bytes);
    bitsInLastByte = int((part.bitsBefore + part.bits) % 8);
}

std::vector<uint8_t> JpegFileWriter::Finish() {
    EndScan();
    file.Short(kEndOfImage);
    return std::move(file.bytes);
}

// Fills its last byte with ones.
void JpegFileWriter::EndScan() {
    if (bitsInLastByte > 0) AddToLastByte(0xFF >> bitsInLastByte);
    bitsInLastByte = 0;
}

void JpegFileWriter::AddToLastByte(uint32_t bits) {
    file.bytes.back() |= uint8_t(bits);
    if (file.bytes.back() == 0xFF) file.Byte(0);
}
