#include "Platform/Windows/Kernel/Profile.h"

#include "Platform/Windows/Kernel.h"
#include "Platform/Windows/Kernel/CopyText.h"
#include "Platform/Windows/Kernel/Errors.h"
#include "Platform/Windows/Kernel/Paths.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <cstring>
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

Profile::Profile(const char* file)
    : path(std::strpbrk(file, "/\\:") ? NativePath(file) : NativePath(SettingsFolder() + file)) {
    std::ifstream stream(path);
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

std::vector<std::string> Profile::Names(std::string_view section) const {
    std::vector<std::string> names;
    const Range range = Find(section).value_or(Range{0, 0});
    for (size_t i = range.begin; i < range.end; i++)
        if (const std::string_view name = ValueName(lines[i]); !name.empty()) names.emplace_back(name);
    return names;
}

void Profile::Set(std::string_view section, const char* name, const char* value) {
    std::optional<Range> range = Find(section);
    const auto at = [&](size_t line) { return lines.begin() + ptrdiff_t(line); };
    if (!name) {
        if (range) lines.erase(at(range->begin - 1), at(range->end));
        return;
    }
    if (!range && !value) return;
    if (!range) {
        lines.push_back("[" + std::string(section) + "]");
        range = Range{lines.size(), lines.size()};
    }
    const auto line = std::find_if(at(range->begin), at(range->end), [&](const std::string& candidate) {
        return SameName(ValueName(candidate), Trimmed(name));
    });
    const bool isThere = line != at(range->end);
    const std::string text = std::string(name) + "=" + (value ? value : "");
    if (isThere && value)
        *line = text;
    else if (isThere)
        lines.erase(line);
    else if (value)
        lines.insert(line, text);
}

// Written beside the old file and then put in its place, so that a failure leaves the old one.
bool Profile::Save() const {
    const std::string temporary = path + ".new";
    std::ofstream stream(temporary);
    for (const std::string& line : lines) stream << line << '\n';
    stream.close();
    if (stream && std::rename(temporary.c_str(), path.c_str()) == 0) return true;
    SetLastError(ErrorFor(errno));
    std::remove(temporary.c_str());
    return false;
}
} // namespace kernel

using kernel::Profile;

// A list of texts, each ended by a zero and the whole by another one; cut when the room is too small, which
// the result size - 2 tells.
static DWORD GiveList(const std::vector<std::string>& texts, char* buffer, DWORD size) {
    std::string list;
    for (const std::string& text : texts) list += text + '\0';
    const size_t length = list.copy(buffer, size >= 2 ? size - 2 : 0);
    std::memset(buffer + length, 0, std::min<size_t>(size - length, 2));
    return DWORD(length);
}

DWORD GetPrivateProfileStringA(const char* section, const char* name, const char* otherwise, char* value,
                               DWORD size, const char* file) {
    if (size == 0) return 0;
    const Profile profile(file);
    if (!section) return GiveList(profile.Sections(), value, size);
    if (!name) return GiveList(profile.Names(section), value, size);
    return DWORD(CopyText(profile.Value(section, name).value_or(otherwise ? otherwise : ""), value, size));
}

UINT GetPrivateProfileIntA(const char* section, const char* name, int otherwise, const char* file) {
    const std::optional<std::string> text = Profile(file).Value(section, name);
    return UINT(text ? int(std::strtol(text->c_str(), nullptr, 0)) : otherwise);
}

BOOL WritePrivateProfileStringA(const char* section, const char* name, const char* value, const char* file) {
    Profile profile(file);
    profile.Set(section, name, value);
    return profile.Save();
}

static constexpr char kSharedProfile[] = "win.ini";

DWORD GetProfileStringA(const char* section, const char* name, const char* otherwise, char* value,
                        DWORD size) {
    return GetPrivateProfileStringA(section, name, otherwise, value, size, kSharedProfile);
}
UINT GetProfileIntA(const char* section, const char* name, int otherwise) {
    return GetPrivateProfileIntA(section, name, otherwise, kSharedProfile);
}
BOOL WriteProfileStringA(const char* section, const char* name, const char* value) {
    return WritePrivateProfileStringA(section, name, value, kSharedProfile);
}
