// The Image Object Content Architecture, function set 10: pictures in black and white as a list of fields,
// which may lie within the records of a document.
#include "Platform/Imaging/Bytes.h"
#include "Platform/Imaging/Fax.h"

namespace {
constexpr uint8_t kRecordMark = 0x5A;
constexpr uint32_t kPictureData = 0xD3EEFB;

// The first byte of a field's name says whether it has two.
enum Field : uint32_t {
    kBeginSegment = 0x70,
    kEndSegment = 0x71,
    kBeginImage = 0x91,
    kEndImage = 0x93,
    kImageSize = 0x94,
    kEncoding = 0x95,
    kPixelSize = 0x96,
    kLongFields = 0xFE,
    kImageData = 0xFE92,
};

// What the records of pictures hold, one after the other.
std::vector<uint8_t> PictureDataIn(FileBytes bytes) {
    std::vector<uint8_t> data;
    ByteReader reader(bytes);
    while (reader.Left() > 0 && reader.Byte() == kRecordMark) {
        constexpr size_t kIntroducerBytes = 8;
        const size_t length = reader.BigShort();
        if (length < kIntroducerBytes) throw ImagingError{kImagingDamaged};
        const uint32_t high = reader.Byte(), kind = high << 16 | reader.BigShort();
        reader.Take(3);
        const FileBytes content = reader.Take(length - kIntroducerBytes);
        if (kind == kPictureData) data.insert(data.end(), content.begin(), content.end());
    }
    return data;
}

void ReadSize(ByteReader field, FaxPage& page) {
    const double unitsPerInch = field.Byte() == 1 ? 10 / 2.54 : 10; // it counts dots on ten of them
    page.across = field.BigShort() / unitsPerInch;
    page.down = field.BigShort() / unitsPerInch;
    page.width = field.BigShort();
    page.height = field.BigShort();
}

FaxPage::Coding CodingOf(uint8_t number, FaxPage& page) {
    page.hasTwoDimensions = number == 0x81;
    switch (number) {
    case 0x03:
        return FaxPage::kPlainBits;
    case 0x80:
    case 0x81:
        return FaxPage::kGroup3;
    case 0x82:
        return FaxPage::kGroup4;
    default:
        throw ImagingError{kImagingUnsupportedCoding};
    }
}
} // namespace

bool IsIoca(FileBytes bytes) {
    if (bytes.size() < 16) return false;
    if (bytes[0] == kRecordMark) return bytes[3] == kPictureData >> 16;
    const size_t next = 2 + size_t(bytes[1]);
    return bytes[0] == kBeginSegment && next + 1 < bytes.size() && bytes[next] == kBeginImage &&
           bytes[next + 1] == 1;
}

std::unique_ptr<PictureSource> ReadIoca(FileBytes bytes) {
    std::vector<uint8_t> unwrapped, codes;
    if (!bytes.empty() && bytes[0] == kRecordMark) bytes = unwrapped = PictureDataIn(bytes);
    FaxPage page;
    page.coding = FaxPage::kPlainBits;
    ByteReader reader(bytes);
    for (uint32_t kind = 0; kind != kEndImage && kind != kEndSegment && reader.Left() > 0;) {
        kind = reader.Byte();
        const bool isLong = kind == kLongFields;
        if (isLong) kind = kind << 8 | reader.Byte();
        const FileBytes content = reader.Take(isLong ? reader.BigShort() : reader.Byte());
        ByteReader field(content);
        if (kind == kImageSize) ReadSize(field, page);
        if (kind == kEncoding) page.coding = CodingOf(field.Byte(), page);
        if (kind == kPixelSize && field.Byte() != 1) throw ImagingError{kImagingUnsupportedBits};
        if (kind == kImageData) codes.insert(codes.end(), content.begin(), content.end());
    }
    return ReadFaxPage(page, codes);
}
