// Settings that the host stores for a module from one run to the next.
//
// An entry is found by the module's tool code and a number. It is used in place: what is written to its data
// is saved when the application quits. A new entry has size 0.
#pragma once

#include "Core/API/Types.h"

using PrefResourceRef = Reference<struct PrefResourceKind>; // 0 for none; holds until the entry is removed

// Options that a script or the command line gives for a file format, used in place of its dialog while
// GetPlaybackMode answers 2.
struct ScriptOptionKey {
    int16_t kind; // 8
    char extension[10];
};
struct ScriptOptions {
    uint8_t hasNone;
    char text[1]; // goes on: key=value pairs, separated by commas
};

struct PreferenceProcs {
    PrefResourceRef (*GetPrefResource)(OwnerCode type, int32_t number);
    PrefResourceRef (*NewPrefResource)(OwnerCode type, int32_t number);
    void (*RemovePrefResource)(PrefResourceRef entry);

    // The data keeps what fits and is zero beyond; on failure nothing changes.
    Status (*SetPrefResourceSize)(PrefResourceRef entry, int32_t size);
    int32_t (*GetPrefResourceSize)(PrefResourceRef entry);

    // The data in place, null when its size is 0; the address holds until the size changes.
    void* (*GetPrefResourcePtr)(PrefResourceRef entry);

    // The options of a format, the first argument 2: an index, 0 for none, and the record, null for none.
    int32_t (*FindScriptOptions)(int32_t kind, const ScriptOptionKey* key);
    const ScriptOptions* (*GetScriptOptions)(int32_t kind, int32_t index);

    // Copies an option's value; false when it isn't given. Keys are the same in any case.
    bool (*GetOptionValue)(const char* key, const char* options, char* value, int32_t size);

    // Tells people which values a key takes, such as "DOS, UNIX, MAC"; before the key is asked for.
    void (*DescribeOption)(const char* key, const char* values, const char* usual);
};

struct PreferenceGlobals {};

// Records that a module keeps in its own form and hands over as bytes when the preferences are saved. The
// host asks for the size and, when there is one, has the record written; after all modules are installed it
// has each stored record read back.
constexpr uint32_t kMsgGetPrefDataSize = 0x28000004;
struct PrefDataSize {
    int32_t number; // 1 and up
    uint32_t size;  // 0 when the module has no such record
};

constexpr uint32_t kMsgWritePrefData = 0x28000005;
constexpr uint32_t kMsgReadPrefData = 0x28000006;
struct PrefData {
    int32_t number;
    StreamRef stream;
    int32_t answered; // set to 1 by the module when it knows the record
    int32_t done;     // set to 1 when all went well
};

// "KTR ZV Reg User Suite"
struct RegisteredUserSuite {
    // The name of the registered user; 0 when it was filled in.
    Status (*GetRegisteredUserName)(char* name, int32_t size);
};
