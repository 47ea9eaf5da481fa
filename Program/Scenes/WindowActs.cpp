// Dialogs and palettes, pictures and reports.
#include "Core/API/ObjectDump.h"
#include "Platform/Host/Desk/Paint/StrokeRun.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Output/Export/Formats.h"
#include "Platform/Host/Output/Report/Report.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/Surface.h"
#include "Platform/Windows/User.h"
#include "Program/Scenes/Windows.h"
#include "Program/StagedFile.h"

#include <fstream>
#include <sstream>
#include <utility>

namespace {
void In(Player& player, const Words& words) {
    const HWND window = FindWindowOfName(words[0]);
    if (GetAncestor(window, GA_ROOT) != GetActiveWindow()) SetActiveWindow(GetAncestor(window, GA_ROOT));
    DoInWindow(player, window, {words.begin() + 1, words.end()});
}

void Preview(Player& player, const Words& words) {
    constexpr int16_t kSide = 128;
    const auto surface = std::make_shared<Surface>(kSide, kSide);
    const HDC context = NewSurfaceDC(surface);
    PatBlt(context, 0, 0, kSide, kSide, WHITENESS);
    const bool isDrawn = DrawPreviewOf(player.FileToRead(words[0]), context, {0, 0, kSide, kSide});
    DeleteDC(context);
    if (!isDrawn) throw Failure("The file holds no preview that can be shown.");
    WriteStaged(player.FileToWrite(words[1]),
                [&](const std::string& path) { return surface->SavePng(path.c_str()); });
}

void Picture(Player& player, const Words& words) {
    if (player.IsFollowed()) ShowStroke();
    SavePicture(words.size() > 1 ? FindWindowOfName(words[1]) : DocumentView(), player.FileToWrite(words[0]));
}

void WriteText(const std::string& path, const std::string& text) {
    WriteStaged(path,
                [&](const std::string& staged) { return bool(std::ofstream(staged) << text << std::flush); });
}

void WriteReport(Player& player, const Words& words) {
    WriteText(player.FileToWrite(words[0]), WholeReport());
}

void Dump(Player& player, const Words& words) {
    static std::ostringstream text;
    for (int32_t i = 0; i < host->CountMembers(kSelection); ++i) {
        DumpObjectParams params{host->GetMember(kSelection, i),
                                [](const char* label) { text << label; },
                                [](int32_t number) { text << number; },
                                [](Fixed length) { text << ReportedNumber(double(length) / kFixedOne); },
                                [](uint32_t flags) { text << "0x" << std::hex << flags << std::dec; },
                                [] { text << '\n'; }};
        host->SendObjectMessage(params.object, kMsgDumpObject, &params);
    }
    WriteText(player.FileToWrite(words[0]), std::exchange(text, {}).str());
}
} // namespace

Acts WindowActs() {
    return {
        {"answer", "ACTS", 1, kAnyNumber, Act::kAnyTime, &Player::Expect},
        {"in", "WINDOW ACTS", 2, kAnyNumber, Act::kAtRest, In},
        {"size", "WINDOW W,H", 2, 2, Act::kAtRest,
         [](Player&, const Words& words) { SizeWindow(FindWindowOfName(words[0]), PlaceOf(words[1])); }},
        {"picture", "FILE.png [WINDOW]", 1, 2, Act::kAnyTime, Picture},
        {"preview", "FILE FILE.png", 2, 2, Act::kAnyTime, Preview},
        {"report", "FILE.json", 1, 1, Act::kAnyTime, WriteReport},
        {"dump", "FILE.txt", 1, 1, Act::kAtRest, Dump},
    };
}
