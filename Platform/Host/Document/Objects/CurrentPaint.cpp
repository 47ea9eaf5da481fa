// What new objects and new text get.
#include "Platform/Host/Document/Objects/CurrentPaint.h"

#include "Core/API/Tools.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Parts.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Tools.h"

#include <algorithm>
#include <string>
#include <unordered_set>

namespace {
constexpr AttributeRef kWhite{2};

constexpr PenRecord kPlainPen{kFixedOne, kFixedOne, 0, 0, 5 * kFixedOne, 0, 0, 0};

struct CurrentPaint {
    AttributeRef fill = kWhite;
    AttributeRef pen = hostGlobals->blackFill;
    AttributeRef lineStyle;
    AttributeRef textFill = hostGlobals->blackFill;
    AttributeRef textBackground, textFrame, textFrameLine;
    bool isPenTarget = false;

    CurrentPaint() {
        lineStyle = NewPlainLineStyle(&kPlainPen);
        for (const AttributeRef attribute : {fill, this->pen, textFill}) RetainAttribute(attribute);
    }
};

template <AttributeRef CurrentPaint::*kPart> AttributeRef Get() {
    const AttributeRef attribute = State<CurrentPaint>().*kPart;
    RetainAttribute(attribute);
    return attribute;
}

template <AttributeRef CurrentPaint::*kPart> void Set(AttributeRef attribute) {
    SetAttribute(State<CurrentPaint>().*kPart, attribute);
    CurrentPaintParams params{kPart != &CurrentPaint::fill};
    SendNotification(kNotifyCurrentPaintChanged, &params);
}
} // namespace

AttributeRef GetDefaultTextColour(int16_t part) {
    return part == kTextFrame ? Get<&CurrentPaint::textFrame>() : Get<&CurrentPaint::textBackground>();
}

static void SetDefaultTextColour(AttributeRef fill, int16_t part) {
    CurrentPaint& paint = State<CurrentPaint>();
    SetAttribute(part == kTextFrame ? paint.textFrame : paint.textBackground, fill);
    if (part == kTextFrame && fill && !paint.textFrameLine)
        paint.textFrameLine = NewPlainLineStyle(&kPlainPen); // or it wouldn't show
}

static void SetDefaultTextFrameLine(AttributeRef lineStyle) {
    CurrentPaint& paint = State<CurrentPaint>();
    SetAttribute(paint.textFrameLine, lineStyle);
    if (lineStyle && !paint.textFrame) SetAttribute(paint.textFrame, hostGlobals->blackFill);
}

void GiveTextDefaults(ObjectRef text) {
    const CurrentPaint& paint = State<CurrentPaint>();
    AssignObjectFill(text, paint.textBackground);
    AssignObjectPen(text, paint.textFrame);
    AssignObjectLineStyle(text, paint.textFrameLine);
}

bool IsPenColorTarget() {
    return State<CurrentPaint>().isPenTarget;
}

static bool ColourButtonsBlocked() {
    return !HasActiveDocument();
}

// Arrowheads of the present line style go to new lines.
static bool UsesDocumentArrowheads() {
    const Attribute* style = FindAttribute(State<CurrentPaint>().lineStyle);
    return style && (!style->startArrow.empty() || !style->endArrow.empty());
}

// White and black, then the plain colours of the document's objects in the order in which they are found.
Block<ColorSpec> GetDocumentColorList(int32_t* count) {
    struct Colors : std::vector<ColorSpec> {
        std::unordered_set<std::string> known;
        void Add(const ColorSpec& color) {
            if (known.emplace(reinterpret_cast<const char*>(&color), sizeof color).second) push_back(color);
        }
    } colors;
    colors.Add(hostGlobals->whiteColorSpec);
    colors.Add(hostGlobals->standardColor);
    ForEachObject(
        [](ObjectRef reference, void* data) {
            for (const AttributeRef paint : {GetObjectFill(reference), GetObjectPen(reference)})
                if (GetFillKind(paint) == kFillColor)
                    static_cast<Colors*>(data)->Add(*static_cast<const ColorSpec*>(GetFillRecord(paint)));
            return 0;
        },
        &colors, 0);
    Block<ColorSpec> list;
    *count = 0;
    if (NewBlock(&list, int64_t(colors.size() * sizeof(ColorSpec))) != kNoError) return nullptr;
    std::ranges::copy(colors, &list[0]);
    *count = int32_t(colors.size());
    return list;
}

void SetPenColorTarget(bool isPen) {
    State<CurrentPaint>().isPenTarget = isPen;
}

AttributeRef GetCurrentFill() {
    return Get<&CurrentPaint::fill>();
}

AttributeRef GetCurrentPen() {
    return Get<&CurrentPaint::pen>();
}

AttributeRef GetCurrentLineStyle() {
    return Get<&CurrentPaint::lineStyle>();
}

void SetCurrentFill(AttributeRef fill) {
    Set<&CurrentPaint::fill>(fill);
}

void SetCurrentPen(AttributeRef pen) {
    Set<&CurrentPaint::pen>(pen);
}

void SetCurrentLineStyle(AttributeRef lineStyle) {
    if (hostGlobals->textFrameAttribute) return SetDefaultTextFrameLine(lineStyle);
    Set<&CurrentPaint::lineStyle>(lineStyle);
}

void BuildCurrentPaint(AttributeProcs& procs) {
    procs.GetCurrentFill = GetCurrentFill;
    procs.GetCurrentPen = GetCurrentPen;
    procs.GetCurrentLineStyle = GetCurrentLineStyle;
    procs.SetCurrentLineStyle = SetCurrentLineStyle;
    procs.GetCurrentTextFill = Get<&CurrentPaint::textFill>;
    procs.GetDefaultTextColour = GetDefaultTextColour;
    procs.SetDefaultTextColour = SetDefaultTextColour;
    procs.IsPenColorTarget = IsPenColorTarget;
    procs.ColourButtonsBlocked = ColourButtonsBlocked;
    procs.UsesDocumentArrowheads = UsesDocumentArrowheads;
    procs.UsesToolArrowheads = UsesDocumentArrowheads;
    procs.GetDocumentColorList = GetDocumentColorList;
}
