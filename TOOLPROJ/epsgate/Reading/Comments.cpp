#include "TOOLPROJ/epsgate/Reading/Comments.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <strings.h>
#include <utility>

namespace {
using Words = std::string_view;

void Skip(Words& text, const char* characters) {
    text.remove_prefix(std::min(text.size(), text.find_first_not_of(characters)));
}

// Takes the next word off the text; empty at its end.
std::string NextWord(Words& text, const char* separators = " ") {
    Skip(text, separators);
    const std::string word(text.substr(0, text.find_first_of(separators)));
    text.remove_prefix(word.size());
    return word;
}

// A word, or what stands between parentheses.
std::string NextName(Words& text) {
    Skip(text, " ");
    if (!text.starts_with('(')) return NextWord(text);
    const std::string name(text.substr(1, text.find(')') - 1));
    text.remove_prefix(std::min(text.size(), name.size() + 2));
    return name;
}

std::optional<double> NextNumber(Words& text) {
    const std::string word = NextWord(text, " \t");
    double number = 0;
    if (std::from_chars(word.data(), word.data() + word.size(), number).ec != std::errc() ||
        !std::isfinite(number))
        return {};
    return number;
}

// The whole points around the box.
bool ParseNumbers(Words text, ShortRect& box) {
    Skip(text, ": ");
    double values[4];
    for (double& value : values) {
        const std::optional<double> number = NextNumber(text);
        if (!number) return false;
        value = std::clamp<double>(*number, INT16_MIN, INT16_MAX);
    }
    const auto [left, right] = std::minmax(values[0], values[2]);
    const auto [top, bottom] = std::minmax(values[1], values[3]);
    box = {int16_t(std::floor(top)), int16_t(std::floor(left)), int16_t(std::ceil(bottom)),
           int16_t(std::ceil(right))};
    return true;
}

struct Plate {
    OwnerCode fileType = 0;
    uint32_t offset = 0, length = 0;
};

void AddColorEntry(EpsfComments& comments, Words given, const ColorSpec* color, const Plate& plate = {}) {
    Skip(given, " ");
    if (given.empty()) return;
    const std::string name(given.substr(0, sizeof(EpsfColorEntry::name) - 1));
    std::vector<EpsfColorEntry>& entries = comments.colorEntries;
    const auto found = std::ranges::find_if(entries, [&](const EpsfColorEntry& each) {
        return strcasecmp(each.name, name.c_str()) == 0 &&
               (!color || !each.color.model || each.color.model == color->model);
    });
    const bool isNew = found == entries.end();
    EpsfColorEntry& entry = isNew ? entries.emplace_back() : *found;
    if (isNew) name.copy(entry.name, name.size());
    if (color) entry.color = *color;
    if (entry.offset || entry.length || entry.fileType) return;
    entry.fileType = plate.fileType;
    entry.offset = plate.offset;
    entry.length = plate.length;
}

constexpr struct ProcessInk {
    const char* name;
    char letter;
    uint32_t flag;
    AttributeRef AttributeGlobals::*ink;
} kProcessInks[] = {{"Cyan", 'C', kUsesCyan, &AttributeGlobals::processCyan},
                    {"Magenta", 'M', kUsesMagenta, &AttributeGlobals::processMagenta},
                    {"Yellow", 'Y', kUsesYellow, &AttributeGlobals::processYellow},
                    {"Black", 'K', kUsesBlack, &AttributeGlobals::processBlack}};

void AddHostInk(EpsfComments& comments, AttributeRef ink, const Plate& plate = {}) {
    char name[256];
    host->GetAttributeName(ink, name);
    AddColorEntry(comments, name, static_cast<const ColorSpec*>(host->GetFillRecord(ink)), plate);
}

void UseInk(EpsfComments& comments, const ProcessInk& ink, const Plate& plate = {}) {
    comments.info.colorFlags |= ink.flag;
    AddHostInk(comments, hostGlobals->*ink.ink, plate);
}

void AddCustomColor(EpsfComments& comments, const std::string& name, CMYKColor inks) {
    ColorSpec color;
    host->MakeCMYKColor(inks, &color);
    host->CompleteColorSpec(&color, 0xFFFF);
    AddColorEntry(comments, name, &color);
}

void ReadBoundingBox(EpsfComments& comments, Words text) {
    comments.hasBoundingBox = ParseNumbers(text, comments.info.boundingBox);
}

template <uint8_t (EpsfHeaderInfo::*field)[32]> void ReadText(EpsfComments& comments, Words text) {
    uint8_t* const to = comments.info.*field;
    to[0] = uint8_t(text.copy(reinterpret_cast<char*>(to + 1), 31));
}

void ReadProcessColors(EpsfComments& comments, Words text) {
    for (Skip(text, ": "); !text.empty();) {
        const std::string name = NextName(text);
        for (const ProcessInk& ink : kProcessInks)
            if (strcasecmp(name.c_str(), ink.name) == 0) UseInk(comments, ink);
    }
}

void ReadPlateLetters(EpsfComments& comments, Words text) {
    for (const char letter : text)
        for (const ProcessInk& ink : kProcessInks)
            if (letter == ink.letter) UseInk(comments, ink);
}

template <size_t ink> void ReadPlate(EpsfComments& comments, Words) {
    comments.info.colorFlags |= kHasPlateFiles;
    UseInk(comments, kProcessInks[ink], {FourCC("EPS ")});
}

void ReadPlateFile(EpsfComments& comments, Words text) {
    const std::string name = NextName(text), type = NextWord(text), place = NextWord(text);
    Plate plate{type == "EPS"    ? FourCC("EPS ")
                : type == "TIFF" ? FourCC("TIFF")
                : type == "JPEG" ? FourCC("JPEG")
                                 : 0};
    if (place.starts_with('#')) {
        plate.offset = uint32_t(std::strtoul(place.c_str() + 1, nullptr, 10));
        plate.length = uint32_t(std::strtoul(NextWord(text).c_str(), nullptr, 10));
        uint32_t& first = comments.info.firstPlateOffset;
        if (plate.offset && (!first || plate.offset < first)) first = plate.offset;
    }
    if (name.empty()) return;
    AddColorEntry(comments, name, nullptr, plate);
    comments.info.colorFlags |= kHasPlateComment;
}

void ReadCustomNames(EpsfComments& comments, Words text) {
    for (Skip(text, ": "); !text.empty(); comments.info.colorFlags |= kUsesCustomColors)
        AddCustomColor(comments, NextName(text), {0, 0, 0, 0xFFFF});
}

void ReadCustomInks(EpsfComments& comments, Words text) {
    Skip(text, ": ");
    const auto next = [&] {
        return uint16_t(int(std::clamp(NextNumber(text).value_or(0), 0.0, 1.0) * 255) * 257);
    };
    const CMYKColor inks{next(), next(), next(), next()};
    AddCustomColor(comments, NextName(text), inks);
}

void ReadFonts(EpsfComments& comments, Words text) {
    for (std::string name; !(name = NextWord(text, ", ")).empty();)
        if (std::ranges::count(comments.fonts, name) == 0) comments.fonts.push_back(name);
}

void ReadResources(EpsfComments& comments, Words text) {
    if (NextWord(text, ", ") == "font") ReadFonts(comments, text);
}

constexpr struct Keyword {
    Words start;
    void (*read)(EpsfComments& comments, Words text);
    bool goesOn = false; // in lines that begin with %%+
} kKeywords[] = {
    {"%%BoundingBox", ReadBoundingBox},
    {"%%Creator", ReadText<&EpsfHeaderInfo::creator>},
    {"%%Title", ReadText<&EpsfHeaderInfo::title>},
    {"%%CreationDate", ReadText<&EpsfHeaderInfo::creationDate>},
    {"%%DocumentProcessColors", ReadProcessColors, true},
    {"%%ColorPlates", ReadPlateLetters},
    {"%%CyanPlate", ReadPlate<0>},
    {"%%MagentaPlate", ReadPlate<1>},
    {"%%YellowPlate", ReadPlate<2>},
    {"%%BlackPlate", ReadPlate<3>},
    {"%%PlateFile", ReadPlateFile},
    {"%%DocumentCustomColors", ReadCustomNames, true},
    {"%%CMYKCustomColor", ReadCustomInks, true},
    {"%%DocumentNeededFonts", ReadFonts, true},
    {"%%DocumentFonts", ReadFonts, true},
    {"%%DocumentNeededResources:", ReadResources, true},
    {"%%DocumentResources:", ReadResources, true},
};

class CommentReader {
public:
    explicit CommentReader(EpsfComments& comments) : comments(comments) {}

    void Read(Words line) {
        if (line.starts_with("%%+")) {
            if (list) list->read(comments, line.substr(3));
            return;
        }
        list = nullptr;
        const Keyword* const keyword = std::ranges::find_if(
            kKeywords, [&](const Keyword& each) { return line.starts_with(each.start); });
        if (keyword == std::end(kKeywords)) return;
        if (line.ends_with("(atend)")) return atEnd.push_back(keyword->start);
        const size_t colon = !keyword->start.ends_with(':');
        keyword->read(comments, line.substr(std::min(line.size(), keyword->start.size() + colon)));
        if (keyword->goesOn) list = keyword;
    }

    // Of what the header leaves to the end, the last of its kind.
    void ReadEnd(const EpsfFile& file) {
        if (atEnd.empty()) return;
        const int32_t length = std::min(file.layout.postScriptLength, 1 << 16);
        std::string tail(size_t(length), '\0');
        if (file.Read(file.layout.postScriptOffset + file.layout.postScriptLength - length, length,
                      tail.data()))
            return;
        for (const Words keyword : std::exchange(atEnd, {})) {
            Words rest = Words(tail).substr(std::min(tail.size(), tail.rfind(keyword)));
            do Read(NextWord(rest, "\r\n"));
            while (rest.substr(std::min(rest.size(), rest.find_first_not_of("\r\n"))).starts_with("%%+"));
        }
    }

private:
    EpsfComments& comments;
    const Keyword* list = nullptr; // that lines with %%+ go on
    std::vector<Words> atEnd;
};
} // namespace

EpsfComments ReadEpsfComments(const EpsfFile& file) {
    EpsfComments comments;
    CommentReader reader(comments);
    int32_t position = file.layout.postScriptOffset;
    for (std::string line; file.ReadLine(position, line) == kNoError && line.starts_with('%') &&
                           !line.starts_with("%%EndComments");)
        reader.Read(line);
    reader.ReadEnd(file);
    if (comments.colorEntries.empty()) AddHostInk(comments, hostGlobals->processBlack);
    return comments;
}
