// The values of a filter that a user sets: one table serves the dialog, the check of stored and recorded
// values, the recording, and the command line.
#pragma once

#include "Core/API/FilterRecord.h"
#include "TOOLPROJ/pixelfx/Frame/Settings.h"

struct Filter;
struct FilterParameter;
struct FilterRecord;

// How the position of a slider, 0 to 1, stands for a value.
struct SliderScale {
    double (*valueAt)(const FilterParameter& parameter, double position);
    double (*positionOf)(const FilterParameter& parameter, double value);
};
extern const SliderScale kFromMinimum; // evenly from the minimum to the maximum
extern const SliderScale kFromZero;    // evenly from 0 to the maximum

// How the number field shows a value that it doesn't show as it is.
struct NumberScale {
    double (*valueOf)(double number);
    double (*numberFor)(double value);
};

// Of recorded values. What a field holds decides unless the parameter says otherwise.
enum class RecordedType : int16_t { kByField, kInteger, kFloat, kBoolean };

struct FilterParameter {
    const char* name; // on the command line, in small letters with hyphens; null for none
    SettingsField field;

    // In the unit that the user sees. The field holds the value times storedPerUnit, cut to its type.
    double minimum, maximum;
    double initial;
    double storedPerUnit = 1;
    bool rounded = false; // to the nearest number instead of being cut
    // Names of the whole values from the minimum on, "-" for a value without one: "lower,upper". What is only
    // on or off needs none.
    const char* choices = nullptr;

    OwnerCode key = 0; // under which it is recorded; 0: it isn't
    RecordedType recorded = RecordedType::kByField;

    // Its items in the dialog. A number field and a slider follow each other.
    int32_t number = 0;
    int32_t slider = 0;
    int32_t checkBox = 0;
    int32_t firstRadioButton = 0; // of the minimum; the buttons of the next values follow it
    int32_t decimals = 0;
    double step = 1;
    bool mayBeEmpty = false; // the number field, which then stands for 0
    // None is kFromMinimum. Large tables without a pointer cost nothing as the module is loaded.
    const SliderScale* scale = nullptr;
    const NumberScale* numberScale = nullptr;
    bool isInEntry = false; // of several equal ones, see Recording::kByEntries

    const SliderScale& Scale() const { return scale ? *scale : kFromMinimum; }
    double ValueOfNumber(double shown) const { return numberScale ? numberScale->valueOf(shown) : shown; }
    double NumberFor(double value) const { return numberScale ? numberScale->numberFor(value) : value; }
    double ToStored(double value) const;
    double Get(const void* settings) const { return field.Read(settings) / storedPerUnit; }
    // Brings the value into its limits.
    void Set(void* settings, double value) const;
    const char* Choices() const { return !choices && minimum == 0 && maximum == 1 ? "no,yes" : choices; }
};

struct SettingName {
    char text[16];
};

// Letters and a number of up to two digits, four characters in all.
constexpr OwnerCode NumberedKey(const char* letters, int32_t number) {
    char key[5] = {};
    size_t length = 0;
    for (; letters[length]; ++length) key[length] = letters[length];
    if (number >= 10) key[length++] = char('0' + number / 10);
    key[length] = char('0' + number % 10);
    return FourCC(key);
}

// What a filter takes of a recording that lacks some values.
enum class Recording {
    kWhole,     // nothing
    kBeginning, // all up to the first that lacks
    kByEntries, // the same of the values of equal entries, and of the others nothing. These many values are
                // known by their place and type, whatever their keys
};

void ResetParameters(const Filter& filter, void* settings);
void LimitParameters(const Filter& filter, void* settings);

// What the host recorded of an earlier run, or wants a run to take. Values come in the order of the table.
Status ReadRecordedParameters(const Filter& filter, FilterRecord& record);
Status WriteRecordedParameters(const Filter& filter, FilterRecord& record);

// Sets a parameter by its name from a text; kBadParameter when there is no such name or the text is no value
// of it.
Status SetParameterByName(const Filter& filter, void* settings, const char* name, const char* text);
