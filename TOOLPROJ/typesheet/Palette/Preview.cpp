#include "TOOLPROJ/typesheet/Palette/Preview.h"

#include "Core/API/Drawing.h"
#include "Platform/Windows/Modules.h"
#include "Platform/Windows/User.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/typesheet/Attributes/Apply.h"
#include "TOOLPROJ/typesheet/Module.h"

#include <algorithm>
#include <cstring>
#include <string_view>

namespace {
constexpr WORD kRawData = 10; // the kind of resource
constexpr WORD kGreySample = 1230, kSample = 1231;
constexpr Fixed kSmallestShown = 9 * kFixedOne;

std::string_view SampleText(WORD number) {
    const auto found = FindResourceA(moduleInstance, MAKEINTRESOURCEA(number), MAKEINTRESOURCEA(kRawData));
    const auto* const text =
        found ? static_cast<const char*>(LockResource(LoadResource(moduleInstance, found))) : nullptr;
    return text ? text : "";
}

ShortRect Inset(ShortRect rect, int horizontal, int vertical) {
    return {int16_t(rect.top + vertical), int16_t(rect.left + horizontal), int16_t(rect.bottom - vertical),
            int16_t(rect.right - horizontal)};
}

TextStyle PlainStyle(AttributeRef fill) {
    TextStyle style{};
    style.font = 1;
    style.size = 12;
    style.fill = fill;
    style.scaleH = style.scaleV = style.scaleHDenominator = style.scaleVDenominator = 1;
    return style;
}

void Append(TextRecord& text, std::string_view characters, const TextStyle& style) {
    const ApplyMask all(~kCharTypeStyle);
    host->InsertStyledText(text.length, characters.data(), int32_t(characters.size()), &style, all.mask,
                           &text);
}

void RaiseSmallSizes(TextRecord& text) {
    for (int16_t i = 0; i < text.runs->styleCount; i++)
        text.styles[i].SetSize(std::max(text.styles[i].Size(), kSmallestShown));
    for (int32_t i = 0; i < text.paragraphs->formatCount; i++)
        if (Fixed& leading = text.paragraphs->formats[i].fixedLeading; leading > 0)
            leading = std::max(leading, kSmallestShown);
}

void DrawParagraphs(TextRecord& text, const ShortRect& frame, const StyleDefinition& definition) {
    constexpr uint16_t kGrey = 0x7f7f;
    ColorSpec color;
    host->MakeColorFromRGB({kGrey, kGrey, kGrey}, &color);
    const OwnedAttribute grey(host->NewFill(kFillColor, &color, sizeof color, nullptr));
    Append(text, SampleText(kGreySample), PlainStyle(grey.Get()));
    const int32_t middle = text.length;
    Append(text, SampleText(kSample), PlainStyle(hostGlobals->blackFill));
    Append(text, SampleText(kGreySample), PlainStyle(grey.Get()));
    host->SetTextSelection(middle, middle, &text);
    if (definition.paragraphMask)
        host->ApplyParagraphFormat(&text, definition.paragraphMask, &definition.format);
    RaiseSmallSizes(text);
    host->DrawTextRecordInRect(&frame, &text, 1, 0, 2);
}

void DrawName(TextRecord& text, const ShortRect& frame, const char* name, const StyleDefinition& definition) {
    TextStyle style = PlainStyle(hostGlobals->blackFill);
    host->CopyTextAttributes(&style, definition.characterMask, &definition.style);
    text.fitsWidth = 1;
    Append(text, name, style);
    RaiseSmallSizes(text);
    host->RelayoutText(&text);
    ShortPoint wanted, centre;
    ShortRect place = text.frame;
    host->RectCenterPoint(&frame, &wanted);
    host->RectCenterPoint(&place, &centre);
    host->OffsetRectangle(&place, int16_t(wanted.h - centre.h), int16_t(wanted.v - centre.v));
    host->DrawTextRecordInRect(&place, &text, 1, 0, 2);
}

void DrawSample(const ShortRect& area) {
    TypeAttributes attributes = GetCurrentTypeAttributes();
    attributes.MarkValidAsChanged();
    attributes.styleChanged = 0; // a chosen style's values are in the record
    const bool showsParagraph = !attributes.showCharacterStyle;
    const ViewDrawProcs& view = *hostGlobals->currentView->drawProcs;
    if (showsParagraph) view.SetViewScale(kFixedOne / 2, kFixedOne / 2);
    const int scale = showsParagraph ? 2 : 1;
    const ShortRect scaled{int16_t(area.top * scale), int16_t(area.left * scale),
                           int16_t(area.bottom * scale), int16_t(area.right * scale)};
    const ShortRect frame = Inset(scaled, 8 * scale, 4 * scale);
    TextRecord* const text = host->NewTextRecord(frame);
    if (!text) return;
    const ReplacedValue building(hostGlobals->textBatchFlag, 1);
    if (showsParagraph)
        DrawParagraphs(*text, frame, DefineChanges(attributes));
    else
        DrawName(*text, frame, attributes.fontName, DefineChanges(attributes));
    host->DisposeTextRecord(text);
}
} // namespace

void DrawTypePreview(const DialogDrawing& item) {
    host->DrawFrameRect(item.dc, &item.bounds);
    const ShortRect area = Inset(item.bounds, 2, 2);
    const RECT paper{area.left, area.top, area.right, area.bottom};
    FillRect(item.dc, &paper, HBRUSH(GetStockObject(WHITE_BRUSH)));
    if (!hostGlobals->currentView) return;
    const int saved = SaveDC(item.dc);
    IntersectClipRect(item.dc, paper.left, paper.top, paper.right, paper.bottom);
    host->PushDrawingPort(item.dc, 0, 1);
    DrawSample(area);
    host->PopDrawingPort(0);
    RestoreDC(item.dc, saved);
}
