#include "TOOLPROJ/PDF/Fonts/FontDictionary.h"

#include "TOOLPROJ/PDF/Fonts/Composite.h"

namespace {
CPdfDictionary& NewFont(CPdfObjectTable& table, NameId subtype, const std::string& name) {
    CPdfDictionary& font = table.RegisterObject<CPdfDictionary>();
    font.SetNameId("Type"_name, "Font"_name);
    font.SetNameId("Subtype"_name, subtype);
    font.SetNameId("BaseFont"_name, GetNameIdForText(name));
    return font;
}

CPdfDictionary& NewDescendant(CPdfObjectTable& table, const FontRecord& record) {
    CPdfDictionary& font = NewFont(table, record.descendantSubtype, record.baseFont);
    font.SetLong("DW"_name, record.missingWidth);
    font.SetObject(GetNameIdForText("W"), BuildCidWidthArray(record.cidWidths, record.missingWidth));
    CPdfDictionary& collection = font.Set<CPdfDictionary>("CIDSystemInfo"_name);
    collection.SetString("Registry"_name, "Adobe");
    collection.SetString("Ordering"_name, "Japan1");
    collection.SetLong("Supplement"_name, 2);
    return font;
}

void SetWidths(CPdfObjectTable& table, CPdfDictionary& font, const FontRecord& record) {
    constexpr size_t kMostInline = 10;
    font.SetLong("FirstChar"_name, record.firstChar);
    font.SetLong("LastChar"_name, record.firstChar + int64_t(record.widths.size()) - 1);
    const bool isInline = record.widths.size() <= kMostInline;
    CPdfArray& widths = isInline ? font.Set<CPdfArray>("Widths"_name) : table.RegisterObject<CPdfArray>();
    for (const int32_t width : record.widths) widths.AppendInteger(width);
    if (!isInline) font.SetReference("Widths"_name, widths);
}

void SetEncoding(CPdfObjectTable& table, CPdfDictionary& font, const FontRecord& record) {
    if (record.encoding == "UserEncoding"_name) return;
    if (record.differenceCount > 0)
        font.SetReference("Encoding"_name,
                          table.RegisterObject<CPdfEncoding>(record.encoding, record.glyphNames));
    else
        font.SetNameId("Encoding"_name, record.encoding);
}

CPdfDictionary& NewDescriptor(CPdfObjectTable& table, const FontRecord& record) {
    CPdfDictionary& descriptor = table.RegisterObject<CPdfDictionary>();
    descriptor.SetNameId("Type"_name, "FontDescriptor"_name);
    descriptor.SetNameId("FontName"_name, GetNameIdForText(record.baseFont));
    const auto [left, bottom, right, top] = record.fontBBox;
    descriptor.SetIntegers("FontBBox"_name, {left, bottom, right, top});
    const std::pair<NameId, int32_t> numbers[] = {
        {"Flags"_name, record.flags},
        {"Ascent"_name, record.ascent},
        {"Descent"_name, record.descent},
        {"Leading"_name, record.leading},
        {"CapHeight"_name, record.capHeight},
        {"XHeight"_name, record.xHeight},
        {"AvgWidth"_name, record.avgWidth},
        {"MaxWidth"_name, record.maxWidth},
        {"MissingWidth"_name, record.missingWidth},
        {"ItalicAngle"_name, record.italicAngle},
        {"StemV"_name, record.stemV},
        {"StemH"_name, record.stemH},
    };
    for (const auto& [key, value] : numbers) descriptor.SetLong(key, value);
    if (record.descendantSubtype) descriptor.Remove("MissingWidth"_name);
    return descriptor;
}

CPdfStream& BuildFontFileStream(CPdfObjectTable& table, const FontRecord& record) {
    CPdfStream& stream = table.RegisterObject<CPdfStream>();
    stream.InitLength(table);
    if (!record.fontData.empty()) {
        stream.SetLong("Length1"_name, record.length1);
        stream.SetLong("Length2"_name, record.length2);
        stream.SetLong("Length3"_name, record.length3);
        stream.data = record.fontData;
    }
    stream.AddFilter();
    return stream;
}
} // namespace

FontObjects BuildFontDictionary(CPdfObjectTable& table, const FontRecord& record, NameId resourceName) {
    FontObjects objects;
    objects.font = &NewFont(table, record.subtype,
                            record.compositeName.empty() ? record.baseFont : record.compositeName);
    objects.font->SetNameId("Name"_name, resourceName);
    if (!record.widths.empty()) SetWidths(table, *objects.font, record);
    SetEncoding(table, *objects.font, record);
    if (record.isStandardFont) return objects;

    CPdfDictionary* described = objects.font;
    if (record.descendantSubtype) {
        described = &NewDescendant(table, record);
        objects.font->Set<CPdfArray>("DescendantFonts"_name).AppendReference(described->number);
    }
    objects.descriptor = &NewDescriptor(table, record);
    described->SetReference("FontDescriptor"_name, *objects.descriptor);
    if (record.tempFontFile || !record.fontData.empty()) {
        objects.fontFileStream = &BuildFontFileStream(table, record);
        objects.descriptor->SetReference(record.tempFontFile ? "FontFile2"_name : "FontFile"_name,
                                         *objects.fontFileStream);
    }
    return objects;
}
