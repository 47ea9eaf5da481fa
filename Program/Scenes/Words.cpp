#include "Program/Scenes/Words.h"

#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/Gdi/NamedFonts.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include "Platform/Windows/User.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cmath>
#include <sstream>

namespace {
constexpr double kFarthest = 30000; // points; the document's coordinates end a little beyond

struct Named {
    const char* name;
    int value;
};
constexpr Named kColors[] = {{"black", 0},       {"white", 0xffffff},   {"gray", 0x808080},
                             {"red", 0xff0000},  {"green", 0x00ff00},   {"blue", 0x0000ff},
                             {"cyan", 0x00ffff}, {"magenta", 0xff00ff}, {"yellow", 0xffff00}};
constexpr Named kKeys[] = {
    {"shift", VK_SHIFT},   {"control", VK_CONTROL}, {"ctrl", VK_CONTROL},  {"alt", VK_MENU},
    {"escape", VK_ESCAPE}, {"return", VK_RETURN},   {"enter", VK_RETURN},  {"tab", VK_TAB},
    {"space", VK_SPACE},   {"backspace", VK_BACK},  {"delete", VK_DELETE}, {"left", VK_LEFT},
    {"right", VK_RIGHT},   {"up", VK_UP},           {"down", VK_DOWN},     {"home", VK_HOME},
    {"end", VK_END},       {"pageup", VK_PRIOR},    {"pagedown", VK_NEXT}, {"capslock", VK_CAPITAL}};

template <size_t n> std::optional<int> ValueOf(const Named (&table)[n], const std::string& name) {
    const auto found = std::ranges::find(table, Plain(name), &Named::name);
    return found == std::end(table) ? std::nullopt : std::optional(found->value);
}

template <size_t n> std::string NamesIn(const Named (&table)[n]) {
    std::vector<std::string> names;
    for (const Named& row : table) names.push_back(row.name);
    return Listed(names);
}

template <class Number, class... Base> std::optional<Number> Read(std::string_view text, Base... base) {
    Number number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, base...);
    return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

uint16_t ShareOf(const std::string& percent) {
    return uint16_t(std::lround(NumberOf(percent, 0, 100) / 100 * 0xFFFF));
}

// What stands in the brackets behind a name.
std::optional<std::string> Within(const std::string& name, const std::string& word) {
    const size_t start = name.size() + 1;
    const bool isIt = word.size() > start && word.back() == ')' && Plain(word.substr(0, start)) == name + '(';
    return isIt ? std::optional(word.substr(start, word.size() - start - 1)) : std::nullopt;
}

// The amounts of the four process inks, in percent.
PickedColor ProcessColorOf(const std::string& inks) {
    std::vector<uint16_t> shares;
    std::istringstream stream(inks);
    for (std::string share; std::getline(stream, share, ',');) shares.push_back(ShareOf(share));
    if (shares.size() != 4) throw Failure("It is: cmyk(CYAN,MAGENTA,YELLOW,BLACK), in percent.");
    PickedColor color;
    host->MakeCMYKColor({shares[0], shares[1], shares[2], shares[3]}, &color.color);
    return color;
}

// A name, the colour that the ink has on the screen, and how much of it there is, in percent.
PickedColor SpotColorOf(const std::string& ink) {
    const size_t first = ink.find(','), last = ink.rfind(',');
    if (first == 0 || first == last) throw Failure("It is: ink(NAME,COLOUR,PERCENT).");
    const std::optional<PickedColor> likeness = ColorOf(ink.substr(first + 1, last - first - 1));
    if (!likeness || !likeness->ink.empty()) throw Failure("An ink looks like a plain colour.");
    CMYKColor inks;
    host->ColorToCMYK(&likeness->color, &inks);
    PickedColor color{{}, ToHostText(ink.substr(0, first))};
    host->MakeCMYKColor(inks, &color.color);
    color.color.flags |= kColorSpot;
    host->CompleteColorSpec(&color.color, ShareOf(ink.substr(last + 1)));
    return color;
}

bool IsSpace(char character) {
    return std::isspace(uint8_t(character));
}

// From behind the opening quote up to the closing one.
std::string Quoted(const std::string& line, size_t& at) {
    std::string text;
    for (; at < line.size() && line[at] != '"'; ++at) {
        const bool isEscaped = line[at] == '\\' && at + 1 < line.size();
        if (isEscaped) ++at;
        text += isEscaped && line[at] == 'n' ? '\n' : isEscaped && line[at] == 't' ? '\t' : line[at];
    }
    if (at == line.size()) throw Failure("A double quote isn't closed.");
    return text;
}
} // namespace

Words SplitWords(const std::string& line) {
    Words words;
    bool isInWord = false;
    for (size_t at = 0; at < line.size(); ++at) {
        const bool isLast = at + 1 == line.size() || IsSpace(line[at + 1]);
        const bool endsAct = line[at] == ';' || (line[at] == ',' && isLast);
        if (endsAct) words.push_back(kThen);
        if (endsAct || IsSpace(line[at])) {
            isInWord = false;
            continue;
        }
        if (!isInWord) words.emplace_back();
        isInWord = true;
        words.back() += line[at] == '"' ? Quoted(line, ++at) : line.substr(at, 1);
    }
    return words;
}

double NumberOf(const std::string& word, double least, double most) {
    const std::optional<double> number = Read<double>(word);
    if (number && *number >= least && *number <= most) return *number;
    throw Failure('"' + word + "\" is no number from " + std::to_string(int(least)) + " to " +
                  std::to_string(int(most)) + ".");
}

PathPoint PlaceOf(const std::string& word) {
    const size_t comma = word.find(',');
    if (comma == std::string::npos) throw Failure('"' + word + "\" is no place, such as 100,250.");
    return {NumberOf(word.substr(0, comma), -kFarthest, kFarthest),
            NumberOf(word.substr(comma + 1), -kFarthest, kFarthest)};
}

std::vector<PathPoint> PlacesOf(const Words& words, size_t first) {
    std::vector<PathPoint> places;
    for (size_t i = first; i < words.size(); ++i) places.push_back(PlaceOf(words[i]));
    return places;
}

std::optional<PickedColor> ColorOf(const std::string& word) {
    if (Plain(word) == "none") return {};
    if (const std::optional<std::string> inks = Within("cmyk", word)) return ProcessColorOf(*inks);
    if (const std::optional<std::string> ink = Within("ink", word)) return SpotColorOf(*ink);
    const std::optional<int> value =
        word.size() == 7 && word[0] == '#' ? Read<int>(word.substr(1), 16) : ValueOf(kColors, word);
    if (!value || *value < 0)
        throw Failure('"' + word + "\" is no colour; there are #rrggbb, " + NamesIn(kColors) +
                      ", none, cmyk(0,80,95,0) and ink(Harbour,#104080,50).");
    const auto part = [&](int shift) { return uint16_t((*value >> shift & 0xff) * 0x101); };
    PickedColor color;
    host->MakeColorFromRGB({part(16), part(8), part(0)}, &color.color);
    return color;
}

int KeyOf(const std::string& name) {
    constexpr int kFunctionKeys = 12;
    if (name.size() == 1 && std::isalnum(uint8_t(name[0]))) return std::toupper(uint8_t(name[0]));
    if (const std::optional<int> key = ValueOf(kKeys, name)) return *key;
    for (int i = 0; i < kFunctionKeys; ++i)
        if (Plain(name) == 'f' + std::to_string(i + 1)) return VK_F1 + i;
    throw Failure("There is no key \"" + name + "\"; there are letters, digits, F1 to F12, " +
                  NamesIn(kKeys) + ".");
}

Settings ToHostText(Settings settings) {
    for (auto& [name, value] : settings) {
        name = ToHostText(name);
        value = ToHostText(value);
    }
    return settings;
}

std::u16string LettersOf(const std::string& word) {
    const std::u16string letters = InKnownLetters(IsUTF8(word) ? FromUTF8(word) : ToUnicode(word));
    const std::u16string_view missing = LetterWithoutFont(letters);
    if (missing.empty()) return letters;
    const std::string name = "the letter \"" + ToUTF8(missing) + '"';
    throw Failure(gdi::IsKnownLetter(missing[0])
                      ? "No font here can set " + name + "."
                      : "The program doesn't know " + name + ", whatever the font.");
}

std::string Plain(const std::string& label) {
    std::string plain = NameToUTF8(label.substr(0, label.find('\t')));
    std::erase(plain, '&');
    plain.erase(0, plain.find_first_not_of(' '));
    plain.erase(plain.find_last_not_of(" :.") + 1);
    for (char& character : plain) character = char(std::tolower(uint8_t(character)));
    return plain;
}

std::string Listed(const std::vector<std::string>& names) {
    std::string list;
    for (const std::string& name : names) list += (list.empty() ? "" : ", ") + FromHostText(name);
    return list.empty() ? "none" : list;
}
