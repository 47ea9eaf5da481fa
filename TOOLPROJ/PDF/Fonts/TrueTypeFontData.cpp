#include "TOOLPROJ/PDF/Fonts/TrueTypeFontData.h"

#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Kernel.h"
#include "TOOLPROJ/PDF/Objects/Encodings.h"

#include <algorithm>

namespace {
constexpr uint32_t kTrueTypeVersion = 0x00010000;
constexpr size_t kDirectoryStart = 12, kEntrySize = 16;

// The platform and the encoding of a subtable of 'cmap'.
constexpr uint32_t kMacintoshRoman = 0x00010000, kWindowsSymbol = 0x00030000, kWindowsUnicode = 0x00030001;

// Symbol fonts keep their characters in the area for private use.
Characters SymbolCodesToUnicode(const FontTableBytes& os2) {
    const int first = os2.Word(64), last = os2.Word(66);
    const bool isPrivate = first >= 0xE000 && last <= 0xF8FF;
    Characters characters;
    for (int code = 0; code < 256; ++code) {
        const bool isMoved = isPrivate && code >= ' ';
        characters[size_t(code)] = char16_t(!isMoved                    ? code
                                            : code > last - first + ' ' ? code - 1
                                                                        : first - ' ' + code);
    }
    return characters;
}

// In a subtable of format 4: the ends, starts, deltas and range offsets of its segments.
uint16_t GlyphInSegments(const FontTableBytes& cmap, size_t subtable, char16_t character) {
    const size_t listSize = cmap.Word(subtable + 6), ends = subtable + 14;
    for (size_t end = ends; end < std::min(ends + listSize, cmap.size()); end += 2) {
        if (cmap.Word(end) < character) continue;
        const size_t start = end + listSize + 2, delta = start + listSize, range = delta + listSize;
        if (character < cmap.Word(start)) return 0;
        if (!cmap.Word(range)) return uint16_t(character + cmap.Word(delta));
        const uint16_t glyph = cmap.Word(range + cmap.Word(range) + 2 * size_t(character - cmap.Word(start)));
        return glyph ? uint16_t(glyph + cmap.Word(delta)) : 0;
    }
    return 0;
}

std::optional<GlyphIds> LookUpGlyphs(const FontTableBytes& cmap, uint32_t kind,
                                     const Characters& characters) {
    for (size_t record = 4, count = cmap.Word(2); count > 0 && record + 8 <= cmap.size();
         record += 8, --count) {
        const size_t subtable = cmap.Long(record + 4);
        const uint16_t format = cmap.Word(subtable);
        if (cmap.Long(record) != kind || subtable >= cmap.size() || (format != 0 && format != 4)) continue;
        GlyphIds glyphs;
        for (size_t code = 0; code < glyphs.size(); ++code)
            glyphs[code] = format == 0 ? cmap.Byte(subtable + 6 + code)
                                       : GlyphInSegments(cmap, subtable, characters[code]);
        return glyphs;
    }
    return std::nullopt;
}
} // namespace

TrueTypeFontData::TrueTypeFontData(size_t size, Reader read) : size(size), read(std::move(read)) {
    const FontTableBytes start = ReadBytes(0, kDirectoryStart);
    if (start.Long(0) != kTrueTypeVersion) return;
    const FontTableBytes directory = ReadBytes(kDirectoryStart, start.Word(4) * kEntrySize);
    for (size_t at = 0; at < directory.size(); at += kEntrySize)
        tables.push_back({directory.Long(at), directory.Long(at + 8), directory.Long(at + 12)});
    head = ReadTable(FourCC("head"));
    maxp = ReadTable(FourCC("maxp"));
    hhea = ReadTable(FourCC("hhea"));
    loca = ReadTable(FourCC("loca"));
    os2 = ReadTable(FourCC("OS/2"));
}

bool TrueTypeFontData::IsReadable() const {
    const size_t os2Size = os2.Word(0) == 0 ? 78 : 86;
    const uint16_t unitsPerEm = head.Word(18);
    return head.size() >= 54 && maxp.size() >= 32 && hhea.size() >= 36 && os2.size() >= os2Size &&
           unitsPerEm > 0;
}

FontTableBytes TrueTypeFontData::ReadBytes(size_t offset, size_t count) const {
    if (offset > size || count > size - offset || count == 0) return {};
    FontTableBytes bytes(count, 0);
    if (!read(offset, bytes.data(), count)) bytes.clear();
    return bytes;
}

FontTableBytes TrueTypeFontData::ReadTable(OwnerCode tag, size_t offset, size_t count) const {
    const auto table = std::ranges::find(tables, tag, &TableEntry::tag);
    if (table == tables.end() || offset > table->length) return {};
    return ReadBytes(table->offset + offset, std::min(count, table->length - offset));
}

size_t TrueTypeFontData::GlyphOffset(size_t glyph) const {
    return HasLongOffsets() ? loca.Long(4 * glyph) : 2 * size_t(loca.Word(2 * glyph));
}

FontTableBytes TrueTypeFontData::ReadGlyph(size_t glyph) const {
    const size_t start = GlyphOffset(glyph), end = GlyphOffset(glyph + 1);
    return glyph < GlyphCount() && start < end ? ReadTable(FourCC("glyf"), start, end - start)
                                               : FontTableBytes();
}

std::optional<GlyphIds> TrueTypeFontData::BuildCodeToGlyphMap(uint8_t charset) const {
    const FontTableBytes cmap = ReadTable(FourCC("cmap"));
    const bool isSymbol = charset == SYMBOL_CHARSET;
    const Characters characters = isSymbol ? SymbolCodesToUnicode(os2) : CodesToUnicode(charset);
    std::optional<GlyphIds> glyphs =
        LookUpGlyphs(cmap, isSymbol ? kMacintoshRoman : kWindowsUnicode, characters);
    if (!glyphs) glyphs = LookUpGlyphs(cmap, isSymbol ? kWindowsSymbol : kMacintoshRoman, characters);
    if (glyphs)
        std::ranges::replace_if(
            *glyphs, [&](uint16_t glyph) { return glyph >= GlyphCount(); }, 0);
    return glyphs;
}

std::vector<std::string_view> ReadPostNames(const FontTableBytes& post) {
    std::vector<std::string_view> names;
    for (size_t at = kPostHeaderSize + 2 + 2 * size_t(post.Word(kPostHeaderSize)); at < post.size();
         at += post.Byte(at) + 1u)
        names.push_back(post.Part(at + 1, post.Byte(at)));
    return names;
}
