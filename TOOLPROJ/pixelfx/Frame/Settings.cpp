#include "TOOLPROJ/pixelfx/Frame/Settings.h"

#include "TOOLPROJ/kits/tools/StoredSettings.h"

#include <cstring>

template <class Number> static double Load(const uint8_t* place) {
    Number number;
    std::memcpy(&number, place, sizeof(number));
    return double(number);
}

template <class Number> static void Store(uint8_t* place, double value) {
    const Number number = Number(value);
    std::memcpy(place, &number, sizeof(number));
}

double SettingsField::Read(const void* settings) const {
    const uint8_t* place = static_cast<const uint8_t*>(settings) + offset;
    switch (type) {
    case FieldType::kNone:
        return 0;
    case FieldType::kByte:
        return Load<uint8_t>(place);
    case FieldType::kShort:
        return Load<int16_t>(place);
    case FieldType::kLong:
        return Load<int32_t>(place);
    case FieldType::kFloat:
        return Load<float>(place);
    case FieldType::kDouble:
        return Load<double>(place);
    }
    return 0;
}

void SettingsField::Write(void* settings, double value) const {
    uint8_t* place = static_cast<uint8_t*>(settings) + offset;
    switch (type) {
    case FieldType::kNone:
        break;
    case FieldType::kByte:
        Store<uint8_t>(place, value);
        break;
    case FieldType::kShort:
        Store<int16_t>(place, value);
        break;
    case FieldType::kLong:
        Store<int32_t>(place, value);
        break;
    case FieldType::kFloat:
        Store<float>(place, value);
        break;
    case FieldType::kDouble:
        Store<double>(place, value);
        break;
    }
}

constexpr OwnerCode kToolCodePixelfx = FourCC("filt");

bool ReadFilterSettings(int32_t id, int32_t version, void* settings, int32_t size) {
    return ReadStoredSettings(kToolCodePixelfx, id, version, settings, size);
}

Status WriteFilterSettings(int32_t id, int32_t version, const void* settings, int32_t size) {
    return WriteStoredSettings(kToolCodePixelfx, id, version, settings, size);
}
