#include "Platform/Host/Desk/Dialogs/LineEnds.h"

#include "Core/API/Drawing.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Views/Recording.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User.h"

#include <utility>

namespace {
// Line ends are 8 points wide on a pen of one point. Each is drawn from its top left, and points to the
// right.
constexpr Fixed kEndWidth = 8 * kFixedOne, kEndLength = 12 * kFixedOne;
constexpr ZVFixedPoint kTriangle[] = {{0, 0}, {kEndWidth / 2, kEndLength}, {kEndWidth, 0}, {0, 0}};
constexpr FixedRect kDot{0, 0, kEndWidth, kEndWidth};

const struct LineEndForm {
    const char* name;
    Fixed reach;    // from the left to the place that lies on the line's end
    Fixed length;   // by which the line is cut short
    bool hasInside; // which covers what lies below, instead of the line's colour
    void (*draw)(const ViewDrawProcs&);
} kEndForms[] = {
    {"Filled", kEndLength, kEndLength, false,
     [](const ViewDrawProcs& draw) { draw.DrawViewPolygon(kDrawFill, kTriangle, 4); }},
    {"Hollow", kEndLength, kEndLength, true,
     [](const ViewDrawProcs& draw) { draw.DrawViewPolygon(kDrawFrameAndFill, kTriangle, 4); }},
    {"Open", kEndLength, 0, false,
     [](const ViewDrawProcs& draw) { draw.DrawViewPolygon(kDrawFrame, kTriangle, 3); }},
    {"Dot", kEndWidth / 2, 0, false, [](const ViewDrawProcs& draw) { draw.DrawViewOval(kDrawFill, &kDot); }},
    {"Tick", kEndWidth / 2, 0, false,
     [](const ViewDrawProcs& draw) {
         draw.DrawViewLine({kEndWidth, 0}, {0, kEndWidth});
     }},
};

// The caller frees it.
Block<LineEndRecord> NewLineEnd(const LineEndForm& form) {
    const ViewDrawProcs& draw = *hostGlobals->currentView->drawProcs;
    const RecordingRef recording = NewRecording();
    ViewSettings before;
    StartRecording(recording);
    draw.SaveViewDrawing(&before);
    draw.ResetViewDrawing();
    form.draw(draw);
    EndRecording(recording);
    draw.RestoreViewDrawing(&before);
    const AnyBlock picture = CloseRecording(recording);
    const int32_t pictureSize = GetBlockSize(picture), size = pictureSize + int32_t(sizeof(LineEndRecord));
    Block<LineEndRecord> end;
    if (NewBlock(&end, size) == kNoError) {
        *end = LineEndRecord{size, -kEndWidth / 2, -form.reach, form.length, {1, !form.hasInside, true}, 0};
        MoveBytes(picture, end->picture, pictureSize);
    }
    DisposeBlock(picture);
    return end;
}

constexpr const char* kPlaces[] = {"Start", "End", "Both"};
constexpr size_t kAtStart = 1, kAtEnd = 2; // bits of a place's number, from 1
} // namespace

// The usual form goes without its name.
std::vector<std::string> LineEndNames() {
    std::vector<std::string> names{"None"};
    for (const LineEndForm& form : kEndForms)
        for (const char* place : kPlaces)
            names.push_back((&form == kEndForms ? "" : std::string(form.name) + " > ") + place);
    return names;
}

void SetLineEnds(LineStyleDescription& style, size_t name) {
    DisposeBlock(std::exchange(style.startArrow, nullptr));
    DisposeBlock(std::exchange(style.endArrow, nullptr));
    if (name == 0) return;
    const LineEndForm& form = kEndForms[(name - 1) / std::size(kPlaces)];
    const size_t places = (name - 1) % std::size(kPlaces) + 1;
    if (places & kAtStart) style.startArrow = NewLineEnd(form);
    if (places & kAtEnd) style.endArrow = NewLineEnd(form);
}

// The usual form stands in the menu itself, each of the others in a menu of its own.
AttributeRef ChooseLineEnds(HWND owner, const PenRecord& pen, int16_t left, int16_t bottom) {
    const HMENU menu = CreatePopupMenu();
    size_t command = 1;
    AppendMenuA(menu, 0, command, "None");
    for (const LineEndForm& form : kEndForms) {
        const HMENU places = &form == kEndForms ? menu : CreatePopupMenu();
        for (const char* place : kPlaces) AppendMenuA(places, 0, ++command, place);
        if (places != menu) AppendMenuA(menu, MF_POPUP, places.Number(), form.name);
    }
    const int chosen = TrackPopupMenu(menu, TPM_RETURNCMD, left, bottom, 0, owner, nullptr);
    DestroyMenu(menu);
    if (chosen == 0 || !hostGlobals->currentView) return AttributeRef{-1};

    const AttributeRef plain = NewPlainLineStyle(&pen);
    LineStyleDescription style;
    GetLineStyleDescription(plain, &style);
    ReleaseAttribute(plain);
    SetLineEnds(style, size_t(chosen) - 1);
    const AttributeRef result = NewLineStyle(&style);
    DisposeLineStyleDescription(&style);
    return result;
}
