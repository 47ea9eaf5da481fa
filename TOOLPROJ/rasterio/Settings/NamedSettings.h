// The export settings that the user keeps under names, in the module's record of the host's preferences.
// They are numbered from 0.
#pragma once

#include "TOOLPROJ/kits/values/TypedValueList.h"
#include "TOOLPROJ/rasterio/Settings/ExportSettings.h"

constexpr int32_t kNamedSettingsNumber = 100;

class CExportSettingsList : public CTypedValueList {
public:
    CExportSettingsList() : CTypedValueList(2) {}
    int32_t GetSerializedSize() const override;
    Status Write(StreamRef stream) const override;
    Status Read(StreamRef stream) override;
};

// "JPEG 80%" and "GIF 256", unless there is a record already.
Status CreateDefaultNamedSettings();

int32_t CountNamedSettings();
std::unique_ptr<CNamedValue> GetNamedSetting(int32_t index); // null when there is none
Status AddNamedSetting(std::unique_ptr<CTypedValue> setting);
Status RemoveNamedSetting(int32_t index);

// The first one with the same settings, whatever its name; -1 when there is none.
int32_t FindNamedSetting(const CNamedValue& setting);

// For the host, which stores them. A reading that fails leaves none.
int32_t GetNamedSettingsSize();
Status WriteNamedSettings(StreamRef stream);
Status ReadNamedSettings(StreamRef stream);
