// Texts laid out in a rectangle.
#include "Platform/Windows/Gdi.h"
#include <algorithm>
#include <cstring>
#include <string>
#include <string_view>
#include <vector>

namespace {

struct Line {
    std::string text;
    int underlined = -1; // the character after an &
};

class TextBox {
public:
    TextBox(HDC dc, const RECT& box, UINT format) : dc(dc), box(box), format(format) {
        GetTextMetricsA(dc, &metrics);
        lineHeight = metrics.tmHeight + (format & DT_EXTERNALLEADING ? metrics.tmExternalLeading : 0);
    }

    void Add(std::string_view text) {
        while (!text.empty()) {
            const size_t end =
                format & DT_SINGLELINE ? text.size() : std::min(text.find_first_of("\r\n"), text.size());
            AddParagraph(WithoutPrefixes(text.substr(0, end)));
            // A carriage return and a line feed end one line.
            text.remove_prefix(std::min(end + (text.substr(end, 2) == "\r\n" ? 2 : 1), text.size()));
        }
    }

    int Height() const { return int(lines.size()) * lineHeight; }

    int Width() const {
        int width = 0;
        for (const Line& line : lines) width = std::max(width, WidthOf(line.text));
        return width;
    }

    // Answers how far below the rectangle's top the text ends.
    int Draw() const {
        int y = box.top;
        if (format & DT_SINGLELINE) {
            if (format & DT_VCENTER)
                y += (box.bottom - box.top - Height()) / 2;
            else if (format & DT_BOTTOM)
                y = box.bottom - Height();
        }
        for (const Line& line : lines) {
            DrawLine(line, y);
            y += lineHeight;
        }
        return y - box.top;
    }

private:
    Line WithoutPrefixes(std::string_view text) const {
        Line line;
        for (size_t i = 0; i < text.size(); i++) {
            if (text[i] == '&' && !(format & DT_NOPREFIX)) {
                if (++i == text.size()) break;
                if (text[i] != '&') line.underlined = int(line.text.size());
            }
            line.text += text[i];
        }
        return line;
    }

    // Splits a paragraph where its words no longer fit.
    void AddParagraph(Line rest) {
        const int width = box.right - box.left;
        while (format & DT_WORDBREAK && WidthOf(rest.text) > width) {
            size_t end = std::string::npos;
            for (size_t space = rest.text.find(' '); space != std::string::npos;
                 space = rest.text.find(' ', space + 1)) {
                if (end != std::string::npos && WidthOf(rest.text.substr(0, space)) > width) break;
                end = space;
            }
            if (end == std::string::npos) break;
            const int next = int(end) + 1;
            const bool isUnderlinedHere = rest.underlined < next;
            lines.push_back({rest.text.substr(0, end), isUnderlinedHere ? rest.underlined : -1});
            rest = {rest.text.substr(size_t(next)), isUnderlinedHere ? -1 : rest.underlined - next};
        }
        if (format & DT_END_ELLIPSIS && WidthOf(rest.text) > width) {
            while (!rest.text.empty() && WidthOf(rest.text + "...") > width) rest.text.pop_back();
            rest.text += "...";
        }
        lines.push_back(std::move(rest));
    }

    // Calls back with the parts between tabs and where they start, and answers where the last one ends.
    template <class Callback> int ForParts(std::string_view text, Callback&& callback) const {
        const int tab = metrics.tmAveCharWidth * 8;
        int x = 0;
        while (true) {
            const size_t end = format & DT_EXPANDTABS ? std::min(text.find('\t'), text.size()) : text.size();
            SIZE size;
            GetTextExtentPoint32A(dc, text.data(), int(end), &size);
            callback(x, text.substr(0, end));
            x += size.cx;
            if (end == text.size()) return x;
            x = (x / tab + 1) * tab;
            text.remove_prefix(end + 1);
        }
    }

    int WidthOf(std::string_view text) const {
        return ForParts(text, [](int, std::string_view) {});
    }

    void DrawLine(const Line& line, int y) const {
        const int room = box.right - box.left - WidthOf(line.text);
        const int x = box.left + (format & DT_CENTER ? room / 2 : format & DT_RIGHT ? room : 0);
        ForParts(line.text, [&](int at, std::string_view part) {
            ExtTextOutA(dc, x + at, y, format & DT_NOCLIP ? 0 : ETO_CLIPPED, &box, part.data(),
                        UINT(part.size()), nullptr);
        });
        if (line.underlined < 0) return;
        const std::string_view before = std::string_view(line.text).substr(0, size_t(line.underlined));
        const int left = x + WidthOf(before), top = y + metrics.tmAscent + 1;
        const int right = x + WidthOf(std::string_view(line.text).substr(0, before.size() + 1));
        const HBRUSH brush = CreateSolidBrush(GetTextColor(dc));
        const RECT underline{left, top, right, top + 1};
        FillRect(dc, &underline, brush);
        DeleteObject(brush);
    }

    HDC dc;
    RECT box;
    UINT format;
    TEXTMETRICA metrics{};
    int lineHeight;
    std::vector<Line> lines;
};

} // namespace

int DrawTextA(HDC dc, const char* text, int length, RECT* rectangle, UINT format) {
    if (!text || !rectangle || GetObjectType(dc) == 0) return 0;
    TextBox box(dc, *rectangle, format);
    box.Add({text, length < 0 ? std::strlen(text) : size_t(length)});
    if (format & DT_CALCRECT) {
        rectangle->right = rectangle->left + box.Width();
        rectangle->bottom = rectangle->top + box.Height();
        return box.Height();
    }
    const UINT align = SetTextAlign(dc, TA_LEFT | TA_TOP);
    const int height = box.Draw();
    SetTextAlign(dc, align);
    return height;
}
