#include "TOOLPROJ/kits/exportfilter/Support/Messages.h"

#include "Core/API/ZVTOOL.h"

#include <algorithm>

namespace {
constexpr MessageRow kMessages[] = {
    {0, "No error"},
    {1, "Feature not supported"},
    {2, "Unexpected program state"},
    {3, "Canceled by the user"},
    {4, "Unknown internal message"},
    {5, "System (API) error"},
    {256, "General file error"},
    {257, "File has not been opened yet"},
    {258, "The file cannot be opened"},
    {259, "Cannot read from the file"},
    {260, "Invalid file position"},
    {261, "EOF has been reached"},
    {262, "Cannot write to the file"},
    {263, "File already exists"},
    {512, "Insufficient memory"},
    {768, "The Suite cannot be acquired"},
    {kAskReplaceFile, "File already exists! Replace it?\r\r%s"},
    {kButtonOk, "OK"},
    {kButtonCancel, "Cancel"},
    {kButtonYes, "&Yes"},
    {kButtonNo, "&No"},
    {24581, "&Abort"},
    {24582, "&Retry"},
    {24583, "&Ignore"},
    {24584, "&Help"},
    {kButtonScreen, "&Screen"},
    {kButtonPrinter, "&Printer"},
    {65535, "Unknown error"},
    {kPageIsConverted, "Page %d is being converted..."},
    {kPageIsSaved, "Page %d is being saved..."},
    {kAskResolution, "Choose the graphics resolution:"},
};

std::span<const MessageRow> filterMessages;

// Buttons are given by their codes, 0 for none. Answers the number of the one that was pressed.
int Ask(const std::string& text, int32_t first, int32_t second = 0, int32_t third = 0) {
    const auto label = [](int32_t code) { return code ? MessageText(code) : ""; };
    return host->ShowAlert(text.c_str(), label(first).c_str(), label(second).c_str(), label(third).c_str());
}
} // namespace

void SetFilterMessages(std::span<const MessageRow> rows) {
    filterMessages = rows;
}

const char* LookupMessage(int32_t code) {
    for (const std::span<const MessageRow> rows : {std::span<const MessageRow>(kMessages), filterMessages})
        if (const auto row = std::ranges::find(rows, code, &MessageRow::code); row != rows.end())
            return row->text;
    return nullptr;
}

std::string MessageText(int32_t code, const char* fallback) {
    const char* const text = LookupMessage(code);
    return text ? text : fallback;
}

std::string FormatMessage(std::string text, const std::string& argument) {
    const size_t place = std::min(text.find("%s"), text.find("%d"));
    return place == std::string::npos ? text : text.replace(place, 2, argument);
}

void ShowMessageBox(const std::string& text) {
    Ask(text, kButtonOk);
}

bool AskYesNo(const std::string& text) {
    return Ask(text, kButtonYes, kButtonNo) == 1;
}

int32_t AskChoice(int32_t first, int32_t second, bool withCancel, int32_t message) {
    if (!first && !second && !withCancel) return 0;
    const int button = Ask(MessageText(message), first, second, withCancel ? kButtonCancel : 0);
    return button == 1 ? first : button == 2 ? second : 0;
}
