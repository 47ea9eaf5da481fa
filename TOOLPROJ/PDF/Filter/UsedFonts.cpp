#include "TOOLPROJ/PDF/Filter/UsedFonts.h"

#include "TOOLPROJ/PDF/Fonts/ViewFont.h"

namespace {
std::string NameOfFont(int16_t font) {
    PascalString name = {};
    host->GetFontName(font, name);
    return {name + 1, name + 1 + *name};
}

// The same for all alphabets, which have fonts of their own in the host.
std::string NameOfFace(int16_t font) {
    const std::optional<LOGFONTA> logFont = ViewLogFont();
    return logFont && logFont->lfFaceName[0] ? logFont->lfFaceName : NameOfFont(font);
}

double SpaceWidth() {
    const std::vector<double> widths = MeasureCodes(' ', ' ');
    return widths.empty() ? 0 : widths.front();
}
} // namespace

UsedFontEntry& UsedFonts::SelectFont(int16_t font, int16_t style, bool embedType1, CPdfPageNode& page) {
    // Underlines and the like are no reason for another font; a vertical line of Japanese text is.
    const auto fontKey =
        std::tuple(font, int16_t(style & (kFaceBold | kFaceItalic)), TextSettings().textFlags);
    auto found = byKey.find(fontKey);
    if (found == byKey.end()) found = byKey.emplace(fontKey, AddFont(font, embedType1)).first;
    UsedFontEntry& entry = found->second;
    page.AddFontResource(entry.resourceId, entry.objects.font->number);
    page.GetResources().SetProcSetId("Text"_name);
    return entry;
}

FontRecord UsedFonts::LoadFont(int16_t font, bool embedType1) {
    const int16_t technology = host->GetFontType(font);
    const bool isDoubleByte = host->IsDoubleByteFont(font);
    std::optional<FontRecord> record;
    if (technology == kFontType1) record = LoadType1Font(embedType1);
    if (technology == kFontTrueType) record = LoadTrueTypeFont(!isDoubleByte);
    if (record) return std::move(*record);
    replacedFonts.insert(NameOfFont(font));
    return LoadFallbackFont(isDoubleByte);
}

UsedFontEntry UsedFonts::AddFont(int16_t font, bool embedType1) {
    FontRecord record = LoadFont(font, embedType1);
    if (!record.isStandardFont && !record.tempFontFile && record.fontData.empty())
        neededFonts.insert(NameOfFace(font));
    const NameId name = NewResourceName();
    const FontObjects objects = BuildFontDictionary(table, record, name);
    return {name, objects, record.charset, record.face, std::move(record.tempFontFile), SpaceWidth(), {}};
}

void UsedFonts::EmbedSubsets() {
    for (auto& [key, font] : byKey)
        if (font.tempFontFile) EmbedTrueTypeSubset(font);
    byKey.clear();
}

void UsedFonts::TellOtherFonts() const {
    const auto tell = [](std::string text, const std::set<std::string>& fonts) {
        if (fonts.empty()) return;
        for (const std::string& name : fonts) text += name + (name == *fonts.rbegin() ? "." : ", ");
        host->ShowNotice(text.c_str(), "OK");
    };
    tell("Other fonts take the place of these, which can't be written to a PDF file: ", replacedFonts);
    tell("These fonts aren't in the PDF file, so whoever reads it needs them: ", neededFonts);
}

// Readers reject a font whose file is empty; one without a file they show with another.
void UsedFonts::EmbedTrueTypeSubset(UsedFontEntry& font) {
    CPdfStream& stream = *font.objects.fontFileStream;
    stream.data = BuildSubset(*font.tempFontFile, font.usedChars, font.charset);
    if (stream.data.empty())
        font.objects.descriptor->Remove("FontFile2"_name);
    else
        stream.SetLong("Length1"_name, int64_t(stream.data.size()));
    table.WriteAndRelease(stream);
}
