#include "TOOLPROJ/DXF/Import/TextCodes.h"

#include "TOOLPROJ/DXF/Run.h"

namespace {
constexpr struct {
    char code;
    int32_t text;
} kSymbols[] = {{'d', 1054}, {'p', 1055}, {'c', 1056}};

char SymbolOf(char code) {
    for (const auto& symbol : kSymbols)
        if (symbol.code == code) {
            char text[80];
            LoadModuleText(text, symbol.text);
            return text[0];
        }
    return code;
}

// Symbols of old fonts.
char PlainCharacter(char character) {
    switch (uint8_t(character)) {
    case 127:
        return char(161);
    case 128:
        return char(177);
    case 129:
        return char(191);
    }
    return character;
}
} // namespace

std::string DecodeDxfText(const std::string& text) {
    std::string decoded;
    for (size_t place = 0; place < text.size(); ++place) {
        if (text.compare(place, 2, "%%") != 0) {
            decoded += PlainCharacter(text[place]);
            continue;
        }
        place += 2;
        if (place == text.size()) break;
        if (text[place] == 'u') decoded += "%%";
        decoded += SymbolOf(text[place]);
    }
    return decoded;
}
