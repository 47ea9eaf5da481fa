// Reads the same bytes as each of the kinds of font file.
#include "TOOLPROJ/PDF/Fonts/TrueType.h"
#include "TOOLPROJ/PDF/Fonts/Type1Files.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const std::string_view bytes(reinterpret_cast<const char*>(data), size);
    const std::string program = ReadType1Program(bytes);
    if (const auto header = ParseType1Header(program)) SplitType1Program(program, header->clearLength);
    ReadPfm(bytes);

    const TrueTypeFontData font(size, [&](size_t offset, char* buffer, size_t count) {
        return bytes.copy(buffer, count, offset) == count;
    });
    const uint8_t charset = size % 2 ? 0 : 2; // Western, or symbols
    DescribeTrueTypeFont(font, "", charset, false);
    BuildSubset(font, UsedChars().set(), charset);
    ReleaseDynamicNames();
    return 0;
}
