// What a raster filter consists of. README.md shows how one is added.
//
// The host asks the module for a filter's entry and calls it through a run, see FilterRecord.h. The frame
// serves the entry: it keeps the settings, runs the dialog, records the parameters and walks over the planes;
// the filter gives its tables and its pixel work.
#pragma once

#include "Core/API/FilterRecord.h"
#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/pixelfx/Frame/Dialog.h"
#include "TOOLPROJ/pixelfx/Frame/FilterTexts.h"
#include "TOOLPROJ/pixelfx/Frame/Parameters.h"
#include "TOOLPROJ/pixelfx/Frame/Pixels.h"
#include "TOOLPROJ/pixelfx/Frame/Settings.h"

#include <array>
#include <span>
#include <vector>

// All that is null or empty has a sound default. Every status that isn't 0 ends the run.
struct Filter {
    int32_t id;        // of its property list
    FilterEntry entry; // EntryOf<thisFilter>
    FilterTexts texts;

    // The record that SettingsOf answers, and its values in the order in which they are recorded.
    SettingsLayout settings = {};
    int32_t settingsId = 0; // under which they are stored, if not its own id
    std::span<const FilterParameter> parameters = {};
    bool startsAfresh = false; // each new run begins with the initial values, not with those of the last one
    Recording recording = Recording::kWhole;
    // Settings that aren't numbers: their names on the command line, how a text for them looks, and what
    // takes it, with the place of its name. Answers kBadParameter when the text is no value.
    std::span<const SettingName> textNames = {};
    const char* textForm = nullptr;
    Status (*setText)(void* settings, int32_t place, const char* text) = nullptr;
    const char* namesNote = nullptr; // what there is to say about the names of all settings
    // Sets what else the settings need; `found` says whether stored ones were read. When parameters are set
    // by name before a run, the record holds nothing but the settings.
    void (*reset)(FilterRecord& record, bool found) = nullptr;
    // Sets what is new in every run, such as the seed of random numbers: at Start, before a recording is
    // read, and after each change in the dialog.
    void (*renew)(FilterRecord& record) = nullptr;

    // The dialog's resource, and what it does beyond its parameters.
    int32_t dialog = 0;
    int32_t dialogForLab = 0;   // another one for Lab images, if any
    bool onlyShows = false;     // the dialog is all there is: the run always ends as if it was cancelled
    int32_t previewItem = 1000; // the check box that switches the live preview
    std::array<int32_t, 3> groupFrames = {};
    // Gathers what the dialog shows, before it opens.
    Status (*beforeDialog)(FilterRecord& record) = nullptr;
    DialogHandler dialogHandler = nullptr;
    // What the dialog's items stand for now, if not always for `parameters`.
    std::vector<FilterParameter> (*shownParameters)(const FilterRecord& record) = nullptr;

    // Makes tables and the like from the settings, at Start and after each change of a value.
    Status (*prepare)(FilterRecord& record) = nullptr;
    // Frees what prepare and the pixel work keep beside the settings, when the run is over.
    void (*release)(FilterRecord& record) = nullptr;

    // The pixel work on one rectangle: the frame sets outRect and asks for the pixels, `work` computes them.
    // The first planes are plane 0 alone, or what selectPlanes puts into outLoPlane and outHiPlane; it goes
    // on plane by plane up to countPlanes.
    bool tellsProgress = true;
    void (*selectPlanes)(FilterRecord& record) = nullptr;
    int32_t (*countPlanes)(const FilterRecord& record) = CountColorPlanes;
    void (*selectInput)(FilterRecord& record) = nullptr; // sets inRect; without it there is no input
    Status (*work)(FilterRecord& record) = nullptr;

    // For filters that ask for their pixels themselves: does all the work, in one go after the dialog.
    Status (*run)(FilterRecord& record) = nullptr;
};

template <class Settings> Settings& SettingsOf(const FilterRecord& record) {
    void* const settings = record.parameters;
    if (!settings) __builtin_unreachable(); // a run has them; GCC warns of accesses to null otherwise
    return *static_cast<Settings*>(settings);
}

void ServeFilter(const Filter& filter, int16_t selector, FilterRecord& record, Status* result);

template <const Filter& filter> void EntryOf(int16_t selector, FilterRecord* record, void**, Status* result) {
    ServeFilter(filter, selector, *record, result);
}

// Makes the settings block when there is none yet, and reads the stored settings into it.
Status SetUpParameters(const Filter& filter, FilterRecord& record);

// Hands the filter to the host again, after a change of its settings.
Status RestartRun(const Filter& filter, FilterRecord& record);
