// From objects to the room that they leave each line: they are drawn into a mask of one pixel a point, whose
// rows become the bands of the text's wrap shape.
#pragma once

#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/textkit/Wrap/WrapLink.h"

namespace textkit {

void ComputeWrapShape(const WrapLink& wrap);

// Into the port that is being drawn into. An object that is `single` is the text itself.
void DrawObjectIntoMask(ObjectRef text, ObjectRef object, const MaskBitMap& mask, bool isSingle);

// The pixels of a mask, from 0, 0; a set one is blocked.
class Mask {
public:
    explicit Mask(const MaskBitMap& map) : map(map) {}

    int Width() const { return map.bounds.right - map.bounds.left; }
    int Height() const { return map.bounds.bottom - map.bounds.top; }
    int PaddedWidth() const { return map.rowBytes * 8; }
    size_t Size() const { return size_t(map.rowBytes) * size_t(Height()); }
    uint8_t* Row(int y) const { return map.base + ptrdiff_t(y) * map.rowBytes; }

    bool At(int y, int x) const { return Row(y)[x / 8] & 0x80 >> x % 8; }
    void Set(int y, int x, bool isBlocked) const {
        uint8_t& byte = Row(y)[x / 8];
        byte = uint8_t(isBlocked ? byte | 0x80 >> x % 8 : byte & ~(0x80 >> x % 8));
    }

private:
    MaskBitMap map;
};

// Widens what is set, or narrows it where a stand-off is negative.
void DilateByStandoffs(const Mask& mask, const StandoffRecord& standoffs);

// A line can use one stretch only: the others are blocked too. The first and the last row are cleared.
void KeepLongestRuns(const Mask& mask);

// Null when no row is blocked, and without memory.
OwnedBlock<TextExtension> BuildShapeRecord(const Mask& mask, int16_t bandHeight);

} // namespace textkit
