#include "TOOLPROJ/PDF/Fonts/Type1Files.h"

#include "TOOLPROJ/kits/exportfilter/Support/Texts.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <map>
#include <utility>

namespace {
constexpr size_t kLongestName = 63;
constexpr size_t kNowhere = std::string_view::npos;

std::string_view ReadLine(std::string_view& rest) {
    const std::string_view line = rest.substr(0, rest.find_first_of("\r\n"));
    rest.remove_prefix(std::min(rest.find_first_not_of("\r\n", line.size()), rest.size()));
    return line;
}

std::string_view FirstWord(std::string_view text) {
    constexpr std::string_view kEnds(" \t\r\n\0", 5);
    return text.substr(0, std::min(text.find_first_of(kEnds), kLongestName));
}

// "/Name" or "(Name)".
std::string_view ParseTextValue(std::string_view value) {
    if (value.starts_with('/')) return FirstWord(value.substr(1));
    if (value.starts_with('(')) value.remove_prefix(1);
    const size_t end = value.find(')');
    return end == kNowhere ? "" : value.substr(0, std::min(end, kLongestName));
}

std::optional<std::array<int32_t, 4>> ParseBox(std::string_view value) {
    constexpr double kLargest = 1e6;
    if (value.starts_with('{') || value.starts_with('[')) value.remove_prefix(1);
    std::array<int32_t, 4> box;
    for (int32_t& side : box) {
        value = SkipBlanks(value);
        double number = 0;
        const auto [end, error] = std::from_chars(value.data(), value.data() + value.size(), number);
        if (error != std::errc() || !(std::abs(number) < kLargest)) return std::nullopt;
        side = int32_t(number);
        value.remove_prefix(size_t(end - value.data()));
    }
    return box;
}

// Where the 512 zeros behind the encrypted part begin; the end without them.
size_t FindTrailer(std::string_view program) {
    size_t start = program.rfind("cleartomark");
    if (start == kNowhere) return program.size();
    for (size_t zeros = 512; zeros > 0 && start > 0; --start) {
        const char before = program[start - 1];
        if (before != '0' && !std::isspace(uint8_t(before))) break;
        zeros -= before == '0';
    }
    return start;
}

// Binary ones have another character among their first four.
bool IsHexadecimal(std::string_view encrypted) {
    return std::ranges::all_of(encrypted.substr(0, 4), [](uint8_t c) { return std::isxdigit(c); });
}

std::string FromHexadecimal(std::string_view digits) {
    std::string bytes, pair;
    for (const char digit : digits) {
        if (std::isxdigit(uint8_t(digit))) pair += digit;
        if (pair.size() == 2) bytes += char(std::stoi(std::exchange(pair, ""), nullptr, 16));
    }
    return bytes;
}

uint32_t LittleEndian(std::string_view bytes, size_t at, size_t size) {
    uint32_t value = 0;
    for (size_t i = size; i-- > 0;) value = value << 8 | uint8_t(bytes[at + i]);
    return value;
}
} // namespace

std::optional<Type1HeaderInfo> ParseType1Header(std::string_view program) {
    Type1HeaderInfo info;
    std::map<std::string_view, std::string_view> values; // the first of each key
    for (std::string_view rest = program; !rest.empty();) {
        const std::string_view line = ReadLine(rest);
        if (line.starts_with('/')) {
            const auto end =
                std::find_if_not(line.begin() + 1, line.end(), [](uint8_t c) { return std::isalnum(c); });
            values.emplace(std::string_view(line.begin() + 1, end), SkipBlanks({end, line.end()}));
        } else if (!values.empty() && line.find("eexec") != kNowhere) {
            info.clearLength = program.size() - rest.size();
            break;
        }
    }
    const auto box = ParseBox(values["FontBBox"]);
    if (!box) return std::nullopt;
    info.fontBBox = *box;
    info.fontName = ParseTextValue(values["FontName"]);
    info.isFixedPitch = FirstWord(values["isFixedPitch"]) == "true";
    info.hasStandardEncoding = values["Encoding"].starts_with("StandardEncoding");
    return info;
}

std::string ReadType1Program(std::string_view file) {
    constexpr char kSegment = '\x80', kEnd = 3;
    constexpr size_t kSegmentHeader = 6;
    if (!file.starts_with(kSegment)) return std::string(file);
    std::string program;
    while (file.size() > kSegmentHeader && file[0] == kSegment && file[1] != kEnd) {
        const std::string_view segment = file.substr(kSegmentHeader, LittleEndian(file, 2, 4));
        program += segment;
        file.remove_prefix(kSegmentHeader + segment.size());
    }
    return program;
}

Type1Parts SplitType1Program(std::string_view program, size_t clearLength) {
    const std::string_view rest = program.substr(clearLength);
    const size_t trailer = FindTrailer(rest);
    const std::string_view encrypted = rest.substr(0, trailer);
    return {program.substr(0, clearLength),
            IsHexadecimal(encrypted) ? FromHexadecimal(encrypted) : std::string(encrypted),
            rest.substr(trailer)};
}

std::optional<PfmInfo> ReadPfm(std::string_view file) {
    constexpr size_t kHeaderSize = 147, kExtendedMetricsSize = 52;
    if (file.size() < kHeaderSize) return std::nullopt;
    const auto word = [&](size_t at) { return int16_t(LittleEndian(file, at, 2)); };
    PfmInfo info{};
    info.dfInternalLeading = word(76);
    info.dfExternalLeading = word(78);
    info.dfItalic = uint8_t(file[80]);
    info.dfWeight = word(83);
    info.dfAvgWidth = word(91);
    info.dfMaxWidth = word(93);
    info.dfFirstChar = uint8_t(file[95]);
    info.dfLastChar = uint8_t(file[96]);
    info.dfDefaultChar = uint8_t(file[97]);
    const size_t dfExtMetricsOffset = LittleEndian(file, 119, 4), dfExtentTable = LittleEndian(file, 123, 4),
                 dfDriverInfo = LittleEndian(file, 139, 4);
    if (info.dfLastChar < info.dfFirstChar || dfExtMetricsOffset + kExtendedMetricsSize > file.size() ||
        dfExtentTable + 2 * size_t(info.dfLastChar - info.dfFirstChar + 1) > file.size() ||
        dfDriverInfo > file.size())
        return std::nullopt;

    info.etmCapHeight = word(dfExtMetricsOffset + 14);
    info.etmXHeight = word(dfExtMetricsOffset + 16);
    info.etmSlant = word(dfExtMetricsOffset + 22);
    if (dfDriverInfo) info.postScriptName = FirstWord(file.substr(dfDriverInfo));
    for (size_t code = info.dfFirstChar; code <= info.dfLastChar; ++code)
        info.widths[code] = word(dfExtentTable + 2 * (code - info.dfFirstChar));
    return info;
}
