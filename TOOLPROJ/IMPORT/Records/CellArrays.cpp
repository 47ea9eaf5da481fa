#include "TOOLPROJ/IMPORT/Records/CellArrays.h"

#include "TOOLPROJ/IMPORT/Records/StdMap.h"

namespace import {
namespace {
// Columns, rows and depth follow each other.
CCellArrayAtt SizeAt(const Record& record, size_t offset) {
    const int64_t depth = std::abs(int64_t(record.Int32(offset + 8)));
    return {record.Int32(offset + 4), record.Int32(offset), int32_t(std::min<int64_t>(depth, INT32_MAX))};
}

const CCellArrayAtt& Checked(const CCellArrayAtt& att) {
    if (!att.IsValid()) throw UnusableRecord();
    return att;
}

Cells CellsAt(const Record& record, const CCellArrayAtt& att, size_t depthOffset, size_t pixelsOffset) {
    Checked(att);
    const uint8_t* pixels = record.Int32(depthOffset) < 0 ? record.Get<const uint8_t*>(pixelsOffset)
                                                          : record.Bytes(pixelsOffset, att.ByteCount());
    if (!pixels) throw UnusableRecord();
    return {att, pixels};
}

std::unique_ptr<CImageCellArray> MakeImage(const Record& record, size_t corners, const CCellArrayAtt& att,
                                           const CoordMapping& mapping, const ColorTable& colors) {
    const auto corner = [&](size_t index) {
        return mapping.MapPoint(record.Point(corners + index * sizeof(StreamPoint)));
    };
    const gdp::CParallelogram place(corner(0), corner(1), corner(2));
    if (place.IsDegenerate()) throw UnusableRecord();
    auto image = std::make_unique<CImageCellArray>(place, att);
    image->ConvertCellArrayPixels(colors);
    return image;
}

// The image that a mask was sent for takes it.
void AttachMask(CPicture& picture, CImageCellArray& image) {
    const auto [cells, pixels] = std::exchange(picture.openImage.mask, {});
    if (!pixels.empty()) image.SetMask(cells, pixels.data());
}

void HandleRasterMask(CImport& importer, const Record& record) {
    const Cells cells = CellsAt(record, SizeAt(record, 20), 28, 32);
    if (cells.att.bitsPerPixel != 8) throw UnusableRecord();
    importer.Picture().openImage.mask = {cells.att, {cells.pixels, cells.pixels + cells.att.ByteCount()}};
}

void HandleCellArray(CImport& importer, const Record& record) {
    CPicture& picture = importer.Picture();
    if (picture.openImage.cells) {
        const Cells block = CellsOfArray(record);
        picture.openImage.cells->ReadCellArrayBlock(block.pixels, block.att);
    } else {
        const auto image = ReadWholeImage(record, picture.mapping, picture.colorTable);
        AttachMask(picture, *image);
        importer.AddObject(image->FlushCellArrayImage(), AttributeKind::kNone);
    }
}

void HandleTiledCellArrayBegin(CImport& importer, const Record& record) {
    CPicture& picture = importer.Picture();
    picture.openImage.cells = BeginTiledImage(record, picture.mapping, picture.colorTable);
    AttachMask(picture, *picture.openImage.cells);
}

void HandleTiledCellArrayEnd(CImport& importer, const Record&) {
    if (const auto image = std::move(importer.Picture().openImage.cells))
        importer.AddObject(image->FlushCellArrayImage(), AttributeKind::kNone);
}

void HandleColourTable(CImport& importer, const Record& record) {
    SetColorTable(record, importer.Picture().colorTable);
}

void HandlePatternTable(CImport& importer, const Record& record) {
    CCellArrayAtt att = SizeAt(record, 20);
    if (att.bitsPerPixel == 32767 || att.bitsPerPixel == 32768) att.bitsPerPixel = 0; // other ways to say so
    const Cells cells = CellsAt(record, att, 28, 32);
    importer.Picture().patternTable[record.Int32()] = {att, {cells.pixels, cells.pixels + att.ByteCount()}};
}

constexpr RecordEntry kEntries[] = {
    {kCellArray, HandleCellArray},
    {kGdpTiledCellArrayBegin, HandleTiledCellArrayBegin, kGdpTable},
    {kGdpTiledCellArrayEnd, HandleTiledCellArrayEnd, kGdpTable},
    {kRasterMask, HandleRasterMask},
    {kColourTable, HandleColourTable},
    {kPatternTable, HandlePatternTable},
};
} // namespace

const RecordEntries kCellArrayRecords = kEntries;

Cells CellsOfArray(const Record& cellArray) {
    return CellsAt(cellArray, SizeAt(cellArray, 88), 96, 102);
}

std::unique_ptr<CImageCellArray> ReadWholeImage(const Record& cellArray, const CoordMapping& mapping,
                                                const ColorTable& colors) {
    const Cells cells = CellsOfArray(cellArray);
    auto image = MakeImage(cellArray, Record::kPayload, cells.att, mapping, colors);
    image->ReadCellArrayPixels(cells.pixels);
    return image;
}

std::unique_ptr<CImageCellArray> BeginTiledImage(const Record& gdp, const CoordMapping& mapping,
                                                 const ColorTable& colors) {
    const GdpLayout layout(gdp);
    if (layout.pointCount < 3) throw UnusableRecord();
    return MakeImage(gdp, GdpLayout::kPoints, Checked(SizeAt(gdp, layout.data)), mapping, colors);
}

// No pixel can name a colour beyond the first 256.
void SetColorTable(const Record& record, ColorTable& colors) {
    constexpr uint32_t kMostColors = 256;
    uint32_t index = record.Get<uint32_t>(16);
    for (size_t at = 20; at + 3 <= record.Size() && index < kMostColors; at += 3, ++index) {
        const uint8_t* color = record.Bytes(at, 3);
        colors[index].SetRgbColor(color[0], color[1], color[2]);
    }
}

} // namespace import
