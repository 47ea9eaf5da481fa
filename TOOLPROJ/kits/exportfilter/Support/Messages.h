// The texts of errors, questions and buttons by their codes, and showing them.
#pragma once

#include <cstdint>
#include <span>
#include <string>

constexpr int32_t kAskReplaceFile = 4097;
constexpr int32_t kButtonOk = 24577, kButtonCancel = 24578, kButtonYes = 24579, kButtonNo = 24580;
constexpr int32_t kButtonScreen = 24592, kButtonPrinter = 24593;
constexpr int32_t kPageIsConverted = 65793, kPageIsSaved = 65794, kAskResolution = 65795;

struct MessageRow {
    int32_t code;
    const char* text;
};

// The rows that a filter has besides those of the framework. They must outlive their use.
void SetFilterMessages(std::span<const MessageRow> rows);

// Null for an unknown code.
const char* LookupMessage(int32_t code);
std::string MessageText(int32_t code, const char* fallback = "???");

// The text with the argument in place of its "%s" or "%d".
std::string FormatMessage(std::string text, const std::string& argument);

void ShowMessageBox(const std::string& text);
bool AskYesNo(const std::string& text);

// Answers the code of the button that was chosen, 0 for Cancel.
int32_t AskChoice(int32_t first, int32_t second, bool withCancel, int32_t message);
