// The pop-ups in which the user chooses a colour or a line style.
#include "Core/API/Drawing.h"
#include "Core/API/ObjectItems.h"
#include "Platform/Host/Desk/Dialogs/Colors.h"
#include "Platform/Host/Desk/Dialogs/DialogItem.h"
#include "Platform/Host/Desk/Dialogs/Dialogs.h"
#include "Platform/Host/Desk/Dialogs/LineEnds.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Views/Device.h"
#include "Platform/Host/Ground/Alerts/Questions.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Windows/Gdi/Pixels.h"
#include "Platform/Windows/User.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstring>
#include <utility>

constexpr AttributeRef kLeft{-1};

constexpr char kOther[] = "Other...";

// A small picture of a colour, which the caller deletes.
static HBITMAP MakePatch(const ColorSpec& color) {
    constexpr int kWidth = 14, kHeight = 11;
    std::array<gdi::Rgb, size_t(kWidth) * kHeight> pixels{}; // with a black edge
    for (int y = 1; y < kHeight - 1; ++y)
        std::fill_n(&pixels[size_t(y * kWidth + 1)], kWidth - 2, gdi::RgbOf(ColorOf(color)));
    return CreateBitmap(kWidth, kHeight, 1, 32, pixels.data());
}

// The row that was chosen, from 0; -1 when the user left the menu. Each row may have a picture before it.
static int Choose(HWND owner, const std::vector<std::string>& rows, int16_t left, int16_t bottom,
                  const std::vector<HBITMAP>& pictures = {}) {
    const HMENU menu = CreatePopupMenu();
    for (size_t row = 0; row < rows.size(); ++row) AppendMenuA(menu, 0, row + 1, rows[row].c_str());
    MENUITEMINFOA info{};
    info.cbSize = sizeof info;
    info.fMask = MIIM_CHECKMARKS;
    for (size_t row = 0; row < pictures.size(); ++row) {
        info.hbmpUnchecked = pictures[row];
        SetMenuItemInfoA(menu, UINT(row), TRUE, &info);
    }
    const int chosen = TrackPopupMenu(menu, TPM_RETURNCMD, left, bottom, 0, owner, nullptr);
    DestroyMenu(menu);
    return chosen - 1;
}

// The list of the document's colours has no names of inks.
static std::string InkOf(const ColorSpec& color) {
    std::pair<const ColorSpec&, std::string> search{color, ""};
    const auto look = [](ObjectRef object, void* data) -> int32_t {
        auto& [wanted, name] = *static_cast<std::pair<const ColorSpec&, std::string>*>(data);
        for (const AttributeRef paint : {GetObjectFill(object), GetObjectPen(object)})
            if (const Attribute* found = FindAttribute(paint);
                found && found->kind == kFillColor &&
                !std::memcmp(found->data.data(), &wanted, sizeof wanted))
                name = found->name;
        return !name.empty();
    };
    if (color.flags & kColorSpot) ForEachObject(look, &search, 0);
    return search.second;
}

static std::string Describe(const ColorSpec& color) {
    char text[64];
    const std::string ink = InkOf(color);
    ink.empty()
        ? DescribeColor(&color, text)
        : void(std::snprintf(text, sizeof text, "%.50s %d%%", ink.c_str(), color.tint * 100 / 0xFFFF));
    return text;
}

AttributeRef ChooseColourPopup(HWND owner, AttributeRef current, int16_t left, int16_t bottom) {
    int32_t count;
    const Block<ColorSpec> colors = GetDocumentColorList(&count);
    std::vector<std::string> rows{"None"};
    std::vector<HBITMAP> patches{{}};
    for (int32_t i = 0; i < count; ++i) {
        rows.push_back(Describe(colors[i]));
        patches.push_back(MakePatch(colors[i]));
    }
    rows.push_back(kOther);
    const int row = Choose(owner, rows, left, bottom, patches);
    for (const HBITMAP patch : patches) DeleteObject(patch);
    ColorSpec color{};
    if (row > 0 && row <= count) color = colors[row - 1];
    DisposeBlock(colors);
    if (row <= 0) return row < 0 ? kLeft : AttributeRef{};
    if (row > count) {
        if (GetFillKind(current) == kFillColor)
            color = *static_cast<const ColorSpec*>(GetFillRecord(current));
        if (!RunColorPopup(left, bottom, &color)) return kLeft;
    }
    const std::string ink = row > count ? PickedInk() : InkOf(color);
    return NewFill(kFillColor, &color, sizeof color, ink.c_str());
}

constexpr Fixed kWidths[] = {kFixedOne / 4, kFixedOne / 2, kFixedOne,
                             2 * kFixedOne, 4 * kFixedOne, 8 * kFixedOne};

static std::string Points(Fixed length) {
    char text[16];
    std::snprintf(text, sizeof(text), "%g pt", length / double(kFixedOne));
    return text;
}

static AttributeRef ChooseStroke(HWND owner, PenRecord& pen, int16_t left, int16_t bottom) {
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
    return pen.width == 0 ? AttributeRef{} : NewPlainLineStyle(&pen);
}

AttributeRef ChooseLineStylePopup(HWND owner, int16_t palette, int16_t left, int16_t bottom) {
    PenRecord pen{kFixedOne, kFixedOne, 0, 0, 5 * kFixedOne, 0, 0, 0};
    if (palette == kArrowPalette) return ChooseLineEnds(owner, pen, left, bottom);
    if (palette != kDashPalette) return ChooseStroke(owner, pen, left, bottom);
    std::vector<std::string> rows{"None"};
    int32_t count;
    const Block<DashRecord> dashes = GetDashPatterns(&count);
    for (int32_t i = 0; i < count; ++i) {
        std::string lengths;
        for (int16_t j = 0; j < dashes[i].count; ++j)
            lengths += (j ? ", " : "") + Points(dashes[i].lengths[j]);
        rows.push_back(lengths);
    }
    const int row = Choose(owner, rows, left, bottom);
    AttributeRef chosen = row < 0 ? kLeft : NewPlainLineStyle(&pen);
    if (row > 0) {
        LineStyleDescription description;
        GetLineStyleDescription(chosen, &description);
        ReleaseAttribute(chosen);
        description.hasDash = 1;
        description.dash = dashes[row - 1];
        chosen = NewLineStyle(&description);
        DisposeLineStyleDescription(&description);
    }
    DisposeBlock(dashes);
    return chosen;
}

void BuildAttributePopUps(AttributeProcs& procs) {
    procs.ChooseColourPopup = ChooseColourPopup;
    procs.ChooseLineStylePopup = ChooseLineStylePopup;
}
