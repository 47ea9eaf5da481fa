#pragma once

#include "TOOLPROJ/legacydoc/Module/Resources.h"

// The progress display of one request, open as long as this lives.
class ObjectProgress {
public:
    ObjectProgress();
    ~ObjectProgress();
    ObjectProgress(const ObjectProgress&) = delete;
    ObjectProgress& operator=(const ObjectProgress&) = delete;

    // Lets a number of objects make up so many percent of the work.
    void SetObjectProgressTotal(int32_t objects, int32_t percent);

    // Both answer false once the user wants to stop.
    bool Advance(double fraction);
    bool CountObject();

    // Texts show only when the host asks for them.
    void ShowProgressText(ModuleText text) const;
    void ShowLayer(int32_t layer) { shownLayer = layer; }
    void ShowObjectProgress(int32_t object);

    bool cancelled = false;

private:
    bool progressTexts;
    double progressStep = 1; // percent
    int32_t total = 0, objectsPerStep = 1, counted = 0, shown = 0, shownLayer = 1;
};
