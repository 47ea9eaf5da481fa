#include "TOOLPROJ/PDF/Objects/Encodings.h"

#include "TOOLPROJ/PDF/Objects/GlyphTables.h"

#include <algorithm>
#include <map>

namespace {
std::vector<NameId> IdsOf(std::string_view names) {
    std::vector<NameId> ids;
    for (size_t end; (end = names.find(' ')) != std::string_view::npos; names.remove_prefix(end + 1))
        ids.push_back(LookupNameId(names.substr(0, end)));
    return ids;
}

// Empty for an encoding without a table.
std::span<const NameId> GlyphsOf(NameId encoding) {
    static const std::map<NameId, std::vector<NameId>> codeTable{
        {"WinAnsiEncoding"_name, IdsOf(winAnsiGlyphs)},   {"PDFDocEncoding"_name, IdsOf(pdfDocGlyphs)},
        {"StandardEncoding"_name, IdsOf(standardGlyphs)}, {"MacRomanEncoding"_name, IdsOf(macRomanGlyphs)},
        {"MacIndexEncoding"_name, IdsOf(macIndexGlyphs)},
    };
    const auto found = codeTable.find(encoding);
    return found == codeTable.end() ? std::span<const NameId>() : found->second;
}

// Codes without a glyph are struck off and don't count this time; any later count finds them different.
int32_t CountDifferences(GlyphNames& glyphs, NameId encoding, bool clearsEqual) {
    int32_t count = 0;
    if (clearsEqual) glyphs[0] = 0;
    for (uint32_t code = 1; code < glyphs.size(); ++code) {
        const bool differs =
            glyphs[code] != kNotDefined && !SameGlyph(glyphs[code], CodeToGlyph(code, encoding));
        count += differs;
        if (glyphs[code] == kNotDefined || (clearsEqual && !differs)) glyphs[code] = 0;
    }
    return count;
}
} // namespace

NameId CodeToGlyph(uint32_t code, NameId encoding) {
    if (encoding == "UnicodeEncoding"_name) {
        const auto row = std::ranges::find(glyphTable, char16_t(code), &GlyphRow::unicode);
        return row == glyphTable.end() ? kNotDefined : kFirstGlyph + NameId(row - glyphTable.begin());
    }
    const std::span<const NameId> glyphs = GlyphsOf(encoding);
    return code < glyphs.size() ? glyphs[code] : kNotDefined;
}

uint16_t GlyphToCode(NameId glyph, NameId encoding) {
    const auto row = size_t(glyph - kFirstGlyph);
    if (row >= glyphTable.size()) return 0;
    if (encoding == "UnicodeEncoding"_name) return glyphTable[row].unicode;
    const std::span<const NameId> glyphs = GlyphsOf(encoding);
    auto found = std::ranges::find(glyphs, glyph);
    if (found == glyphs.end())
        found = std::ranges::find_if(glyphs, [&](NameId other) { return SameGlyph(glyph, other); });
    return found == glyphs.end() || glyph == kNotDefined ? 0 : uint16_t(found - glyphs.begin());
}

bool SameGlyph(NameId a, NameId b) {
    static const std::vector<NameId> pairs = IdsOf(equivalentGlyphs);
    if (a == b) return true;
    const auto place = size_t(std::ranges::find(pairs, a) - pairs.begin());
    return place < pairs.size() && pairs[place ^ 1] == b;
}

NameId ChooseBaseEncoding(GlyphNames& glyphs, int32_t threshold, int32_t& differenceCount) {
    NameId best = "WinAnsiEncoding"_name;
    differenceCount = CountDifferences(glyphs, best, false);
    for (const NameId other : {"MacRomanEncoding"_name, "StandardEncoding"_name}) {
        if (const int32_t count = CountDifferences(glyphs, other, false); count < differenceCount) {
            differenceCount = count;
            best = other;
        }
    }
    if (differenceCount > threshold) return "UserEncoding"_name;
    CountDifferences(glyphs, best, true);
    return best;
}

CPdfEncoding::CPdfEncoding(NameId base, const GlyphNames& differences) {
    SetNameId("Type"_name, "Encoding"_name);
    if (base != "UserEncoding"_name) SetNameId("BaseEncoding"_name, base);
    CPdfArray& list = Set<CPdfArray>("Differences"_name);
    for (size_t code = 0; code < differences.size(); ++code) {
        if (!differences[code]) continue;
        if (code == 0 || !differences[code - 1]) list.AppendInteger(int64_t(code));
        list.AppendName(differences[code]);
    }
}
