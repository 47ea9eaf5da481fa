// The tables of a TrueType font, wherever its bytes lie. Nothing in a font is trusted: what lies outside of a
// table reads as 0, what lies outside of the file isn't there.
#pragma once

#include "Core/API/Types.h"
#include "TOOLPROJ/PDF/Fonts/Letters.h"

#include <array>
#include <functional>
#include <optional>
#include <string>
#include <vector>

// Bytes with big-endian numbers in them.
struct FontTableBytes : std::string {
    using std::string::string;

    uint8_t Byte(size_t at) const { return at < size() ? uint8_t((*this)[at]) : 0; }
    uint16_t Word(size_t at) const { return uint16_t(Byte(at) << 8 | Byte(at + 1)); }
    int16_t Signed(size_t at) const { return int16_t(Word(at)); }
    uint32_t Long(size_t at) const { return uint32_t(Word(at)) << 16 | Word(at + 2); }
    std::string_view Part(size_t at, size_t count) const {
        return std::string_view(*this).substr(std::min(at, size()), count);
    }

    void AppendWord(size_t value) { append({char(value >> 8), char(value)}); }
    void AppendLong(size_t value) {
        AppendWord(value >> 16);
        AppendWord(value);
    }
    void PadToLongs() { resize((size() + 3) / 4 * 4); }
};

using GlyphIds = std::array<uint16_t, 256>; // by code

class TrueTypeFontData {
public:
    // Fills the buffer from an offset of the file; it is never asked for more than there is.
    using Reader = std::function<bool(size_t offset, char* buffer, size_t count)>;
    TrueTypeFontData(size_t size, Reader read);

    // It has TrueType outlines, and the tables that all reading needs.
    bool IsReadable() const;

    // Empty when there is no such table. A part is cut to the table's end.
    FontTableBytes ReadTable(OwnerCode tag, size_t offset = 0, size_t count = SIZE_MAX) const;
    FontTableBytes ReadBytes(size_t offset, size_t count) const;
    FontTableBytes ReadGlyph(size_t glyph) const;

    size_t GlyphCount() const { return maxp.Word(4); }
    bool HasLongOffsets() const { return head.Word(50) != 0; }

    // The glyphs of the single-byte codes of a Windows character set; empty without a 'cmap' for them.
    std::optional<GlyphIds> BuildCodeToGlyphMap(uint8_t charset) const;

    const size_t size;
    FontTableBytes head, maxp, os2, hhea;

private:
    struct TableEntry {
        OwnerCode tag;
        size_t offset, length;
    };
    size_t GlyphOffset(size_t glyph) const;

    Reader read;
    std::vector<TableEntry> tables;
    FontTableBytes loca;
};

// The names of its own that a 'post' table of format 2 has behind its indexes.
constexpr size_t kPostHeaderSize = 32, kStandardGlyphCount = 258;
std::vector<std::string_view> ReadPostNames(const FontTableBytes& post);
