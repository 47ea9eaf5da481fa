// The elements of a Computer Graphics Metafile (ISO 8632), in either of its two encodings.
#pragma once

#include "Platform/GraphicsFilters/Support/Session.h"

#include <memory>

namespace filters::cgm {

// How the binary encoding writes numbers; the file sets it as it goes.
struct Precisions {
    struct Real {
        bool isFloating = false;
        int bits = 32;
    };
    int integer = 16, index = 16, colour = 8, colourIndex = 8, vdcInteger = 16;
    Real real, vdcReal;
    bool vdcIsReal = false;
};

// Reads one element after the other, and the parameters of the current one in their order. Asking for more
// than there is throws a Failure.
class Elements {
public:
    virtual ~Elements() = default;

    // False at the file's end, and for an element that it cuts. An element has a code, class * 256 + number,
    // or else a name.
    virtual bool Next() = 0;
    int code = 0;
    std::string name;

    virtual bool IsBinary() const = 0;
    virtual double FractionRead() const = 0;
    virtual bool HasMore() = 0;

    // The number of bits counts in the binary encoding only.
    virtual int32_t Signed(int bits) = 0;
    virtual uint32_t Unsigned(int bits) = 0;
    virtual double Real(Precisions::Real form) = 0;
    virtual std::string String() = 0;

    // The position among the names.
    virtual int Choice(std::initializer_list<std::string_view> names) = 0;

    // Rows of cells begin at whole words.
    virtual void SkipToWord() {}
};

std::unique_ptr<Elements> BinaryElements(std::span<const uint8_t> file);
std::unique_ptr<Elements> ClearTextElements(std::string_view file);

[[noreturn]] inline void ThrowDamaged() {
    throw Failure{kFilterDamagedFile};
}

} // namespace filters::cgm
