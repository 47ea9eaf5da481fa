#include "Platform/Host/Testing/TestModule.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/kits/handles/Exceptions.h"

namespace {
int32_t callCount;
int32_t notificationCount;
int32_t commandCount;
int32_t updateCount;

int32_t CountCalls() {
    return callCount;
}

uint8_t TakeNotification(ListenerRef, void*, uint32_t message, void*) {
    if (message == kNotifyTest) ++notificationCount;
    return 1;
}

int32_t AddSuites() {
    const TestSuite suite{CountCalls};
    const bool isFirst = host->FindToolIndex(kFirstModule) == toolIndex;
    return isFirst ? host->AddSuite(kFirstModule, kTestSuite, 1, &suite, sizeof suite) : 0;
}

// Registers one of each, and leaves it to the host to take them back.
void Install() {
    host->SubscribeListener(kNotifyTest, host->NewTracker(TakeNotification, 0));
    host->PostDeferredCall(host->NewHandler(TakeNotification), nullptr, 0, 0);
    host->ReportAssertion = [](const char*, const char*, int32_t) {};
    const AnyBlock data = host->AllocateBlock(4, kMovableZeroed);
    currentCall->privateData = data;

    const MenuCommandRecord command{
        "Co&unt\tCtrl+U", host->FindToolIndex(kFirstModule) == toolIndex ? kFirstModule : kSecondModule, 1,
        0};
    host->AddCommandToMenu(1250, host->CreateMenuCommand(&command));
}

void TellShellState(ShellState& state) {
    state = {currentCall, toolIndex, currentCall};
}

void Ask(AskOther& question) {
    const ToolCall* const call = currentCall;
    question.otherData = GetToolPrivateData(question.other);
    host->CallTool(host->FindToolIndex(question.other), nullptr, kMsgTellShellState, &question.inner);
    question.afterwards = {currentCall, toolIndex, call};
}

void Load(LoadTexts& request) {
    for (int i = 0; i < request.count; ++i) request.texts[i] = LoadResString(request.ids[i]);
}

void Throw(const char*& text) {
    try {
        throw CToolErrException(-1, 3);
    } catch (const zv::ZvException& exception) {
        text = exception.what();
    }
}
} // namespace

int32_t DispatchToolCall() {
    ++callCount;
    void* const params = currentCall->params;
    switch (currentCall->message) {
    case kMsgAddSuites:
        return AddSuites();
    case kMsgInstall:
        Install();
        break;
    case kMsgTellShellState:
        TellShellState(*static_cast<ShellState*>(params));
        break;
    case kMsgAskOther:
        Ask(*static_cast<AskOther*>(params));
        break;
    case kMsgLoadTexts:
        Load(*static_cast<LoadTexts*>(params));
        break;
    case kMsgThrowText:
        Throw(*static_cast<const char**>(params));
        break;
    case kMsgUpdateMenuCommand:
        host->SetMenuItemEnabled(static_cast<MenuCommand*>(params)->item, ++updateCount > 1);
        break;
    case kMsgRunMenuCommand:
        commandCount += static_cast<MenuCommand*>(params)->command;
        break;
    case kMsgCountNotifications:
        return notificationCount;
    case kMsgCountCommands:
        return commandCount;
    }
    return 0;
}
