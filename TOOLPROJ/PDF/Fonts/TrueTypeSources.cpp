// TrueType fonts come from the view's device context, and wait in a temporary file for the end of the export.
#include "TOOLPROJ/PDF/Fonts/Composite.h"
#include "TOOLPROJ/PDF/Fonts/TrueType.h"
#include "TOOLPROJ/PDF/Fonts/ViewFont.h"

namespace {
TrueTypeFontData OpenFromDeviceContext(HDC context) {
    const DWORD size = GetFontData(context, 0, 0, nullptr, 0);
    return {size == GDI_ERROR ? 0 : size, [context](size_t offset, char* buffer, size_t count) {
                return GetFontData(context, 0, DWORD(offset), buffer, DWORD(count)) == count;
            }};
}

TrueTypeFontData OpenFromFile(FilterFile& file) {
    return {file.OpenRead() ? size_t(file.Size()) : 0, [&file](size_t offset, char* buffer, size_t count) {
                return file.SeekTo(int32_t(offset)) && file.Read(buffer, int32_t(count)) == int32_t(count);
            }};
}

bool MayBeEmbedded(const TrueTypeFontData& data) {
    constexpr uint16_t kRestricted = 2, kPreviewAndPrint = 4;
    const uint16_t fsType = data.os2.Word(8);
    return !(fsType & kRestricted) || fsType & kPreviewAndPrint;
}

TemporaryFile CopyFontToTempFile(const TrueTypeFontData& data) {
    constexpr size_t kBlockSize = 1 << 16;
    FileSpec* spec = nullptr;
    if (hostGlobals->hostServices->files->NewTemporaryFileSpec(nullptr, &spec) != kNoError) return nullptr;
    TemporaryFile file(new FilterFile(OwnedFileSpec(spec)));
    if (!file->Create(false)) return nullptr;
    for (size_t at = 0; at < data.size; at += kBlockSize)
        file->Write(data.ReadBytes(at, std::min(kBlockSize, data.size - at)));
    if (file->GetPosition() != int64_t(data.size) || !file->Close()) return nullptr;
    return file;
}
} // namespace

std::optional<FontRecord> LoadTrueTypeFont(bool embed) {
    const HDC context = TextSettings().context;
    const std::optional<LOGFONTA> logFont = ViewLogFont();
    if (!logFont) return std::nullopt;
    if (std::string_view(logFont->lfFaceName) == "Symbol") {
        FontRecord symbol = StandardFont("Symbol");
        MeasureWidths(symbol); // the letters of the readers' own are narrower
        return symbol;
    }
    char face[256] = "";
    GetTextFaceA(context, sizeof face, face);
    const TrueTypeFontData data = OpenFromDeviceContext(context);
    std::optional<FontRecord> font = DescribeTrueTypeFont(data, face, logFont->lfCharSet, IsCompositeText());
    if (!font || font->isStandardFont) return font;
    if (IsCompositeText())
        MakeComposite(*font, "CIDFontType2"_name, font->flags & kFixedPitch);
    else if (embed && MayBeEmbedded(data) && !(font->tempFontFile = CopyFontToTempFile(data)))
        host->ShowNotice(("There is no room for temporary files, so the font " + std::string(face) +
                          " isn't embedded, and readers may show another one.")
                             .c_str(),
                         "OK");
    return font;
}

std::string BuildSubset(FilterFile& file, const UsedChars& usedChars, uint8_t charset) {
    return BuildSubset(OpenFromFile(file), usedChars, charset);
}
