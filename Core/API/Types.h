// The value types that cross between a module and the host.
//
// Everything the host hands out (objects, documents, blocks, ...) is a 4-byte value with a type of its own,
// so that stored records keep one layout on every machine. Native addresses stay in records that live for a
// call.
#pragma once

#include <cstddef>
#include <cstdint>

// 16.16 fixed point, 65536 = 1.0; lengths are points, 72 per inch.
using Fixed = int32_t;
constexpr Fixed kFixedOne = 0x10000;

// 0 for success; negative codes otherwise.
using Status = int16_t;
constexpr Status kNoError = 0;
constexpr Status kBadParameter = -50;
constexpr Status kOutOfMemory = -108;
constexpr Status kUserCanceled = -128;

// Four characters in reading order, the first in the highest byte: FourCC("filt").
using OwnerCode = uint32_t;
constexpr OwnerCode FourCC(const char (&text)[5]) {
    return uint32_t(uint8_t(text[0])) << 24 | uint32_t(uint8_t(text[1])) << 16 |
           uint32_t(uint8_t(text[2])) << 8 | uint32_t(uint8_t(text[3]));
}

// Length byte first, then up to 255 characters of code page 1252.
using PascalString = uint8_t[256];

struct ZVFixedPoint {
    Fixed v, h; // vertical first, downwards
};
struct FixedRect {
    Fixed top, left, bottom, right;
};
struct ShortRect {
    int16_t top, left, bottom, right;
};
struct ShortPoint {
    int16_t v, h;
};
static_assert(sizeof(ZVFixedPoint) == 8 && sizeof(FixedRect) == 16 && sizeof(ShortRect) == 8);

// A 3 x 3 transformation for row vectors, row by row, with its inverse beside it: exchanging the two inverts
// it. A point becomes h' = m[0] h + m[3] v + m[6], v' = m[1] h + m[4] v + m[7].
struct Matrix {
    Fixed m[9];
    Fixed inverse[9];
};
static_assert(sizeof(Matrix) == 72);

// The points of a polygon, or of a Bezier path: four points for each segment (start, two controls, end), each
// segment repeating the point where the one before it ended. A closed one ends where it starts.
struct PointList {
    int32_t reserved;
    int32_t count;
    ZVFixedPoint points[];
};
static_assert(sizeof(PointList) == 8);
constexpr size_t PointListSize(int32_t count) {
    return sizeof(PointList) + size_t(count) * sizeof(ZVFixedPoint);
}

// Host memory lies in one 4 GB range at a fixed place, so that 4 bytes name any byte of it. The place is one
// where neither the system nor the sanitizers put anything of theirs.
constexpr uintptr_t kBlockSpace = 0x2000'0000'0000;

// A host memory block whose element type isn't known; what `void*` is to `T*`.
class AnyBlock {
public:
    constexpr AnyBlock() = default;
    constexpr AnyBlock(std::nullptr_t) {}
    operator void*() const { return Address(); }
    explicit constexpr operator bool() const { return value != 0; }
    friend constexpr bool operator==(AnyBlock a, AnyBlock b) { return a.value == b.value; }
    friend constexpr bool operator==(AnyBlock a, std::nullptr_t) { return a.value == 0; }

    // The block value of an address inside host memory, also one in the middle of a block.
    static AnyBlock At(const void* address) {
        AnyBlock block;
        block.value = address ? uint32_t(reinterpret_cast<uintptr_t>(address) - kBlockSpace) : 0;
        return block;
    }

protected:
    void* Address() const { return value ? reinterpret_cast<void*>(kBlockSpace + value) : nullptr; }

private:
    uint32_t value = 0;
};

// A host memory block, used like a `T*` (block[i], block->field, *block) but 4 bytes wide in a record. It
// owns nothing: blocks are made with NewBlock or AllocateBlock and freed with DisposeBlock.
template <class T> class Block : public AnyBlock {
public:
    constexpr Block() = default;
    constexpr Block(std::nullptr_t) {}
    constexpr Block(AnyBlock block) : AnyBlock(block) {}
    operator T*() const { return static_cast<T*>(Address()); }
    explicit constexpr operator bool() const { return AnyBlock::operator bool(); }
    T* operator->() const { return static_cast<T*>(Address()); }
};
static_assert(sizeof(Block<int>) == 4);

// A reference to something the host keeps. Each kind of thing has its own type, so that a page can't be
// passed for a layer. What 0, -1 and other special values mean stands at each kind.
template <class Kind> struct Reference {
    int32_t value = 0;

    explicit constexpr operator bool() const { return value != 0; }
    friend constexpr bool operator==(Reference a, Reference b) { return a.value == b.value; }
};

// An object of a document: a shape, text, picture or group.
using ObjectRef = Reference<struct ObjectKind>;
constexpr ObjectRef kNoObject{-1};
constexpr ObjectRef kSelection{1}; // the selected objects as one group

// These have 0 for none.
using DocumentRef = Reference<struct DocumentKind>;
using PageRef = Reference<struct PageKind>;
using LayerRef = Reference<struct LayerKind>;         // its value is the layer's number, from 1
using AttributeRef = Reference<struct AttributeKind>; // a pen, fill, arrowhead or style; reference-counted
using ListenerRef = Reference<struct ListenerKind>;   // also a tool, tracker or pending call
using HandlerRef = Reference<struct HandlerKind>;     // a module's procedure, wrapped for the host
using MenuRef = Reference<struct MenuKind>;
using StreamRef = Reference<struct StreamKind>;
using UndoRef = Reference<struct UndoKind>;
using ImageRef = Block<struct ImageDoc>;          // a raster image with its channels
using ChannelRef = Reference<struct ChannelKind>; // one plane of pixels, in tiles
