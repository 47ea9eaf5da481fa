#include "TOOLPROJ/HTML/Fonts/FontFileNames.h"

#include <algorithm>
#include <cstdint>
#include <iomanip>

namespace {
bool ReadLine(std::istream& file, std::string& line) {
    constexpr size_t kLongestLine = 255;
    const auto endsLine = [](int c) { return c == '\r' || c == '\n'; };
    line.clear();
    if (file.peek() == EOF) return false;
    for (int c; (c = file.get()) != EOF && !endsLine(c);)
        if (line.size() < kLongestLine) line += char(c);
    while (endsLine(file.peek())) file.get();
    return true;
}
} // namespace

std::string FindTrueTypeName(std::string_view table, int nameId) {
    constexpr size_t kHeaderSize = 6, kRecordSize = 12, kMostBytes = 255;
    constexpr size_t kMicrosoft = 3, kUnicode = 1, kAmericanEnglish = 0x409;
    const auto word = [&](size_t at) { return size_t(uint8_t(table[at]) << 8 | uint8_t(table[at + 1])); };
    if (table.size() < kHeaderSize) return "";
    const size_t end = std::min(table.size(), kHeaderSize + word(2) * kRecordSize);
    for (size_t at = kHeaderSize; at + kRecordSize <= end; at += kRecordSize) {
        if (word(at) != kMicrosoft || word(at + 2) != kUnicode || word(at + 4) != kAmericanEnglish ||
            word(at + 6) != size_t(nameId))
            continue;
        const size_t length = word(at + 8), start = word(4) + word(at + 10);
        if (start + length > table.size()) return "";
        std::string name;
        for (size_t i = 1; i < std::min(length, kMostBytes); i += 2) name += table[start + i];
        return name.c_str();
    }
    return "";
}

std::string ReadType1FamilyName(std::istream& program) {
    std::string line;
    do
        if (!ReadLine(program, line)) return "";
    while (!line.starts_with('/'));
    while (line.find("/FamilyName") == line.npos)
        if (!ReadLine(program, line) || line.find("eexec") != line.npos) return "";
    const size_t open = line.find('('), close = line.find(')');
    if (close == line.npos || open > close) return "";
    std::string name = line.substr(open + 1, close - open - 1);
    name.erase(name.find_last_not_of(' ') + 1);
    return name.erase(0, name.find_first_not_of(' '));
}

PfmNames ReadPfmNames(std::istream& metrics) {
    constexpr int kFaceAt = 105, kDriverInfoAt = 139, kLongestName = 79;
    char header[147];
    if (!metrics.read(header, sizeof header)) return {};
    const auto wordAt = [&](int field) {
        uint32_t offset = 0;
        for (int i = 3; i >= 0; --i) offset = offset << 8 | uint8_t(header[field + i]);
        std::string word;
        metrics.clear();
        metrics.seekg(offset) >> std::setw(kLongestName) >> word;
        return std::string(word.c_str());
    };
    return {wordAt(kFaceAt), wordAt(kDriverInfoAt)};
}
