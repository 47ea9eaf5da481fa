// Runs the filters of the loaded modules on images.
#pragma once

#include "Platform/Host/Document/Images/Filters/FilterRun.h"

#include <string>

struct FilterOptions {
    bool withDialog = false;
    // Parameters by name, as the filter's module lists them (kMsgListFilterParameters). Those that aren't
    // given are as in the filter's last run.
    std::vector<std::pair<std::string, std::string>> parameters;
    FilterValues recorded;                                     // or those of a run that is repeated
    std::function<bool(int32_t done, int32_t total)> progress; // false stops the filter
    PreviewViewer viewer;
};

// Changes the image in place; unless the answer is 0 nothing has changed. kUserCanceled when it was stopped.
constexpr Status kWrongImageMode = -30101; // the filter doesn't work on such images
Status RunFilter(PluginRef filter, ImageRef image, const FilterOptions& options = {},
                 FilterValues* recorded = nullptr);

// The same on what is selected in a raster document. What was there before is left to the caller.
Status RunFilter(PluginRef filter, DocumentRef document, const FilterOptions& options, FilterValues* recorded,
                 ReplacedPixels& replaced);

// Has a filter say what it is.
void ShowAboutFilter(PluginRef filter);
