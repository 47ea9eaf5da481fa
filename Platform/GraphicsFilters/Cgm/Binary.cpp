// The binary encoding: words with their high byte first.
#include "Platform/GraphicsFilters/Cgm/Elements.h"

#include <bit>
#include <cmath>

namespace filters::cgm {
namespace {
class Binary : public Elements {
public:
    explicit Binary(std::span<const uint8_t> file) : rest(file), fileSize(file.size()) {}

    // The parameters of "defaults replacement" are elements themselves.
    bool Next() override {
        constexpr int kDefaultsReplacement = 0x10C;
        if (!defaults.empty()) return Read(defaults), true;
        try {
            Read(rest);
        } catch (const Failure&) { // there is less than it says
            return false;
        }
        if (code == kDefaultsReplacement) defaults = keptDefaults = parameters;
        return true;
    }

    bool IsBinary() const override { return true; }
    double FractionRead() const override { return 1 - double(rest.size()) / double(fileSize); }
    bool HasMore() override { return position + 8 <= parameters.size() * 8; }

    uint32_t Unsigned(int bits) override {
        if (bits < 1 || bits > 32 || position + size_t(bits) > parameters.size() * 8) ThrowDamaged();
        uint64_t value = 0;
        const size_t end = position + size_t(bits), endByte = (end + 7) / 8;
        for (size_t i = position / 8; i < endByte; ++i) value = value << 8 | parameters[i];
        position = end;
        return uint32_t(value >> (endByte * 8 - end) & ((uint64_t(1) << bits) - 1));
    }

    int32_t Signed(int bits) override {
        const uint32_t value = Unsigned(bits);
        return int32_t(value << (32 - bits)) >> (32 - bits);
    }

    double Real(Precisions::Real form) override {
        if (!form.isFloating) {
            const double whole = Signed(form.bits / 2);
            return whole + std::ldexp(Unsigned(form.bits / 2), -form.bits / 2);
        }
        const uint32_t high = Unsigned(32);
        const double value = form.bits == 32 ? std::bit_cast<float>(high)
                                             : std::bit_cast<double>(uint64_t(high) << 32 | Unsigned(32));
        if (!std::isfinite(value)) ThrowDamaged();
        return value;
    }

    // A long one comes in parts.
    std::string String() override {
        constexpr uint32_t kLong = 255;
        std::string text;
        const uint32_t first = Unsigned(8);
        for (bool goesOn = true; goesOn;) {
            const uint32_t length = first == kLong ? Unsigned(16) : first;
            goesOn = length & kGoesOn;
            for (uint32_t i = 0; i < (length & ~kGoesOn); ++i) text += char(Unsigned(8));
        }
        return text;
    }

    int Choice(std::initializer_list<std::string_view>) override { return Signed(16); }
    void SkipToWord() override { position = (position + 15) / 16 * 16; }

private:
    using Bytes = std::span<const uint8_t>;
    static constexpr uint32_t kGoesOn = 0x8000;

    static Bytes Take(Bytes& from, size_t count) {
        if (count > from.size()) ThrowDamaged();
        const Bytes taken = from.first(count);
        from = from.subspan(std::min(count + count % 2, from.size()));
        return taken;
    }
    static uint32_t Word(Bytes& from) {
        const Bytes word = Take(from, 2);
        return uint32_t(word[0] << 8 | word[1]);
    }

    void Read(Bytes& from) {
        constexpr uint32_t kLongForm = 31;
        const uint32_t header = Word(from);
        code = int(header >> 12 << 8 | (header >> 5 & 0x7F));
        parameters.clear();
        position = 0;
        for (bool goesOn = true; goesOn;) {
            const uint32_t length = (header & kLongForm) == kLongForm ? Word(from) : header & kLongForm;
            goesOn = length & kGoesOn;
            const Bytes part = Take(from, length & ~kGoesOn);
            parameters.insert(parameters.end(), part.begin(), part.end());
        }
    }

    Bytes rest, defaults;
    size_t fileSize;
    std::vector<uint8_t> parameters, keptDefaults;
    size_t position = 0; // in bits
};
} // namespace

std::unique_ptr<Elements> BinaryElements(std::span<const uint8_t> file) {
    return std::make_unique<Binary>(file);
}

} // namespace filters::cgm
