#pragma once

#include <cstdint>

namespace import {

// Where a stream stands in its nesting, and which records may come there.
class CImportState {
public:
    enum Flag : uint32_t {
        MetafileBegun = 0x1,
        MetafileOpen = 0x2,
        MetafileEnded = 0x4,
        PictureBodyOpen = 0x8,
        PictureEnded = 0x10,
        SegmentInMetafile = 0x40,
        SegmentInPicture = 0x80,
        PictureOpen = 0x100,
        SegmentInBody = 0x200,
        FigureOpen = 0x400,
        CompoundOpen = 0x1000,
        ProtectionRegionOpen = 0x2000,
        TextBlockOpen = 0x10000,
        GroupOpen = 0x20000,
        AnySegment = SegmentInMetafile | SegmentInPicture | SegmentInBody,
    };

    // Delimiters that are accepted change the state.
    bool AcceptRecordType(int32_t code);

    // Any of them.
    bool Has(uint32_t wanted) const { return flags & wanted; }

private:
    bool AcceptDelimiter(int32_t code);
    bool Change(uint32_t set, uint32_t cleared = 0);
    bool Open(Flag flag, int64_t& depth);
    bool Close(Flag flag, int64_t& depth);

    uint32_t flags = 0;
    int64_t figureDepth = 0, regionDepth = 0, groupDepth = 0;
};

} // namespace import
