#include "TOOLPROJ/DXF/Export/Options.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DXF/Texts.h"

#include <cctype>
#include <cstdio>
#include <cstring>
#include <strings.h>

namespace {
constexpr int32_t kDialog = 2029;
constexpr int32_t kMacintosh = 11, kUnix = 12, kDOS = 13;
constexpr int32_t kLines = 16, kLinesAsPolylines = 17;
constexpr int32_t kCircles = 20, kCirclesAsPolylines = 21;

constexpr struct RadioButton {
    int32_t item, group, help;
} kRadioButtons[] = {
    {kMacintosh, 1, 27},
    {kUnix, 1, 29},
    {kDOS, 1, 28},
    {kLines, 2, 31},
    {kCircles, 3, 31},
    {kLinesAsPolylines, 2, 30},
    {kCirclesAsPolylines, 3, 30},
};
constexpr int32_t kCancelHelp = 32;

const RadioButton* FindRadioButton(int32_t item) {
    for (const RadioButton& button : kRadioButtons)
        if (button.item == item) return &button;
    return nullptr;
}

void TurnOn(HWND dialog, const RadioButton& chosen) {
    for (const RadioButton& button : kRadioButtons)
        if (button.group == chosen.group)
            host->SetDialogItemValue(dialog, button.item, button.item == chosen.item);
}

uint8_t Choose(HWND dialog, int32_t item, DxfExportOptions& options) {
    const RadioButton* const button = FindRadioButton(item);
    if (!button) return 0;
    TurnOn(dialog, *button);
    if (button->group == 1) options.lineEnding = DxfLineEnding(item - kMacintosh);
    if (button->group == 2) options.linesAsLines = item == kLines;
    if (button->group == 3) options.circlesAsCircles = item == kCircles;
    return 1;
}

uint8_t GiveHelp(DialogItemTip& tip) {
    const RadioButton* const button = FindRadioButton(tip.item);
    return button || tip.item == kCancelItem ? GiveItemTip(tip, button ? button->help : kCancelHelp) : 0;
}

uint8_t DxfExportOptionsProc(HWND dialog, int32_t item, uint32_t message, void* data) {
    switch (message) {
    case kMsgDialogInit:
        for (const RadioButton& button : kRadioButtons) host->AddRadioButtonItem(dialog, button.item);
        for (const int32_t chosen : {kDOS, kLines, kCircles}) TurnOn(dialog, *FindRadioButton(chosen));
        return 1;
    case kMsgDialogItemHit:
    case kMsgDialogItemChanged:
        return Choose(dialog, item, *static_cast<DxfExportOptions*>(host->GetDialogUserData(dialog)));
    case kMsgDialogGetItemTip:
        return GiveHelp(*static_cast<DialogItemTip*>(data));
    }
    return 0;
}

void TakeOptionString(const char* text, DxfExportOptions& options) {
    host->DescribeOption("OS", "DOS, UNIX, MAC", "DOS");
    host->DescribeOption("lines", "asLines, asPoly", "asPoly");
    host->DescribeOption("circles", "asCircles, asPoly", "asPoly");
    const auto is = [text](const char* key, const char* wanted) {
        char value[16] = "";
        return host->GetOptionValue(key, text, value, sizeof value) && strcasecmp(value, wanted) == 0;
    };
    options.lineEnding = is("OS", "MAC")    ? DxfLineEnding::Macintosh
                         : is("OS", "UNIX") ? DxfLineEnding::Unix
                                            : DxfLineEnding::DOS;
    options.linesAsLines = is("lines", "asLines");
    options.circlesAsCircles = is("circles", "asCircles");
}

// Scripts double the commas between the numbers.
std::string CleanDxfOptionText(const std::string& text) {
    std::string clean;
    int commas = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        const bool isSecondComma = text[i] == ',' && ++commas % 2 == 0;
        if (std::isdigit(uint8_t(text[i])) || isSecondComma || i + 1 == text.size()) clean += text[i];
    }
    return clean;
}
} // namespace

bool GetDxfExportOptions(DxfExportOptions& options) {
    if (host->GetPlaybackMode() == kPlaybackScript) {
        const ScriptOptionKey key{8, "dxf"};
        const ScriptOptions* const script = host->GetScriptOptions(2, host->FindScriptOptions(2, &key));
        if (script && !script->hasNone) {
            TakeOptionString(script->text, options);
            return true;
        }
    }
    DialogRecord record{};
    record.instance = moduleInstance;
    record.dialogId = kDialog;
    record.procedure = DxfExportOptionsProc;
    record.userData = &options;
    const CResString title = LoadResString(1139);
    record.title = title;
    return host->RunModalDialog(&record) != 0;
}

void ParseDxfOptionText(const std::string& text, DxfExportOptions& options) {
    if (text.find('=') != std::string::npos) {
        TakeOptionString(text.c_str(), options);
        return;
    }
    int system, lines, circles;
    if (std::sscanf(CleanDxfOptionText(text).c_str(), "%d,%d,%d", &system, &lines, &circles) != 3) return;
    options.lineEnding = system == 1   ? DxfLineEnding::DOS
                         : system == 2 ? DxfLineEnding::Unix
                                       : DxfLineEnding::Macintosh;
    options.linesAsLines = lines == 1;
    options.circlesAsCircles = circles == 1;
}
