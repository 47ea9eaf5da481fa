#include "Platform/Host/Desk/Dialogs/WindowStates.h"

#include "Platform/Host/Ground/Preferences/Preferences.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <vector>

namespace {
// Stored among the owner's settings, under numbers that modules don't use themselves.
constexpr int32_t kFirstStateNumber = 0x57530000;

// Those that stood when the application quit, and whether they were shown. While they go they are hidden.
struct LastPalettes {
    std::map<uint32_t, bool> wereShown;
};

struct GivenPlaces {
    std::vector<POINT> corners;
};
} // namespace

void LoadWindowState(OwnerCode owner, int32_t id, WindowState* state) {
    const PrefResourceRef entry = GetPrefResource(owner, kFirstStateNumber + id);
    if (!entry || GetPrefResourceSize(entry) != int32_t(sizeof *state)) return;
    std::memcpy(static_cast<void*>(state), GetPrefResourcePtr(entry), sizeof *state);
    NoteGivenPlace({state->left, state->top});
}

static void SaveWindowState(HWND window, OwnerCode owner, int32_t id, int32_t value) {
    PrefResourceRef entry = GetPrefResource(owner, kFirstStateNumber + id);
    if (!entry) entry = NewPrefResource(owner, kFirstStateNumber + id);
    RECT place{};
    GetWindowRect(window, &place);
    WindowState state;
    state.left = int16_t(place.left);
    state.top = int16_t(place.top);
    state.width = int16_t(place.right - place.left);
    state.height = int16_t(place.bottom - place.top);
    const auto& last = State<LastPalettes>().wereShown;
    const auto stood = last.find(window.Number());
    state.open = stood != last.end();
    state.visible = state.open ? stood->second : IsWindowVisible(window) != 0;
    state.value = value;
    if (SetPrefResourceSize(entry, sizeof state) == kNoError)
        std::memcpy(GetPrefResourcePtr(entry), &state, sizeof state);
}

void NoteLastPalettes() {
    for (HWND window = GetWindow(hostGlobals->mainWindow, GW_HWNDFIRST); window;
         window = GetWindow(window, GW_HWNDNEXT))
        State<LastPalettes>().wereShown[window.Number()] = IsWindowVisible(window) != 0;
}

void NoteGivenPlace(POINT corner) {
    State<GivenPlaces>().corners.push_back(corner);
}

bool IsAtGivenPlace(HWND window) {
    RECT place;
    GetWindowRect(window, &place);
    return std::ranges::any_of(State<GivenPlaces>().corners,
                               [&](POINT corner) { return corner.x == place.left && corner.y == place.top; });
}

void BuildWindowStates(PaletteProcs& procs) {
    procs.LoadWindowState = LoadWindowState;
    procs.SaveWindowState = SaveWindowState;
}
