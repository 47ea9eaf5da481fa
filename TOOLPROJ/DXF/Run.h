// What the module knows of the request that it serves; one at a time.
#pragma once

#include "Core/API/Dialogs.h"
#include "Core/API/Export.h"

constexpr Status kBadDxfData = -24680;
constexpr Status kTooManyObjects = -24682;
constexpr Status kNothingImported = 1;

struct DxfRun {
    ExportFileParams* requestParams = nullptr;
    bool exportFileCreated = false; // the exporter has begun to write
    int16_t importMode = 0;         // kImport...

    Status runStatus = kNoError; // why the run failed
    bool cancelled = false;
};
extern DxfRun dxfRun;

// Every import and export begins with it. What came with the request stays.
void ResetDxfRunState();

// A text of the module; the buffer holds 80 bytes.
void LoadModuleText(char* text, int32_t id);

// Answers a dialog's question for an item's tip with a text of the module.
uint8_t GiveItemTip(DialogItemTip& tip, int32_t text);
