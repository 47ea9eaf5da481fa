// The module's entry: installation, its menu and its suite.
#include "TOOLPROJ/Speller/Checking/Commands.h"
#include "TOOLPROJ/Speller/Checking/Scanner.h"
#include "TOOLPROJ/Speller/Checking/SuggestionMenu.h"
#include "TOOLPROJ/Speller/Correcting/Replacements.h"
#include "TOOLPROJ/Speller/Correcting/Rules.h"
#include "TOOLPROJ/Speller/Dictionaries/Files.h"
#include "TOOLPROJ/Speller/Dictionaries/UserWords.h"
#include "TOOLPROJ/Speller/Texts.h"
#include "TOOLPROJ/Speller/ToolData.h"
#include "TOOLPROJ/kits/tools/MessageParams.h"

#include <algorithm>
#include <utility>

namespace {
constexpr int32_t kMenu = 1000, kTextMenuGroup = 1042;
constexpr int32_t kCmdSuggest = 1, kCmdSpellCheckDocument = 4, kCmdSpellCheckSelection = 5,
                  kCmdContinueSpellCheck = 6, kCmdShowAddedWords = 8, kCmdAutoCorrect = 100;

constexpr struct Command {
    int32_t number;
    TextId help;
    void (*run)();
    bool (*isPossible)(); // null: always
} kCommands[] = {
    {kCmdSuggest, kTextHelpSuggest, nullptr, nullptr},
    {kCmdSpellCheckDocument, kTextHelpDocument, CheckDocumentCommand, nullptr},
    {kCmdSpellCheckSelection, kTextHelpSelection, CheckSelectionCommand, CanCheckSelection},
    {kCmdContinueSpellCheck, kTextHelpContinue, ContinueCheckCommand, CanContinueCheck},
    {kCmdShowAddedWords, kTextHelpAddedWords, RunUserWordsDialog, nullptr},
    {kCmdAutoCorrect, kTextHelpAutoCorrect, RunAutoCorrectDialog, nullptr},
};

constexpr SpellerSuite kSuite{CheckTextRun, AutoCorrectWord, CheckTextRunDbcs};

// Null for a number that isn't the module's.
const Command* CommandOf(const MenuCommand& chosen) {
    const Command* const found = std::ranges::find(kCommands, chosen.command, &Command::number);
    return found == std::end(kCommands) ? nullptr : found;
}

void RunSpellerCommand(const Command* command) {
    if (command && command->run && Dictionary()) command->run();
}

void UpdateSpellerCommand(const MenuCommand& shown) {
    const Command* const command = CommandOf(shown);
    if (!host->HasActiveDocument())
        host->DisableMenuItem(shown.item);
    else if (shown.command == kCmdAutoCorrect || shown.command == kMenu)
        host->SetMenuItemEnabled(shown.item, true);
    else if (command && command->run)
        host->SetMenuItemEnabled(shown.item, Dictionary() && (!command->isPossible || command->isPossible()));
}

void ShowSpellerCommandHelp(const Command* command) {
    if (command) host->ShowHelpText(LoadResString(command->help), kHelpLine);
}

void SetToolAvailability(bool unavailable) {
    constexpr uint32_t kUnavailable = 0x40000, kInService = 0x20001;
    uint32_t& flags = host->GetToolEntry(toolIndex)->toolFlags;
    flags = unavailable ? (flags | kUnavailable) & ~kInService : flags & ~kUnavailable;
}

void AddSpellerSuite() {
    if (const MenuRef menu = host->LoadMenuResource(moduleInstance, kMenu, kToolCodeSpeller))
        host->AddCommandToMenu(kTextMenuGroup, menu);
    const bool isAvailable = ProvideDictionaries();
    SetToolAvailability(!isAvailable);
    CreateContinueState();
    GetSpellerToolData().suitePublished =
        isAvailable && host->AddSuite(kToolCodeSpeller, SpellerSuite::kName, SpellerSuite::kVersion, &kSuite,
                                      sizeof kSuite) == kNoError;
}

void PublishSuite(const SpellerSuite& table) {
    if (GetSpellerToolData().suitePublished)
        host->ReplaceSuite(kToolCodeSpeller, SpellerSuite::kName, SpellerSuite::kVersion, &table,
                           sizeof table);
}

void RestoreSpellerSuite() {
    PublishSuite(kSuite);
}

void ClearSpellerSuite() {
    PublishSuite({});
}

void UninstallSpeller() {
    CloseDictionaries();
    DisposeReplacementList();
    host->DisposeBlock(std::exchange(host->GetToolEntry(toolIndex)->privateData, nullptr));
}

int32_t TakeMessage() {
    switch (currentCall->message) {
    case kMsgInstall:
        AddSpellerSuite();
        break;
    case kMsgUninstall:
        UninstallSpeller();
        break;
    case kMsgPurgeMemory:
        FreeDictionaryMemory();
        break;
    case kMsgAppStarted:
        CreateReplacementList();
        break;
    case kMsgTextKeyTyped:
        if (Dictionary())
            TextKeyTyped(ParamsAs<TextKeyParams>(), *static_cast<TextKeyEvent*>(currentCall->auxData));
        break;
    case kMsgSpellCheckText:
        return Dictionary() && SuggestAtPoint(ParamsAs<ShortPoint>());
    case kMsgRunMenuCommand:
        RunSpellerCommand(CommandOf(ParamsAs<MenuCommand>()));
        break;
    case kMsgUpdateMenuCommand:
        UpdateSpellerCommand(ParamsAs<MenuCommand>());
        break;
    case kMsgShowMenuCommandHelp:
        ShowSpellerCommandHelp(CommandOf(ParamsAs<MenuCommand>()));
        break;
    case kMsgReloadSuites:
        RestoreSpellerSuite();
        break;
    case kMsgUnloadSuites:
        ClearSpellerSuite();
        break;
    case kMsgGetPrefDataSize:
        MeasureReplacementList(ParamsAs<PrefDataSize>());
        break;
    case kMsgWritePrefData:
        WriteReplacementList(ParamsAs<PrefData>());
        break;
    case kMsgReadPrefData:
        ReadReplacementList(ParamsAs<PrefData>());
        break;
    }
    return 0;
}
} // namespace

SpellerToolData& GetSpellerToolData() {
    return *static_cast<SpellerToolData*>(host->GetToolData(toolIndex));
}

int32_t DispatchToolCall() {
    if (!currentCall->privateData && host->ResizeToolData(toolIndex, sizeof(SpellerToolData)))
        return kOutOfMemory;
    const int32_t result = TakeMessage();
    currentCall->privateData = host->GetToolEntry(toolIndex)->privateData;
    return result;
}
