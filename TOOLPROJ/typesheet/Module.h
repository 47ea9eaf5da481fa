// What all parts of the module share: its state, its stored settings, and the text that is edited.
#pragma once

#include "Core/API/TextEvents.h"
#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/typesheet/Attributes/TypeAttributes.h"

#include <string>
#include <vector>

constexpr OwnerCode kToolCodeTypesheet = FourCC("type");

enum TypeCommand : int32_t {
    kCommandPalette = 1,
    kCommandTighten = 2,
    kCommandLoosen = 3,
    kCommandConfigureKerning = 4,
    kCommandRuler = 53,
    kCommandVerticalRuler = 54,
};

enum PreferenceNumber : int32_t { kPrefAttributes = 1, kPrefPlacement = 2, kPrefKerningStep = 3 };

// What the attributes of an edited text depend on.
struct GatheringPlace {
    EditStamp stamp{};
    ObjectRef edited;
    int32_t selectionStart = 0, selectionEnd = 0;
    bool operator==(const GatheringPlace&) const = default;
};

// The palette and the rulers keep their own state.
struct TypeModuleRecord {
    HandlerRef styleUndoHandler, orientationUndoHandler;
    bool isQuitting = false;
    bool notifyingStyleChange = false; // the ruler tells of a change of its own
    bool applyingTypeOptions = false;
    bool captureTabs = false;        // gathering also fills storedTabs
    std::vector<uint8_t> storedTabs; // a TabSet
    GatheringPlace gatheredAt;       // the latest time for the palette and the bars
    AnyBlock linkTexts[2];           // of the latest gathering
};
extern TypeModuleRecord typeModule;

// Null when there is no such record of that size.
void* FindPreference(PreferenceNumber number, int32_t size);
bool StorePreference(PreferenceNumber number, const void* record, int32_t size);

// What the palette shows: the selection's attributes as they were gathered last, and over them what the user
// has entered there and not applied yet, which the changed words name. It begins with the defaults.
TypeAttributes& GetCurrentTypeAttributes();
bool StoreCurrentTypeAttributes(const TypeAttributes& attributes);

ListenerRef NewCallbackListener(ListenerProc procedure);

// Both are none without a document.
TextRecord* EditedText();
ObjectRef EditedObject();

bool HasSelectedObjects();

std::string ItemText(HWND dialog, int32_t item);
void EnableItem(HWND dialog, int32_t item, bool isEnabled);
void ShowItem(HWND dialog, int32_t item, bool isShown);
int32_t RunDialog(int16_t id, DialogProc procedure, void* userData, int32_t title);

// Answers kMsgDialogGetItemTip with one of the module's texts, or with none for 0.
void GiveItemTip(void* request, int32_t text);

// As printf writes it.
std::string Formatted(const char* format, double number);
// A type size: with two decimals, unless they are 0.
std::string SizeText(double size);

// Puts the installed fonts into a combo box.
void AddFontNames(HWND dialog, int32_t item);
bool IsListedFont(const std::string& name); // those for vertical writing aren't
