#include "TOOLPROJ/HTML/Filter/TextStretch.h"

#include "TOOLPROJ/HTML/Fonts/FontName.h"
#include "TOOLPROJ/kits/exportfilter/Walk/ViewState.h"

#include <algorithm>
#include <utility>

void TextStretch::WriteRun(const DrawnRun& run) {
    TextStyleRecord wanted = style;
    ComputeRunStyle(run, wanted);
    wanted.link = run.link;
    if (wanted != runStyle) {
        CloseRunElement();
        runStyle = wanted;
        OpenRunElement();
    }
    element.AddText(WithBlanks(EncodeTextInFont(run.characters), run.EndsLine()));
    end = Settings().textPen.h + run.Width();
}

// Browsers show several blanks as one, and none at the beginning of a line. Those that end a line aren't
// seen.
std::string TextStretch::WithBlanks(std::string_view text, bool endsLine) {
    const size_t seen = endsLine ? std::max<size_t>(text.find_last_not_of(' ') + 1, 1) : text.size();
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
        const bool isBlank = text[i] == ' ', isKept = isBlank && afterBlank && i < seen;
        result += isKept ? "&nbsp;" : text.substr(i, 1);
        afterBlank = isBlank;
    }
    return result;
}

void TextStretch::OpenRunElement() {
    const auto open = [&](Keyword tag) -> CHtmlElement& {
        CHtmlElement& opened = element.OpenElement(tag, kElementOpen, kInLine);
        if (!runElement) runElement = &opened;
        return opened;
    };
    const HtmlAttributes difference = StyleDifference(style, runStyle);
    const auto has = [&](const char* value) {
        return size_t(std::ranges::count(difference, value, &HtmlAttribute::value));
    };
    if (difference.size() == has("italic") + has("bold") && (runStyle.link.empty() || difference.empty())) {
        if (has("italic")) open("i");
        if (has("bold")) open("b");
    } else {
        open("span").AddStyles(difference);
    }
    const std::optional<Site::Link> link =
        runStyle.link.empty() ? std::nullopt : site.FindLink(runStyle.link);
    if (!link) return;
    CHtmlElement& anchor = open("a");
    anchor.AddAttribute("href", link->url);
    anchor.AddAttribute("target", link->target);
    anchor.AddStyle("color", runStyle.color);
    anchor.AddStyle("text-decoration", runStyle.decoration);
    if (letsClicksThrough) anchor.AddStyle("pointer-events", "auto");
}

void TextStretch::CloseRunElement() {
    if (runElement) std::exchange(runElement, nullptr)->CloseElement(kInLine);
}

void TextStretch::WriteLineBreak() {
    element.OpenElement("br", kElementEmpty, kInLine);
    element.AddLineEnd();
    afterBlank = true;
}

void TextStretch::WriteTab() {
    CloseRunElement();
    CHtmlElement& tab = element.OpenElement("span", kElementOpen, kInLine);
    tab.AddStyle("white-space", "pre");
    tab.AddStyle("tab-size", "0");
    tab.AddText("\t");
    tab.CloseElement(kInLine);
}

void TextStretch::Close(bool lineBreak) {
    CloseRunElement();
    element.CloseElement(lineBreak);
}
