// The settings of a filter by name, as a command line gives them: "radius=4".
//
// The host sets them before the run and hands the block over as FilterRecord.parameters; without the selector
// Parameters the run then shows no dialog.
#pragma once

#include "Core/API/Types.h"

struct FilterParameterInfo {
    const char* name;
    double minimum, maximum; // of numbers
    const char* choices;     // "lower,upper" when it takes one of several names ("-" is none), else null
};

// To the filter's module: which parameters there are. The list stays the module's; none for an unknown
// filter.
constexpr uint32_t kMsgListFilterParameters = 0x5000040;
struct FilterParameterList {
    int32_t propertyListId;
    const FilterParameterInfo* parameters;
    int32_t count;
    const char* note; // a sentence on what the names mean, null when they speak for themselves
};

// To the filter's module: sets one parameter in the filter's block, which is made, with the stored settings,
// when it is null. The status is kBadParameter for a name that the filter doesn't have, or a value that it
// doesn't take.
constexpr uint32_t kMsgSetFilterParameter = 0x5000041;
struct FilterParameterChange {
    int32_t propertyListId;
    AnyBlock parameters; // FilterRecord.parameters
    const char* name;
    const char* value;
    Status status; // answered
};
