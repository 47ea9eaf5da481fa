// The Style page: the list, and the chosen style in words and as a sample.
#include "Core/API/Drawing.h"
#include "TOOLPROJ/kits/drafting/Points.h"
#include "TOOLPROJ/objectpanel/Styles/Styles.h"

#include <cstdio>
#include <numbers>

namespace objectspecs {
namespace {
constexpr int32_t kPreview = 267, kDescription = 268, kStylePopup = 282;
constexpr uint32_t kMsgGetLineStyleName = 0xd000004;

std::vector<ObjectStyleRecord> styles;
size_t currentStyle = 0; // from 1; 0 is "No Style"

std::string DescribeStroke(const LineParts& line, uint32_t mask) {
    char text[256] = {};
    if (line.kind == kFillColor) {
        const auto& pen = *static_cast<const PenRecord*>(static_cast<void*>(line.data));
        std::snprintf(text, sizeof text, "%.2f x %.2fpt, %.2f %c \r\n", InPoints(pen.width),
                      InPoints(pen.height), InPoints(pen.angle) * 180 / std::numbers::pi, 0xB0);
        return text;
    }
    if (const ListenerRef tool = line.kind ? host->FindToolByKind(int32_t(line.kind)) : ListenerRef{})
        host->SendToolMessage(tool, kMsgGetLineStyleName, text);
    if (!text[0] && !(mask & kStyleStroke)) return std::string(LoadResString(kTextNoPen)) + " \r\n";
    return std::string(text[0] ? text : "Unknown") + " Stroke: " + " \r\n";
}

std::string Describe(const ObjectStyleRecord& style) {
    if (style.mask == 0) return "";
    const std::string inks = "Fill Ink: " + (style.fill ? NameOfInk(style.fill) : "No Fill Ink") + ";\r\n" +
                             "Stroke Ink: " + (style.pen ? NameOfInk(style.pen) : "No Frame Ink") + ";\r\n";
    if (!style.lineStyle) return inks + LoadResString(kTextNoPen).GetResString() + "\r\n";
    const LineParts line(style.lineStyle);
    return inks + DescribeStroke(line, style.mask) + (line.hasDash ? "Has Dash:" : "No Dash:") + "\r\n" +
           (line.startArrow || line.endArrow ? "Has Arrow:" : "No Arrow:");
}

void DrawPreview(const DialogDrawing& drawing) {
    if (!hostGlobals->currentView) return;
    FixedRect sample;
    host->RectToFixedRect(&drawing.bounds, &sample);
    host->InsetFixedRect(&sample, 5 * kFixedOne, 5 * kFixedOne);
    host->PushDrawingPort(drawing.dc, 0, 1);
    const ViewDrawProcs& draw = *hostGlobals->currentView->drawProcs;
    draw.ResetViewDrawing();
    const ObjectStyleRecord style = ChosenStyle();
    if (style.fill) draw.SetDrawFill(style.fill);
    if (style.pen) draw.SetDrawPen(style.pen);
    if (style.lineStyle) draw.SetDrawLineStyle(style.lineStyle);
    draw.DrawViewRect(kDrawFrameAndFill, &sample);
    host->PopDrawingPort(0);
    host->DrawFrameRect(drawing.dc, &drawing.bounds);
}

void ShowChoice() {
    host->SetDialogItemText(stylePage, kDescription, Describe(ChosenStyle()).c_str());
    host->InvalidateDialogItem(stylePage, kPreview);
    ConfigureStrip();
}
} // namespace

void LoadStyles(const char* chosenName) {
    const std::string chosen = chosenName ? chosenName : ChosenStyle().name;
    ForgetStyles();
    if (!stylePage) return;
    host->AddPopUpMenuItem(stylePage, kStylePopup, moduleInstance, kTextNoStyle, kTextNoStyle);
    for (AttributeRef style = host->FirstObjectStyle(); style; style = host->NextObjectStyle(style)) {
        ObjectStyleRecord record;
        host->ReadObjectStyle(style, &record);
        if (record.hidden) continue;
        record.style = style;
        styles.push_back(record);
        host->AddDialogItemEntry(stylePage, kStylePopup, record.name);
        if (chosen == record.name) currentStyle = styles.size();
    }
    host->SetDialogItemValue(stylePage, kStylePopup, double(currentStyle + 1));
    ShowChoice();
}

void ForgetStyles() {
    styles.clear();
    currentStyle = 0;
}

bool HasChosenStyle() {
    return currentStyle != 0;
}

ObjectStyleRecord ChosenStyle() {
    return currentStyle ? styles[currentStyle - 1] : ObjectStyleRecord{};
}

bool IsStyleName(const std::string& name) {
    return std::ranges::any_of(styles, [&](const ObjectStyleRecord& style) { return name == style.name; });
}

std::string NameOfInk(AttributeRef ink) {
    char name[256] = {};
    if (ink) host->GetAttributeName(ink, name);
    if (!name[0] && host->GetFillKind(ink) == kFillColor)
        host->DescribeColor(static_cast<const ColorSpec*>(host->GetFillRecord(ink)), name);
    return name;
}

uint8_t StylePageProc(HWND, int32_t item, uint32_t message, void* data) {
    switch (message) {
    case kMsgDialogInit:
        host->AddTextItem(stylePage, kDescription);
        host->AddUserItem(stylePage, kPreview);
        [[fallthrough]];
    case kPageActivated:
        LoadStyles();
        return 1;
    case kMsgDialogDrawItem:
        DrawPreview(*static_cast<DialogDrawing*>(data));
        return 1;
    case kMsgDialogItemHit:
        if (item == kApply) ApplyChosenStyle();
        if (item != kStylePopup) return 1;
        currentStyle = size_t(std::max(host->GetDialogItemValue(stylePage, item), 1.0)) - 1;
        ShowChoice();
        return 1;
    case kMsgDialogClose:
        ForgetStyles();
        return 0;
    default:
        return 0;
    }
}

} // namespace objectspecs
