#include "Platform/Windows/Kernel/Profile.h"

#include "Platform/Windows/Kernel/Paths.h"

#include <fstream>
#include <strings.h>

namespace kernel {
namespace {
std::string_view Trimmed(std::string_view text) {
    constexpr std::string_view kSpace = " \t\r";
    const size_t first = text.find_first_not_of(kSpace);
    return first == text.npos ? std::string_view()
                              : text.substr(first, text.find_last_not_of(kSpace) - first + 1);
}

bool SameName(std::string_view a, std::string_view b) {
    return a.size() == b.size() && strncasecmp(a.data(), b.data(), a.size()) == 0;
}

// The name between brackets, nothing when the line is no section's head.
std::string_view SectionName(std::string_view line) {
    line = Trimmed(line);
    const size_t end = line.find(']');
    return line.starts_with('[') && end != line.npos ? Trimmed(line.substr(1, end - 1)) : std::string_view();
}

std::string_view ValueName(std::string_view line) {
    line = Trimmed(line);
    return line.starts_with(';') ? std::string_view() : Trimmed(line.substr(0, line.find('=')));
}
} // namespace

Profile::Profile(const char* file) {
    std::ifstream stream(NativePath(SettingsFolder() + file));
    for (std::string line; std::getline(stream, line);) lines.push_back(line);
}

std::optional<Profile::Range> Profile::Find(std::string_view section) const {
    for (size_t i = 0; i < lines.size(); i++) {
        if (!SameName(SectionName(lines[i]), Trimmed(section))) continue;
        size_t end = i + 1;
        while (end < lines.size() && SectionName(lines[end]).empty()) end++;
        return Range{i + 1, end};
    }
    return std::nullopt;
}

std::optional<std::string> Profile::Value(std::string_view section, std::string_view name) const {
    const Range range = Find(section).value_or(Range{0, 0});
    for (size_t i = range.begin; i < range.end; i++) {
        const size_t equals = lines[i].find('=');
        if (equals == std::string::npos || !SameName(ValueName(lines[i]), Trimmed(name))) continue;
        std::string_view value = Trimmed(std::string_view(lines[i]).substr(equals + 1));
        const bool isQuoted = value.size() >= 2 && value.front() == value.back() &&
                              (value.front() == '"' || value.front() == '\'');
        return std::string(isQuoted ? value.substr(1, value.size() - 2) : value);
    }
    return std::nullopt;
}

std::vector<std::string> Profile::Sections() const {
    std::vector<std::string> names;
    for (const std::string& line : lines)
        if (const std::string_view name = SectionName(line); !name.empty()) names.emplace_back(name);
    return names;
}

} // namespace kernel
