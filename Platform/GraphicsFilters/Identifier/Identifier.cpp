// imstype.dll: tells by the first bytes of a file which of our filters reads it.
#include "Platform/GraphicsFilters/Interface.h"
#include "Platform/Windows/Kernel/Paths.h"

#include <algorithm>
#include <cstring>
#include <fstream>
#include <strings.h>

using namespace std::string_view_literals;

namespace {
using Start = std::string_view;

bool HasAt(Start start, size_t offset, std::string_view wanted) {
    return start.size() > offset && start.substr(offset).starts_with(wanted);
}

// Printers' commands or a mail header may come first.
bool IsPdf(Start start) {
    return !start.starts_with("%!") && start.find("%PDF-") != Start::npos;
}

bool IsPostScript(Start start) {
    return start.starts_with("%!") || start.starts_with("\4%!") || start.starts_with("\xC5\xD0\xD3\xC6") ||
           (start.starts_with("\x1B%-12345X") && start.find("%!") != Start::npos);
}

// Also those of 64 bits, but not the many kinds that only begin like one.
bool IsTiff(Start start) {
    return start.starts_with("II*\0"sv) || start.starts_with("MM\0*"sv) || start.starts_with("II+\0"sv) ||
           start.starts_with("MM\0+"sv);
}

bool IsRiff(Start start, const char* form) {
    return start.size() > 12 && (start.starts_with("RIFF") || start.starts_with("RIFX")) &&
           strncasecmp(start.data() + 8, form, std::strlen(form)) == 0;
}

// The newer files are archives that name their kind first, or begin with the older file.
bool IsCorelDraw(Start start) {
    const auto holds = [&](std::string_view text) { return start.find(text) != Start::npos; };
    return IsRiff(start, "CDR") || IsRiff(start, "CDT") || start.starts_with("WL") ||
           (start.starts_with("PK\3\4") && (holds("vnd.corel") || holds("content/r")));
}

bool IsCorelExchange(Start start) {
    return IsRiff(start, "CMX");
}

bool IsWordPerfectGraphic(Start start) {
    return start.starts_with("\xFFWPC") && HasAt(start, 9, "\x16");
}

// "Begin metafile" with its name, and then an element of the next class.
bool IsBinaryCgm(Start start) {
    constexpr size_t kLongForm = 31;
    if (start.size() < 4 || start[0] != 0 || (start[1] & 0xE0) != 0x20) return false;
    size_t length = start[1] & kLongForm, next = 2;
    if (length == kLongForm) {
        length = size_t(uint8_t(start[2]) << 8 | uint8_t(start[3]));
        next = 4;
    }
    next += length + length % 2;
    return next < start.size() && (start[next] & 0xF0) == 0x10;
}

bool IsClearTextCgm(Start start) {
    for (;;) {
        start.remove_prefix(std::min(start.find_first_not_of(" \t\r\n"), start.size()));
        if (!start.starts_with('%')) break;
        start.remove_prefix(std::min(start.find('%', 1), start.size() - 1) + 1); // a comment
    }
    return start.size() > 5 && strncasecmp(start.data(), "BEGMF", 5) == 0;
}

constexpr struct {
    bool (*fits)(Start);
    const char* filterFile;
} kKinds[] = {
    {IsTiff, "ibtif2.flt"},
    {IsPostScript, "imps_2.flt"},
    {IsCorelDraw, "imcdr2.flt"},
    {IsCorelExchange, "imcmx2.flt"},
    {IsWordPerfectGraphic, "imwpg2.flt"},
    {IsBinaryCgm, "imcgm2.flt"},
    {IsClearTextCgm, "imcgm2.flt"},
    {IsPdf, "impdf2.flt"},
};
} // namespace

extern "C" [[gnu::visibility("default")]] uint32_t
IMSGetFileTypeInstalled(int32_t, const char* path, const FileTypeRow* rows, int32_t size, int32_t, int32_t) {
    char bytes[1024];
    std::ifstream file(NativePath(path), std::ios::binary);
    const Start start(bytes, size_t(file.read(bytes, sizeof bytes).gcount()));
    for (const auto& [fits, filterFile] : kKinds) {
        if (!fits(start)) continue;
        for (uint32_t row = 0; row < size / sizeof *rows; ++row)
            if (strcasecmp(rows[row].filterFile, filterFile) == 0) return row;
    }
    return kNoFileType;
}
