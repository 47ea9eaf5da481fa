#include "TOOLPROJ/typesheet/Module.h"

#include <cstdio>
#include <cstring>

TypeModuleRecord typeModule;

void* FindPreference(PreferenceNumber number, int32_t size) {
    const PrefResourceRef entry = host->GetPrefResource(kToolCodeTypesheet, number);
    return entry && host->GetPrefResourceSize(entry) >= size ? host->GetPrefResourcePtr(entry) : nullptr;
}

bool StorePreference(PreferenceNumber number, const void* record, int32_t size) {
    PrefResourceRef entry = host->GetPrefResource(kToolCodeTypesheet, number);
    if (!entry) entry = host->NewPrefResource(kToolCodeTypesheet, number);
    if (!entry) return false;
    if (host->GetPrefResourceSize(entry) < size && host->SetPrefResourceSize(entry, size) != kNoError)
        return false;
    host->MoveBytes(record, host->GetPrefResourcePtr(entry), size);
    return true;
}

bool StoreCurrentTypeAttributes(const TypeAttributes& attributes) {
    return StorePreference(kPrefAttributes, &attributes, sizeof attributes);
}

TypeAttributes& GetCurrentTypeAttributes() {
    static TypeAttributes unstored; // serves when the host has no memory for the record
    if (!FindPreference(kPrefAttributes, sizeof unstored)) StoreCurrentTypeAttributes({});
    void* const stored = FindPreference(kPrefAttributes, sizeof unstored);
    return stored ? *static_cast<TypeAttributes*>(stored) : unstored;
}

ListenerRef NewCallbackListener(ListenerProc procedure) {
    return host->NewTracker(procedure, 0);
}

TextRecord* EditedText() {
    return EditedObject() == kNoObject ? nullptr : static_cast<TextRecord*>(hostGlobals->currentView->text);
}

ObjectRef EditedObject() {
    return hostGlobals->currentView ? hostGlobals->currentView->editedObject : kNoObject;
}

bool HasSelectedObjects() {
    return hostGlobals->currentDocument && host->CountMembers(kSelection) > 0;
}

std::string ItemText(HWND dialog, int32_t item) {
    char text[256] = {};
    host->GetDialogItemText(dialog, item, text, sizeof text);
    return text;
}

void EnableItem(HWND dialog, int32_t item, bool isEnabled) {
    (isEnabled ? host->EnableDialogItem : host->DisableDialogItem)(dialog, item);
}

void ShowItem(HWND dialog, int32_t item, bool isShown) {
    (isShown ? host->ShowDialogItem : host->HideDialogItem)(dialog, item);
}

int32_t RunDialog(int16_t id, DialogProc procedure, void* userData, int32_t title) {
    const std::string text = LoadResString(title).GetResString();
    const DialogRecord record{moduleInstance, id, procedure, userData, text.c_str()};
    return host->RunModalDialog(&record);
}

void GiveItemTip(void* request, int32_t text) {
    auto& tip = *static_cast<DialogItemTip*>(request);
    tip.width = -1;
    tip.answered = 0;
    if (!text) return;
    const char* words = LoadResString(text);
    tip.size = int16_t(std::strlen(words) + 1);
    tip.text = host->AllocateBlock(tip.size, kMovableZeroed);
    tip.answered = bool(tip.text);
    if (tip.text) host->MoveBytes(words, tip.text, tip.size);
}

std::string Formatted(const char* format, double number) {
    char text[40];
    std::snprintf(text, sizeof text, format, number);
    return text;
}

std::string SizeText(double size) {
    const std::string text = Formatted("%.2f", size);
    return text.ends_with("00") ? Formatted("%.0f", size) : text;
}

bool IsListedFont(const std::string& name) {
    return !(hostGlobals->doubleByteSystem && name.starts_with('@'));
}

void AddFontNames(HWND dialog, int32_t item) {
    struct List {
        HWND dialog;
        int32_t item;
    } list{dialog, item};
    const auto AddFontNameToList = [](const FontNameRecord* font, void* data) {
        const auto& [dialog, item] = *static_cast<const List*>(data);
        const std::string name(reinterpret_cast<const char*>(font->name + 1), font->name[0]);
        if (IsListedFont(name)) host->AddDialogItemEntry(dialog, item, name.c_str());
        return 0;
    };
    host->ForEachFontName(AddFontNameToList, &list);
}
