// The pop-ups in which the user chooses a colour or a line style.
#include "Core/API/Drawing.h"
#include "Core/API/ObjectItems.h"
#include "Platform/Host/Desk/Dialogs/DialogItem.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Ground/Alerts/Questions.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User.h"

#include <cstdio>

namespace {
constexpr AttributeRef kLeft{-1};

constexpr char kOther[] = "Other...";

// The command that was chosen; 0 when the user left the menu.
int Choose(HWND owner, HMENU menu, int16_t left, int16_t bottom) {
    const int chosen = TrackPopupMenu(menu, TPM_RETURNCMD, left, bottom, 0, owner, nullptr);
    DestroyMenu(menu);
    return chosen;
}

// The row that was chosen, from 0; -1 when the user left the menu.
int Choose(HWND owner, const std::vector<std::string>& rows, int16_t left, int16_t bottom) {
    const HMENU menu = CreatePopupMenu();
    for (size_t row = 0; row < rows.size(); ++row) AppendMenuA(menu, 0, row + 1, rows[row].c_str());
    return Choose(owner, menu, left, bottom) - 1;
}

AttributeRef ChooseColourPopup(HWND owner, AttributeRef current, int16_t left, int16_t bottom) {
    int32_t count;
    const Block<ColorSpec> colors = host->GetDocumentColorList(&count);
    std::vector<std::string> rows{"None"};
    for (int32_t i = 0; i < count; ++i) {
        char text[64];
        host->DescribeColor(&colors[i], text);
        rows.push_back(text);
    }
    rows.push_back(kOther);
    const int row = Choose(owner, rows, left, bottom);
    ColorSpec color{};
    if (row > 0 && row <= count) color = colors[row - 1];
    host->DisposeBlock(colors);
    if (row <= 0) return row < 0 ? kLeft : AttributeRef{};
    if (row > count) {
        if (host->GetFillKind(current) == kFillColor)
            color = *static_cast<const ColorSpec*>(host->GetFillRecord(current));
        if (!host->RunColorPopup(left, bottom, &color)) return kLeft;
    }
    return host->NewFill(kFillColor, &color, sizeof color, nullptr);
}

constexpr Fixed kWidths[] = {kFixedOne / 4, kFixedOne / 2, kFixedOne,
                             2 * kFixedOne, 4 * kFixedOne, 8 * kFixedOne};

std::string Points(Fixed length) {
    char text[16];
    std::snprintf(text, sizeof(text), "%g pt", length / double(kFixedOne));
    return text;
}

AttributeRef ChooseStroke(HWND owner, PenRecord& pen, int16_t left, int16_t bottom) {
    constexpr int kWidest = 500;
    std::vector<std::string> rows{"None"};
    for (const Fixed width : kWidths) rows.push_back(Points(width));
    rows.push_back(kOther);
    const int row = Choose(owner, rows, left, bottom);
    if (row < 0) return kLeft;
    if (row == int(rows.size()) - 1) {
        const std::optional<double> width = AskForNumber("Width of the line in points:", "1", 0, kWidest);
        if (!width) return kLeft;
        pen.width = pen.height = ToFixed(*width);
    } else {
        pen.width = pen.height = row == 0 ? 0 : kWidths[row - 1];
    }
    return pen.width == 0 ? AttributeRef{} : host->NewPlainLineStyle(&pen);
}

// Line ends are 8 points wide. Each is drawn from its top left, and points to the right.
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
    const RecordingRef recording = host->NewRecording();
    ViewSettings before;
    host->StartRecording(recording);
    draw.SaveViewDrawing(&before);
    draw.ResetViewDrawing();
    form.draw(draw);
    host->EndRecording(recording);
    draw.RestoreViewDrawing(&before);
    const AnyBlock picture = host->CloseRecording(recording);
    const int32_t pictureSize = host->GetBlockSize(picture),
                  size = pictureSize + int32_t(sizeof(LineEndRecord));
    Block<LineEndRecord> end;
    if (host->NewBlock(&end, size) == kNoError) {
        *end = LineEndRecord{size, -kEndWidth / 2, -form.reach, form.length, {1, !form.hasInside}, 0};
        host->MoveBytes(picture, end->picture, pictureSize);
    }
    host->DisposeBlock(picture);
    return end;
}

// The usual form stands in the menu itself, each of the others in a menu of its own.
AttributeRef ChooseArrows(HWND owner, const PenRecord& pen, int16_t left, int16_t bottom) {
    constexpr int kNone = 1, kFirst = 4, kAtStart = 1, kAtEnd = 2; // bits of the place
    constexpr const char* kPlaces[] = {nullptr, "Start", "End", "Both"};
    const HMENU menu = CreatePopupMenu();
    AppendMenuA(menu, 0, kNone, "None");
    for (size_t form = 0; form < std::size(kEndForms); ++form) {
        const HMENU places = form == 0 ? menu : CreatePopupMenu();
        for (size_t place = kAtStart; place < std::size(kPlaces); ++place)
            AppendMenuA(places, 0, kFirst * (form + 1) + place, kPlaces[place]);
        if (places != menu) AppendMenuA(menu, MF_POPUP, places.Number(), kEndForms[form].name);
    }
    const int chosen = Choose(owner, menu, left, bottom);
    if (chosen == 0 || !hostGlobals->currentView) return kLeft;

    const AttributeRef plain = host->NewPlainLineStyle(&pen);
    LineStyleDescription description;
    host->GetLineStyleDescription(plain, &description);
    host->ReleaseAttribute(plain);
    if (chosen != kNone) {
        const LineEndForm& form = kEndForms[chosen / kFirst - 1];
        if (chosen % kFirst & kAtStart) description.startArrow = NewLineEnd(form);
        if (chosen % kFirst & kAtEnd) description.endArrow = NewLineEnd(form);
    }
    const AttributeRef result = host->NewLineStyle(&description);
    host->DisposeLineStyleDescription(&description);
    return result;
}

AttributeRef ChooseLineStylePopup(HWND owner, int16_t palette, int16_t left, int16_t bottom) {
    PenRecord pen{kFixedOne, kFixedOne, 0, 0, 5 * kFixedOne, 0, 0, 0};
    if (palette == kArrowPalette) return ChooseArrows(owner, pen, left, bottom);
    if (palette != kDashPalette) return ChooseStroke(owner, pen, left, bottom);
    std::vector<std::string> rows{"None"};
    int32_t count;
    const Block<DashRecord> dashes = host->GetDashPatterns(&count);
    for (int32_t i = 0; i < count; ++i) {
        std::string lengths;
        for (int16_t j = 0; j < dashes[i].count; ++j)
            lengths += (j ? ", " : "") + Points(dashes[i].lengths[j]);
        rows.push_back(lengths);
    }
    const int row = Choose(owner, rows, left, bottom);
    AttributeRef chosen = row < 0 ? kLeft : host->NewPlainLineStyle(&pen);
    if (row > 0) {
        LineStyleDescription description;
        host->GetLineStyleDescription(chosen, &description);
        host->ReleaseAttribute(chosen);
        description.hasDash = 1;
        description.dash = dashes[row - 1];
        chosen = host->NewLineStyle(&description);
        host->DisposeLineStyleDescription(&description);
    }
    host->DisposeBlock(dashes);
    return chosen;
}
} // namespace

void BuildAttributePopUps(AttributeProcs& procs) {
    procs.ChooseColourPopup = ChooseColourPopup;
    procs.ChooseLineStylePopup = ChooseLineStylePopup;
}
