// Has the host draw the pages of the current document into a filter.
#pragma once

#include "TOOLPROJ/kits/exportfilter/ExportFilter.h"
#include "TOOLPROJ/kits/exportfilter/Walk/HookTable.h"

// In between, the view draws at the filter's resolution. The end follows also when the begin fails.
bool BeginPageWalk(CExportFilter& filter);
void EndPageWalk();

// Pages count from 1.
int32_t GetPageCount();
bool PageHasExportableLayer(int32_t number);
void SelectPage(int32_t number);

// Of the page that is selected, unless a number above 0 names another.
PageInfoRecord GetPageRecord(int32_t number = 0);

// Of the page that is selected; scaled, in pixels of the view.
FixedRect GetPageBox(bool scaled);

// Draws the page that is selected. False also when the user stopped it.
bool ExportPage();

// For a filter that has the host draw something else in the middle of a page.
void RestoreHooksIfAny();
void ReinstallHooks();

// What a filter's InstallHooks chooses from.
void InstallObjectHooks(
    HookTable& table); // DrawObject and DrawObjectVariant, layers, DrawLineItem, DrawImage
void InstallFramedImageHook(HookTable& table); // DrawImage, for images that may be coarser than the view
void InstallPathHooks(HookTable& table);       // paths and clips
void InstallTextHooks(HookTable& table);       // DrawText

// Whether the text that is drawn has a line around its letters.
bool IsTextFramed();
