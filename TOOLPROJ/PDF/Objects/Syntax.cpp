#include "TOOLPROJ/PDF/Objects/Syntax.h"

#include "TOOLPROJ/PDF/Objects/PdfErrors.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace {
constexpr int64_t kLongLine = 70;

// A line of a string is broken after a blank between these two columns, else at the second.
constexpr size_t kFirstBreak = 40, kLastBreak = 60, kBreakSpan = kLastBreak - kFirstBreak;
constexpr size_t kWideLine = 80;

void BreakLongLine(TextOutput& out) {
    if (out.GetColumn() > kLongLine) out.WriteLineEnd();
}

void ContinueString(TextOutput& out) {
    out.WriteTextItem("\\", true);
}

void OpenString(TextOutput& out, size_t length) {
    const auto column = size_t(out.GetColumn()) + 1;
    if (column > kFirstBreak && column + length > kLastBreak) out.WriteLineEnd();
    out.Write("(");
}

// Wide strings keep all bytes as they are that readers take so.
void WriteEscaped(TextOutput& out, std::string_view text, bool isWide = false) {
    std::string escaped;
    for (const char character : text) {
        const auto byte = uint8_t(character);
        const bool isSpecial = byte == '(' || byte == ')' || byte == '\\' || byte == '\r';
        if (isSpecial || (!isWide && (byte < 0x20 || byte >= 0x80)))
            escaped += {'\\', char('0' + (byte >> 6)), char('0' + (byte >> 3 & 7)), char('0' + (byte & 7))};
        else
            escaped += character;
    }
    out.Write(escaped);
}
} // namespace

void WriteInteger(TextOutput& out, int64_t value) {
    BreakLongLine(out);
    char text[24];
    out.Write({text, std::to_chars(text, std::end(text), value).ptr});
}

// The digits of printf's "%7.5f" in a tenth of its time: a float times 100000 is exact as a double.
void WriteReal(TextOutput& out, float value) {
    constexpr int64_t kUnits = 100000;
    constexpr double kLargest = 1e13;
    BreakLongLine(out);
    const double size = std::isnan(value) ? 0 : std::min(std::abs(double(value)), kLargest);
    const int64_t units = std::llrint(size * kUnits);
    char text[32];
    char* end = text;
    if (std::signbit(value)) *end++ = '-';
    end = std::to_chars(end, text + 20, units / kUnits).ptr;
    if (units % kUnits) {
        char* const point = end;
        end = std::to_chars(point, std::end(text), kUnits + units % kUnits).ptr;
        *point = '.';
        while (end[-1] == '0') --end;
    }
    out.Write({text, end});
}

void WriteReference(TextOutput& out, int32_t number) {
    WriteInteger(out, number);
    out.Write(" 0 R");
}

bool WriteName(TextOutput& out, NameId id) {
    if (id == 0) return true;
    const std::optional<std::string_view> text = LookupNameText(id);
    if (!text) return PushError(kErrorUnknownName);
    if (id == kLineBreakName) {
        out.WriteLineEnd();
        return true;
    }
    BreakLongLine(out);
    out.Write("/" + EscapeName(*text));
    return true;
}

void WriteString(TextOutput& out, std::string_view text) {
    OpenString(out, text.size());
    auto column = size_t(out.GetColumn());
    if (column + text.size() >= kLastBreak) {
        if (column > kFirstBreak) {
            ContinueString(out);
            column = 0;
        }
        for (size_t from = kFirstBreak - column; from + kBreakSpan <= text.size(); from = kFirstBreak) {
            const size_t end =
                std::min(text.substr(0, from + kBreakSpan).find(' ', from), from + kBreakSpan - 1) + 1;
            WriteEscaped(out, text.substr(0, end));
            ContinueString(out);
            text.remove_prefix(end);
        }
    }
    WriteEscaped(out, text);
    out.Write(")");
}

void WriteWideString(TextOutput& out, std::u16string_view text) {
    std::string bytes;
    for (const char16_t unit : text) bytes += {char(unit >> 8), char(unit)};
    OpenString(out, bytes.size());
    out.Write("\xFE\xFF");
    const size_t piece = (kWideLine - std::min(size_t(out.GetColumn()), kLastBreak + 2) + 1) / 2 * 2;
    std::string_view rest = bytes;
    for (; rest.size() >= piece; rest.remove_prefix(piece)) {
        WriteEscaped(out, rest.substr(0, piece), true);
        ContinueString(out);
    }
    WriteEscaped(out, rest, true);
    out.Write(")");
}
