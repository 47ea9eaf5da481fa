// A Type 1 font, from the files that the host finds for it.
#include "TOOLPROJ/PDF/Fonts/Composite.h"
#include "TOOLPROJ/PDF/Fonts/Letters.h"
#include "TOOLPROJ/PDF/Fonts/Type1Files.h"
#include "TOOLPROJ/PDF/Fonts/ViewFont.h"
#include "TOOLPROJ/kits/exportfilter/Support/Errors.h"
#include "TOOLPROJ/kits/exportfilter/Support/FontFiles.h"
#include "TOOLPROJ/kits/exportfilter/Support/Texts.h"

#include <algorithm>
#include <cmath>

namespace {
std::optional<std::string> ReadWholeFile(const char* path) {
    FilterFile file(path);
    if (!file.OpenRead()) return std::nullopt;
    const int32_t size = file.Size();
    std::string bytes(size_t(size), 0);
    if (file.Read(bytes.data(), size) != size) return std::nullopt;
    return bytes;
}

// The free twins of two standard fonts, which readers have under these names.
std::string NameForReaders(const std::string& name) {
    return name == "D050000L" ? "ZapfDingbats" : name == "StandardSymbolsPS" ? "Symbol" : name;
}

// How many stems go into the height of a capital.
double StemsOfWeight(int32_t weight) {
    constexpr int32_t kUnknown = 20;
    constexpr double kByHundreds[] = {40, 30, 17, 10, 7.5, 5.5, 4.5, 3.5, 2.5, 1.5};
    if (weight == kUnknown) return TextSettings().textFace & kFaceBold ? 5 : 10;
    if (weight < kUnknown) return 50;
    return kByHundreds[std::min(size_t(weight - kUnknown) / 100, std::size(kByHundreds) - 1)];
}

void SetMetrics(FontRecord& font, const Type1HeaderInfo& header, const PfmInfo& metrics) {
    font.fontBBox = header.fontBBox;
    font.ascent = header.fontBBox[3];
    font.descent = header.fontBBox[1];
    font.leading = metrics.dfInternalLeading + metrics.dfExternalLeading;
    font.italicAngle = metrics.etmSlant / 10;
    font.capHeight = metrics.etmCapHeight;
    font.xHeight = metrics.etmXHeight;
    font.stemV = int32_t(font.capHeight / StemsOfWeight(metrics.dfWeight));
    font.face = (metrics.dfWeight >= kLeastBold ? kFaceBold : 0) | (metrics.dfItalic ? kFaceItalic : 0);
}

void SetWidths(FontRecord& font, bool isFixedPitch, const PfmInfo& metrics) {
    const auto& widths = metrics.widths;
    font.missingWidth = widths[uint8_t(metrics.dfFirstChar + metrics.dfDefaultChar)];
    if (isFixedPitch) {
        if (!font.missingWidth) font.missingWidth = std::ranges::max(widths); // it is that of every character
        font.maxWidth = font.avgWidth = font.missingWidth;
        font.widths = {font.missingWidth};
        return;
    }
    font.maxWidth = metrics.dfMaxWidth;
    font.avgWidth = metrics.dfAvgWidth;
    auto first = widths.begin() + metrics.dfFirstChar, last = widths.begin() + metrics.dfLastChar;
    while (first < last && *first == font.missingWidth) ++first;
    while (first < last && *last == font.missingWidth) --last;
    font.firstChar = int32_t(first - widths.begin());
    font.widths.assign(first, last + 1);
}

int32_t FlagsOf(const FontRecord& font, const Type1HeaderInfo& header, const TEXTMETRICA& text) {
    if (text.tmCharSet == SYMBOL_CHARSET || (!font.capHeight && !font.xHeight) || IsCompositeText())
        return kSymbolic;
    const int family = text.tmPitchAndFamily & 0xF0;
    return (header.isFixedPitch || family == FF_MODERN ? kFixedPitch : 0) | (font.italicAngle ? kItalic : 0) |
           (header.hasStandardEncoding ? kNonsymbolic : 0) | (font.xHeight < font.capHeight ? 0 : kAllCap) |
           (family == FF_SCRIPT ? kScript : 0) | (family == FF_ROMAN ? kSerif : 0);
}

// The font's files tell of Western letters alone.
void SetLettersOf(FontRecord& font, uint8_t charset) {
    const Characters characters = CodesToUnicode(charset);
    std::ranges::transform(characters, font.glyphNames.begin(), NameOfLetter);
    font.encoding = ChooseBaseEncoding(font.glyphNames, int32_t(characters.size()), font.differenceCount);
    MeasureWidths(font);
}

void Embed(FontRecord& font, const Type1Parts& program) {
    font.length1 = int64_t(program.clear.size());
    font.length2 = int64_t(program.encrypted.size());
    font.length3 = int64_t(program.trailer.size());
    ((font.fontData = program.clear) += program.encrypted) += program.trailer;
}
} // namespace

std::optional<FontRecord> LoadType1Font(bool embedType1) {
    FontFileRequest description = GetFontFileDescription();
    char paths[2][260];
    if (!host->FontFilesAvailable() || !FindFontFiles(description, paths) || !paths[1][0])
        return std::nullopt;
    const std::optional<std::string> programFile = ReadWholeFile(paths[0]);
    const std::optional<std::string> metricsFile = ReadWholeFile(paths[1]);
    if (!programFile || !metricsFile) return std::nullopt;
    const std::string program = ReadType1Program(*programFile);
    const std::optional<Type1HeaderInfo> header = ParseType1Header(program);
    const std::optional<PfmInfo> metrics = ReadPfm(*metricsFile);
    if (!metrics) PushError(kErrorCannotRead, paths[1]);
    if (!header || !metrics) return std::nullopt;

    FontRecord font;
    font.subtype = "Type1"_name;
    font.baseFont = metrics->postScriptName.empty() ? header->fontName : metrics->postScriptName;
    RemoveBlanksFromFirst(font.baseFont);
    font.baseFont = NameForReaders(font.baseFont);
    if (font.baseFont.empty()) return std::nullopt;
    if (IsStandardFontName(font.baseFont)) return StandardFont(font.baseFont);

    TEXTMETRICA text{};
    GetTextMetricsA(TextSettings().context, &text);
    SetMetrics(font, *header, *metrics);
    font.flags = FlagsOf(font, *header, text);
    if (IsCompositeText()) {
        MakeComposite(font, "CIDFontType0"_name, header->isFixedPitch);
        font.maxWidth = font.missingWidth;
        return font;
    }
    SetWidths(font, header->isFixedPitch, *metrics);
    font.encoding = header->hasStandardEncoding ? "WinAnsiEncoding"_name : "UserEncoding"_name;
    const bool isWestern = text.tmCharSet == ANSI_CHARSET || text.tmCharSet == SYMBOL_CHARSET;
    if (header->hasStandardEncoding && !isWestern) SetLettersOf(font, text.tmCharSet);
    if (embedType1 && header->clearLength) Embed(font, SplitType1Program(program, header->clearLength));
    return font;
}
