// A subset keeps the numbers of all glyphs, so that the tables that go by them stay right; the outlines,
// names and kerning of those that aren't shown are left out.
#include "TOOLPROJ/PDF/Fonts/TrueType.h"

#include <algorithm>
#include <bit>

namespace {
using GlyphUsage = std::vector<bool>;

struct Table {
    OwnerCode tag;
    FontTableBytes bytes;
};

// In the order in which they are written; 'loca' and 'glyf' follow.
constexpr struct {
    char tag[5];
    bool isRequired;
} kCopiedTables[] = {{"head", true},  {"hhea", true},  {"maxp", true},  {"OS/2", true},  {"post", true},
                     {"cmap", true},  {"hmtx", true},  {"PCLT", false}, {"kern", false}, {"prep", false},
                     {"cvt ", false}, {"fpgm", false}, {"vhea", false}, {"vmtx", false}};

std::vector<size_t> ComponentsOf(const FontTableBytes& glyph) {
    constexpr uint16_t kArgumentsAreWords = 0x1, kHasScale = 0x8, kMoreComponents = 0x20,
                       kHasTwoScales = 0x40, kHasMatrix = 0x80;
    std::vector<size_t> components;
    if (glyph.Signed(0) >= 0) return components;
    for (size_t at = 10; at + 4 <= glyph.size();) {
        const uint16_t flags = glyph.Word(at);
        components.push_back(glyph.Word(at + 2));
        if (!(flags & kMoreComponents)) break;
        at += flags & kArgumentsAreWords ? 8 : 6;
        at += flags & kHasScale ? 2 : flags & kHasTwoScales ? 4 : flags & kHasMatrix ? 8 : 0;
    }
    return components;
}

// With all that it is made of.
void MarkGlyph(const TrueTypeFontData& data, size_t first, GlyphUsage& usage) {
    for (std::vector<size_t> waiting{first}; !waiting.empty();) {
        const size_t glyph = waiting.back();
        waiting.pop_back();
        if (glyph >= usage.size() || usage[glyph]) continue;
        usage[glyph] = true;
        for (const size_t component : ComponentsOf(data.ReadGlyph(glyph))) waiting.push_back(component);
    }
}

bool IsKept(const GlyphUsage& usage, size_t glyph) {
    return glyph < usage.size() && usage[glyph];
}

// A count, and the three numbers that speed up a binary search among so many entries.
void AppendSearchHeader(FontTableBytes& bytes, size_t count, size_t entrySize) {
    const size_t power = std::bit_floor(count);
    for (const size_t value :
         {count, power * entrySize, size_t(std::countr_zero(power)), (count - power) * entrySize})
        bytes.AppendWord(value);
}

FontTableBytes FilterKerning(const FontTableBytes& kern, const GlyphUsage& usage) {
    constexpr size_t kSubtableStart = 4, kPairsStart = 18, kPairSize = 6;
    const bool isPlainPairs = kern.Long(0) == 1 && kern.Word(4) == 0 && kern.Byte(8) == 0;
    if (!isPlainPairs) return kern;
    std::string pairs;
    const size_t end = std::min(kPairsStart + kern.Word(10) * kPairSize, kern.size());
    for (size_t at = kPairsStart; at + kPairSize <= end; at += kPairSize)
        if (IsKept(usage, kern.Word(at)) && IsKept(usage, kern.Word(at + 2)))
            pairs += kern.Part(at, kPairSize);
    if (pairs.empty()) return {};

    FontTableBytes filtered(kern.Part(0, 6));
    filtered.AppendWord(kPairsStart - kSubtableStart + pairs.size());
    filtered.AppendWord(kern.Word(8));
    AppendSearchHeader(filtered, pairs.size() / kPairSize, kPairSize);
    filtered += pairs;
    return filtered;
}

FontTableBytes FilterNames(const FontTableBytes& post, const GlyphUsage& usage) {
    if (post.Long(0) != 0x20000) return post;
    const std::vector<std::string_view> names = ReadPostNames(post);
    FontTableBytes filtered(post.Part(0, kPostHeaderSize + 2));
    std::string keptNames;
    for (size_t glyph = 0, next = kStandardGlyphCount; glyph < post.Word(kPostHeaderSize); ++glyph) {
        size_t index = post.Word(kPostHeaderSize + 2 + 2 * glyph);
        if (index >= kStandardGlyphCount) {
            const size_t own = index - kStandardGlyphCount;
            const bool keepsName = IsKept(usage, glyph) && own < names.size();
            if (keepsName) (keptNames += char(names[own].size())) += names[own];
            index = keepsName ? next++ : 0;
        }
        filtered.AppendWord(index);
    }
    filtered += keptNames;
    return filtered;
}

bool AddOutlines(const TrueTypeFontData& data, const GlyphUsage& usage, std::vector<Table>& tables) {
    // Glyphs don't share bytes in a sound font, so only their padding comes on top of its size.
    const size_t mostBytes = data.HasLongOffsets() ? data.size + 4 * usage.size() : size_t(2) * UINT16_MAX;
    FontTableBytes loca, glyf;
    for (size_t glyph = 0; glyph <= usage.size(); ++glyph) {
        data.HasLongOffsets() ? loca.AppendLong(glyf.size()) : loca.AppendWord(glyf.size() / 2);
        if (IsKept(usage, glyph)) glyf += data.ReadGlyph(glyph);
        glyf.PadToLongs();
        if (glyf.size() > mostBytes) return false;
    }
    if (glyf.empty()) return false;
    tables.push_back({FourCC("loca"), std::move(loca)});
    tables.push_back({FourCC("glyf"), std::move(glyf)});
    return true;
}

uint32_t TableChecksum(const FontTableBytes& bytes) {
    uint32_t sum = 0;
    for (size_t at = 0; at < bytes.size(); at += 4) sum += bytes.Long(at);
    return sum;
}

// The first table is 'head', which has the number that evens out the checksum of the whole font.
std::string Assemble(std::vector<Table>& tables) {
    constexpr size_t kAdjustment = 8, kEntrySize = 16;
    constexpr uint32_t kWholeChecksum = 0xB1B0AFBA;
    tables.front().bytes.replace(kAdjustment, 4, 4, 0);
    FontTableBytes font, contents;
    font.AppendLong(0x00010000);
    AppendSearchHeader(font, tables.size(), kEntrySize);
    const size_t start = font.size() + tables.size() * kEntrySize;
    for (const auto& [tag, bytes] : tables) {
        for (const size_t value :
             {size_t(tag), size_t(TableChecksum(bytes)), start + contents.size(), bytes.size()})
            font.AppendLong(value);
        contents += bytes;
        contents.PadToLongs();
    }
    font += contents;
    FontTableBytes adjustment;
    adjustment.AppendLong(kWholeChecksum - TableChecksum(font));
    font.replace(start + kAdjustment, 4, adjustment);
    return font;
}
} // namespace

std::string BuildSubset(const TrueTypeFontData& data, const UsedChars& usedChars, uint8_t charset) {
    if (!data.IsReadable() || usedChars.none()) return "";
    const std::optional<GlyphIds> glyphs = data.BuildCodeToGlyphMap(charset);
    if (!glyphs) return "";
    GlyphUsage usage(data.GlyphCount());
    for (size_t code = 0; code < usedChars.size(); ++code)
        if (usedChars[code]) MarkGlyph(data, (*glyphs)[code], usage);
    // Readers show the blank that doesn't break and the soft hyphen with the plain ones.
    if (usedChars[0xA0]) MarkGlyph(data, (*glyphs)[' '], usage);
    if (usedChars[0xAD]) MarkGlyph(data, (*glyphs)['-'], usage);
    for (const size_t glyph : {0, 1, 2}) MarkGlyph(data, glyph, usage);

    std::vector<Table> tables;
    for (const auto& [name, isRequired] : kCopiedTables) {
        const OwnerCode tag = FourCC(name);
        FontTableBytes bytes = data.ReadTable(tag);
        if (tag == FourCC("kern")) bytes = FilterKerning(bytes, usage);
        if (tag == FourCC("post")) bytes = FilterNames(bytes, usage);
        if (!bytes.empty())
            tables.push_back({tag, std::move(bytes)});
        else if (isRequired)
            return "";
    }
    return AddOutlines(data, usage, tables) ? Assemble(tables) : "";
}
