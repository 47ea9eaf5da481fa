#include "TOOLPROJ/pixelfx/Frame/Parameters.h"

#include "TOOLPROJ/pixelfx/Frame/Filter.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <string_view>
#include <utility>
#include <vector>

const SliderScale kFromMinimum = {
    [](const FilterParameter& p, double position) { return p.minimum + position * (p.maximum - p.minimum); },
    [](const FilterParameter& p, double value) { return (value - p.minimum) / (p.maximum - p.minimum); }};
const SliderScale kFromZero = {[](const FilterParameter& p, double position) { return position * p.maximum; },
                               [](const FilterParameter& p, double value) { return value / p.maximum; }};

// Stored numbers come from files and recordings: what isn't a number becomes the minimum.
static double Limited(const FilterParameter& parameter, double stored) {
    const double minimum = parameter.ToStored(parameter.minimum);
    return stored > minimum ? std::min(stored, parameter.ToStored(parameter.maximum)) : minimum;
}

double FilterParameter::ToStored(double value) const {
    const double stored = value * storedPerUnit;
    // With less precision 50 times 2.55 is a half again, which is rounded up.
    return rounded ? std::round(float(stored)) : stored;
}

void FilterParameter::Set(void* settings, double value) const {
    field.Write(settings, Limited(*this, ToStored(value)));
}

void ResetParameters(const Filter& filter, void* settings) {
    for (const FilterParameter& parameter : filter.parameters) parameter.Set(settings, parameter.initial);
}

void LimitParameters(const Filter& filter, void* settings) {
    for (const FilterParameter& parameter : filter.parameters)
        parameter.field.Write(settings, Limited(parameter, parameter.field.Read(settings)));
}

static RecordedType TypeOf(const FilterParameter& parameter) {
    if (parameter.recorded != RecordedType::kByField) return parameter.recorded;
    return parameter.field.type >= FieldType::kFloat ? RecordedType::kFloat : RecordedType::kInteger;
}

static OwnerCode TypeCode(RecordedType type) {
    switch (type) {
    case RecordedType::kFloat:
        return FourCC("doub");
    case RecordedType::kBoolean:
        return FourCC("bool");
    default:
        return FourCC("long");
    }
}

static std::vector<const FilterParameter*> RecordedParameters(const Filter& filter) {
    std::vector<const FilterParameter*> recorded;
    for (const FilterParameter& parameter : filter.parameters)
        if (parameter.key) recorded.push_back(&parameter);
    return recorded;
}

static Status ReadValue(const ReadDescriptorProcedures& procedures, DescriptorReader* reader,
                        RecordedType type, double* value) {
    Status status;
    if (type == RecordedType::kFloat) {
        status = procedures.getFloatProc(reader, value);
    } else if (type == RecordedType::kBoolean) {
        bool flag = false;
        status = procedures.getBooleanProc(reader, &flag);
        *value = flag;
    } else {
        int32_t number = 0;
        status = procedures.getIntegerProc(reader, &number);
        *value = number;
    }
    return status;
}

Status ReadRecordedParameters(const Filter& filter, FilterRecord& record) {
    const auto parameters = RecordedParameters(filter);
    if (!record.descriptorParameters || parameters.empty()) return kNoError;
    std::vector<OwnerCode> keys;
    for (const FilterParameter* parameter : parameters) keys.push_back(parameter->key);
    keys.push_back(0);

    const ReadDescriptorProcedures& procedures = *record.descriptorParameters->readDescriptorProcs;
    DescriptorReader* reader =
        procedures.openReadDescriptorProc(record.descriptorParameters->descriptor, keys.data());
    if (!reader) return kNoError;

    const bool isByPlace = filter.recording == Recording::kByEntries;
    std::vector<std::pair<const FilterParameter*, double>> values;
    size_t place = 0;
    Status status = kNoError;
    OwnerCode key, type;
    int32_t flags;
    for (; place < parameters.size() && procedures.getKeyProc(reader, &key, &type, &flags); ++place) {
        const FilterParameter& expected = *parameters[place];
        const bool hasType = type == TypeCode(TypeOf(expected));
        if (isByPlace && !hasType) continue;
        if (!hasType || (key != expected.key && !isByPlace)) break;
        double value;
        status = ReadValue(procedures, reader, TypeOf(expected), &value);
        if (status) break;
        values.emplace_back(&expected, value);
    }
    const Status closed = procedures.closeReadDescriptorProc(reader);
    if (!status) status = closed;

    const bool takesAll = place == parameters.size() || filter.recording == Recording::kBeginning;
    for (const auto& [parameter, value] : values)
        if (takesAll || (filter.recording == Recording::kByEntries && parameter->isInEntry))
            parameter->field.Write(record.parameters, Limited(*parameter, value));
    return status;
}

Status WriteRecordedParameters(const Filter& filter, FilterRecord& record) {
    const auto parameters = RecordedParameters(filter);
    if (!record.descriptorParameters || parameters.empty()) return kNoError;
    const WriteDescriptorProcedures& procedures = *record.descriptorParameters->writeDescriptorProcs;
    DescriptorWriter* writer = procedures.openWriteDescriptorProc();
    if (!writer) return kNoError;

    Status status = kNoError;
    for (const FilterParameter* parameter : parameters) {
        const double value = parameter->field.Read(record.parameters);
        switch (TypeOf(*parameter)) {
        case RecordedType::kFloat:
            status = procedures.putFloatProc(writer, parameter->key, value);
            break;
        case RecordedType::kBoolean:
            status = procedures.putBooleanProc(writer, parameter->key, value != 0);
            break;
        default:
            status = procedures.putIntegerProc(writer, parameter->key, int32_t(value));
            break;
        }
        if (status) break;
    }
    if (status) {
        procedures.closeWriteDescriptorProc(writer, nullptr);
        return status;
    }
    LockableHandle& descriptor = record.descriptorParameters->descriptor;
    if (descriptor) record.handleProcs->disposeProc(descriptor);
    descriptor = {};
    return procedures.closeWriteDescriptorProc(writer, &descriptor);
}

// The place of a name in a list of names with commas between them, -1 when it isn't there.
static int32_t FindChoice(std::string_view choices, std::string_view name) {
    if (name == "-") return -1;
    for (int32_t place = 0;; ++place) {
        const size_t comma = choices.find(',');
        if (choices.substr(0, comma) == name) return place;
        if (comma == choices.npos) return -1;
        choices.remove_prefix(comma + 1);
    }
}

Status SetParameterByName(const Filter& filter, void* settings, const char* name, const char* text) {
    for (const FilterParameter& parameter : filter.parameters) {
        if (!parameter.name || std::string_view(parameter.name) != name) continue;
        if (const char* choices = parameter.Choices()) {
            const int32_t choice = FindChoice(choices, text);
            if (choice < 0) return kBadParameter;
            parameter.Set(settings, parameter.minimum + choice);
            return kNoError;
        }
        const char* end = text + std::string_view(text).size();
        double value;
        const auto [rest, error] = std::from_chars(text, end, value);
        if (error != std::errc() || rest != end ||
            !(value >= parameter.minimum && value <= parameter.maximum))
            return kBadParameter;
        parameter.Set(settings, value);
        return kNoError;
    }
    for (const SettingName& textName : filter.textNames)
        if (std::string_view(textName.text) == name)
            return filter.setText(settings, int32_t(&textName - filter.textNames.data()), text);
    return kBadParameter;
}
