// The pop-ups in which the user chooses a colour or a line style.
#include "Core/API/Drawing.h"
#include "Core/API/ObjectItems.h"
#include "Platform/Host/Attributes/Attributes.h"
#include "Platform/Host/Tables.h"
#include "Platform/Windows/User.h"

#include <cstdio>

namespace {
constexpr AttributeRef kLeft{-1};

// The row that was chosen, from 0; -1 when the user left the menu.
int Choose(HWND owner, const std::vector<std::string>& rows, int16_t left, int16_t bottom) {
    const HMENU menu = CreatePopupMenu();
    for (size_t row = 0; row < rows.size(); ++row) AppendMenuA(menu, 0, row + 1, rows[row].c_str());
    const int chosen = TrackPopupMenu(menu, TPM_RETURNCMD, left, bottom, 0, owner, nullptr);
    DestroyMenu(menu);
    return chosen - 1;
}

AttributeRef ChooseColourPopup(HWND owner, AttributeRef, int16_t left, int16_t bottom) {
    int32_t count;
    const Block<ColorSpec> colors = host->GetDocumentColorList(&count);
    std::vector<std::string> rows{"None"};
    for (int32_t i = 0; i < count; ++i) {
        char text[64];
        host->DescribeColor(&colors[i], text);
        rows.push_back(text);
    }
    const int row = Choose(owner, rows, left, bottom);
    AttributeRef chosen = row < 0 ? kLeft : AttributeRef{};
    if (row > 0) chosen = host->NewFill(kFillColor, &colors[row - 1], sizeof(ColorSpec), nullptr);
    host->DisposeBlock(colors);
    return chosen;
}

constexpr Fixed kWidths[] = {kFixedOne / 4, kFixedOne / 2, kFixedOne,
                             2 * kFixedOne, 4 * kFixedOne, 8 * kFixedOne};

std::string Points(Fixed length) {
    char text[16];
    std::snprintf(text, sizeof(text), "%g pt", length / double(kFixedOne));
    return text;
}

// A filled triangle; the caller frees it.
Block<LineEndRecord> NewArrowhead() {
    constexpr Fixed kLength = 12 * kFixedOne, kHalfWidth = 4 * kFixedOne;
    const ViewDrawProcs& draw = *hostGlobals->currentView->drawProcs;
    const RecordingRef recording = host->NewRecording();
    ViewSettings before;
    host->StartRecording(recording);
    draw.SaveViewDrawing(&before);
    draw.ResetViewDrawing();
    const ZVFixedPoint corners[] = {{0, 0}, {kHalfWidth, kLength}, {2 * kHalfWidth, 0}, {0, 0}};
    draw.DrawViewPolygon(kDrawFill, corners, 4);
    host->EndRecording(recording);
    draw.RestoreViewDrawing(&before);
    const AnyBlock picture = host->CloseRecording(recording);
    const int32_t pictureSize = host->GetBlockSize(picture),
                  size = pictureSize + int32_t(sizeof(LineEndRecord));
    Block<LineEndRecord> arrowhead;
    if (host->NewBlock(&arrowhead, size) == kNoError) {
        *arrowhead = LineEndRecord{size, -kHalfWidth, -kLength, kLength, {1, 1}, 0};
        host->MoveBytes(picture, arrowhead->picture, pictureSize);
    }
    host->DisposeBlock(picture);
    return arrowhead;
}

AttributeRef ChooseArrows(HWND owner, const PenRecord& pen, int16_t left, int16_t bottom) {
    constexpr int kAtStart = 1, kAtEnd = 2; // bits of the row
    const int row = Choose(owner, {"None", "Start", "End", "Both"}, left, bottom);
    if (row < 0 || !hostGlobals->currentView) return kLeft;
    const AttributeRef plain = host->NewPlainLineStyle(&pen);
    LineStyleDescription description;
    host->GetLineStyleDescription(plain, &description);
    host->ReleaseAttribute(plain);
    if (row & kAtStart) description.startArrow = NewArrowhead();
    if (row & kAtEnd) description.endArrow = NewArrowhead();
    const AttributeRef chosen = host->NewLineStyle(&description);
    host->DisposeLineStyleDescription(&description);
    return chosen;
}

AttributeRef ChooseLineStylePopup(HWND owner, int16_t palette, int16_t left, int16_t bottom) {
    PenRecord pen{kFixedOne, kFixedOne, 0, 0, 5 * kFixedOne, 0, 0, 0};
    if (palette == kArrowPalette) return ChooseArrows(owner, pen, left, bottom);
    std::vector<std::string> rows{"None"};
    if (palette != kDashPalette) {
        for (const Fixed width : kWidths) rows.push_back(Points(width));
        const int row = Choose(owner, rows, left, bottom);
        if (row <= 0) return row < 0 ? kLeft : AttributeRef{};
        pen.width = pen.height = kWidths[row - 1];
        return host->NewPlainLineStyle(&pen);
    }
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

void BuildPopups(AttributeProcs& procs) {
    procs.ChooseColourPopup = ChooseColourPopup;
    procs.ChooseLineStylePopup = ChooseLineStylePopup;
}
