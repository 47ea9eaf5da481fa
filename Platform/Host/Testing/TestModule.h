// What the tests ask of the test modules, tool codes 'tst1' and 'tst2'.
#pragma once

#include "Core/API/ToolCall.h"
#include "Core/API/Tools.h"

constexpr OwnerCode kFirstModule = FourCC("tst1");
constexpr OwnerCode kSecondModule = FourCC("tst2");

// What the shell keeps for the module, while it serves this message.
constexpr uint32_t kMsgTellShellState = 0x70000001;
struct ShellState {
    const ToolCall* currentCall;
    int16_t toolIndex;
    const ToolCall* call; // the one that asked
};

// Asks a module for its shell state, from within this call, and then tells its own.
constexpr uint32_t kMsgAskOther = 0x70000002;
struct AskOther {
    OwnerCode other;
    void* otherData; // its private data as the shell finds it
    ShellState inner;
    ShellState afterwards;
};

// Loads texts one after the other; each pointer is what the shell answered.
constexpr uint32_t kMsgLoadTexts = 0x70000003;
struct LoadTexts {
    int32_t count;
    int32_t ids[10];
    const char* texts[10];
};

// The text of an exception that names a text of the module's.
constexpr uint32_t kMsgThrowText = 0x70000007; // params const char*

// Counts what the module's listener got since it was made at kMsgInstall.
constexpr uint32_t kNotifyTest = 0x70000004;
constexpr uint32_t kMsgCountNotifications = 0x70000005;

// The suite that the first module provides.
constexpr char kTestSuite[] = "Test Suite";
struct TestSuite {
    int32_t (*CountCalls)();
};

// The menu command "Count", which the module enables when it is asked for the second time.
constexpr uint32_t kMsgCountCommands = 0x70000006;
