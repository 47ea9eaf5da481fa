#include "Platform/Host/Desk/Palettes/Palettes.h"
#include "Platform/Host/Application.h"
#include "Platform/Host/Desk/Dialogs/WindowStates.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Testing/TestModule.h"
#include "Platform/Windows/User.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace {
constexpr OwnerCode kOwner = FourCC("pals");
constexpr char kStrip[] = "STYLEDLGBAR"; // a character more than a record takes

class Palettes : public testing::Test {
protected:
    Palettes() { application.LoadModules({MODULE_FOLDER "/FirstTestModule.ZVT"}); }

    static RECT PlaceOf(HWND window) {
        RECT place;
        GetWindowRect(window, &place);
        return place;
    }
    Application application;
};

HWND bar, pages[2];
std::vector<HWND> activated;

LRESULT TakePageMessage(HWND page, UINT message, WPARAM, LPARAM) {
    if (message == kPageActivated) activated.push_back(page);
    return 0;
}

void BuildPages(HWND frame) {
    const HINSTANCE module = ModuleInstance(FindToolIndex(kFirstModule));
    const RECT bounds{0, 0, 300, 200};
    bar = host->CreateButtonBar(frame, &bounds, 0);
    const PageRecord page{module, 100, TakePageMessage};
    for (HWND& window : pages) window = host->AddBarButton(bar, &page, "Page", {}, 0);
    PanelRecord strip{};
    std::copy_n(kStrip, 10, strip.name);
    const auto declines = [](HWND, int32_t, uint32_t, void*) { return uint8_t(0); };
    host->CreateEmbeddedDialog(frame, module, 100, declines, &strip);
}

LRESULT TakePaletteMessage(HWND window, UINT message, WPARAM, LPARAM lParam) {
    if (message == kPaletteDescribe) {
        auto& description = *reinterpret_cast<PaletteDescription*>(lParam);
        description.width = 300;
        description.height = 400;
        description.owner = kOwner;
    }
    if (message == kPaletteCreate) BuildPages(GetParent(window));
    if (message == kPaletteDestroyed) host->SaveWindowState(window, kOwner, 1, 0);
    return 1;
}
} // namespace

TEST_F(Palettes, HavePagesAndAStripBelowThem) {
    activated.clear();
    const HWND palette = host->CreatePaletteWindow(10, 10, TakePaletteMessage);
    ASSERT_TRUE(palette);
    EXPECT_FALSE(host->IsWindowShown(palette));
    ShowPaletteWindow(palette);
    EXPECT_EQ(host->FindPaletteWindow(kOwner, 0), palette);
    EXPECT_FALSE(host->FindPaletteWindow(kFirstModule, 0));

    const HWND strip = host->FindPanelWindow(palette, kStrip);
    ASSERT_TRUE(strip);
    EXPECT_GE(PlaceOf(strip).top, PlaceOf(bar).bottom);

    EXPECT_TRUE(host->IsWindowShown(pages[0]));
    EXPECT_FALSE(host->IsWindowShown(pages[1]));
    SelectBarButton(bar, 1);
    EXPECT_FALSE(host->IsWindowShown(pages[0]));
    EXPECT_EQ(host->GetBarCurrentPage(bar), pages[1]);
    EXPECT_EQ(activated, (std::vector<HWND>{pages[0], pages[1]}));

    const RECT before = PlaceOf(pages[1]), smaller{0, 0, 0, PlaceOf(bar).bottom - PlaceOf(bar).top - 50};
    host->SizePaletteWindow(bar, &smaller);
    EXPECT_EQ(PlaceOf(pages[1]).bottom, before.bottom - 50);
    EXPECT_EQ(PlaceOf(pages[1]).right, before.right);
    host->RemovePanel(palette, kStrip);
    EXPECT_FALSE(IsWindow(strip));
    DestroyWindow(palette);
    EXPECT_FALSE(host->FindPaletteWindow(kOwner, 0));
}

TEST_F(Palettes, ComeBackWhenTheyStoodAtTheEnd) {
    const auto openAndClose = [](bool isShown, bool isAtEnd) {
        const HWND palette = host->CreatePaletteWindow(10, 10, TakePaletteMessage);
        if (isShown) ShowPaletteWindow(palette);
        if (isAtEnd) NoteLastPalettes();
        SendMessageA(palette, WM_CLOSE, 0, 0);
        WindowState state;
        LoadWindowState(kOwner, 1, &state);
        return std::pair(bool(state.open), bool(state.visible));
    };
    EXPECT_EQ(openAndClose(true, false), std::pair(false, false)) << "the user closed it";
    EXPECT_EQ(openAndClose(true, true), std::pair(true, true));
    EXPECT_EQ(openAndClose(false, true), std::pair(true, false));
}
