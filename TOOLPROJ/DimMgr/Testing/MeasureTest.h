// Tests that draw dimensions by hand, and look at what the host is given to draw.
#pragma once

#include "Core/API/Dimensions.h"
#include "Core/API/Drawing.h"
#include "Program/Scenes/Testing/SceneTest.h"

#include <cmath>
#include <gmock/gmock.h>
#include <sstream>
#include <string>
#include <vector>

struct MeasureTest : SceneTest {
    MeasureTest() : SceneTest({"measure", "DXF"}) { Play("fill none"); }

    using Texts = std::vector<std::string>;
    struct Drawn {
        Texts texts;
        Texts lines; // "X,Y X,Y", with < before and > after it for arrowheads
        Texts arcs;  // "START SWEEP" in whole degrees, clockwise from the right; the same marks
    };

    static Drawn Draw(const std::function<void()>& draw) {
        static Drawn drawn;
        static constexpr auto marked = [](const std::string& text) {
            const ViewSettings& settings = *hostGlobals->currentView->settings;
            return (settings.hasArrows && settings.startArrow ? "<" : "") + text +
                   (settings.hasArrows && settings.endArrow ? ">" : "");
        };
        static constexpr auto place = [](ZVFixedPoint point) {
            std::ostringstream text;
            text << std::round(point.h / 6553.6) / 10 << ',' << std::round(point.v / 6553.6) / 10;
            return text.str();
        };
        drawn = {};
        ViewDrawProcs& procs = *host->BeginCustomDrawing();
        procs.DrawTextAtPen = [](HDC, int16_t, int16_t, const char* text, int32_t length, Fixed, int32_t,
                                 int32_t) {
            drawn.texts.emplace_back(text, length);
            return 0;
        };
        procs.DrawViewLine = [](ZVFixedPoint from, ZVFixedPoint to) {
            drawn.lines.push_back(marked(place(from) + " " + place(to)));
            return 0;
        };
        procs.DrawViewArc = [](int32_t, const FixedRect*, Fixed start, Fixed extent) {
            const auto degrees = [](Fixed angle) { return std::lround(-angle / 65536.0 * 180 / M_PI); };
            drawn.arcs.push_back(
                marked(std::to_string((degrees(start) + 720) % 360) + " " + std::to_string(degrees(extent))));
            return 0;
        };
        draw();
        host->EndCustomDrawing();
        return drawn;
    }

    // Of the topmost object, with its members.
    static Drawn Last() {
        return Draw([] { host->DrawObject(Objects().back()); });
    }
    static std::string LastText() {
        std::string all;
        for (const std::string& text : Last().texts) all += (all.empty() ? "" : "|") + text;
        return all;
    }
    static DimObjectRecord& LastRecord() {
        return *static_cast<DimObjectRecord*>(host->GetObjectData(Objects().back()));
    }
    static DimModuleRecord& Module() {
        return *static_cast<DimModuleRecord*>(host->GetToolData(host->FindToolIndex(kToolCodeMeasure)));
    }

    void Use(DimSubtype tool, const std::string& settings = "") {
        Play("tool measure:" + std::to_string(tool));
        if (!settings.empty()) Play("answer " + settings + "; press OK\n options");
    }
    void Click(const std::string& places) {
        std::string acts;
        std::istringstream words(places);
        for (std::string word; words >> word;)
            acts += (word[0] == '+'                            ? "hold " + word.substr(1)
                     : word[0] == '-' && std::isalpha(word[1]) ? "release " + word.substr(1)
                                                               : "click " + word) +
                    "\n";
        Play(acts);
    }
    // "+shift" and "-shift" between the places hold and release a key.
    void Make(DimSubtype tool, const std::string& places, const std::string& settings = "") {
        Use(tool, settings);
        Click(places);
    }
    void UsePoints() { Play("menu \"Units > Points\""); }
};
