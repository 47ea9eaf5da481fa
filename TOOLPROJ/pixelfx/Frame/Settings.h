// A filter's settings record: where its fields lie, and the host's store that keeps it between runs.
//
// The whole record is a stored format. Beside the filter's own values and tables it holds what the frame
// keeps for a run, under these names: showDialog, progressDone, progressTotal and previewOn; the two of the
// progress may be missing.
#pragma once

#include "Core/API/Types.h"

#include <type_traits>

enum class FieldType : int16_t { kNone, kByte, kShort, kLong, kFloat, kDouble };

struct SettingsField {
    int32_t offset = 0;
    FieldType type = FieldType::kNone;

    explicit constexpr operator bool() const { return type != FieldType::kNone; }
    // A missing field reads as 0; a number for an integer field is cut toward zero.
    double Read(const void* settings) const;
    void Write(void* settings, double value) const;
};

template <class Field> constexpr FieldType TypeOfField() {
    using Plain = std::remove_reference_t<Field>;
    if (std::is_same_v<Plain, double>) return FieldType::kDouble;
    if (std::is_same_v<Plain, float>) return FieldType::kFloat;
    return sizeof(Plain) == 1 ? FieldType::kByte : sizeof(Plain) == 2 ? FieldType::kShort : FieldType::kLong;
}

// SETTING(CustomSettings, kernel[3])
#define SETTING(Settings, member)                                                                            \
    SettingsField {                                                                                          \
        int32_t(offsetof(Settings, member)), TypeOfField<decltype(Settings::member)>()                       \
    }

struct SettingsLayout {
    int32_t size = 0;    // 0 for a filter without settings
    int32_t version = 0; // of the stored record; 0 when it isn't stored
    SettingsField showDialog, progressDone, progressTotal, previewOn;
};

constexpr int32_t kSettingsVersion = 256;

template <class Settings> constexpr SettingsLayout LayoutOf(int32_t version = kSettingsVersion) {
    SettingsLayout layout{
        sizeof(Settings), version, SETTING(Settings, showDialog), {}, {}, SETTING(Settings, previewOn)};
    if constexpr (requires { &Settings::progressTotal; }) {
        layout.progressDone = SETTING(Settings, progressDone);
        layout.progressTotal = SETTING(Settings, progressTotal);
    }
    return layout;
}

// The host's store, by property-list id. Reading answers false, and leaves the settings as they are, when
// there is no record of this version and size; a record that doesn't fit is removed.
bool ReadFilterSettings(int32_t id, int32_t version, void* settings, int32_t size);
Status WriteFilterSettings(int32_t id, int32_t version, const void* settings, int32_t size);
