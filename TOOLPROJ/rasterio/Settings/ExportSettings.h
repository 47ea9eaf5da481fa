// How JPEG and GIF files are to be made: as values with a name, and as the flat records that modules
// exchange.
#pragma once

#include "Core/API/ImageIOSuite.h"
#include "TOOLPROJ/kits/values/TypedValue.h"

// The fields as they are stored, one word each.
struct JpegFields {
    float quality = 0.8f; // of 1
    int32_t smoothing = 0, progressive = 0, downsampling = 1, optimized = 0;
    int32_t reserved[5]{};

    JpegFields Stored() const { return *this; }
    friend bool operator==(const JpegFields&, const JpegFields&) = default;
};

struct GifFields {
    int32_t optimized = 0, maxColors = 256, palette = kPaletteAdaptive, dither = 0;
    float ditherAmount = 1; // of 1
    int32_t interlaced = 1;
    // 0: the palette's transparent colours; else the id of the image's channel that marks what is
    // transparent.
    int32_t transparencyMode = 0;
    int32_t reserved[4]{};

    // The channel belongs to one image and isn't kept, and the colour that made way for it comes back.
    GifFields Stored() const {
        GifFields fields = *this;
        if (transparencyMode && maxColors == 255) fields.maxColors = 256;
        fields.transparencyMode = 0;
        return fields;
    }
    friend bool operator==(const GifFields&, const GifFields&) = default;
};

class CNamedValue : public CTypedValue {
public:
    CNamedValue(int32_t kind, uint32_t signature) : CTypedValue(kind, signature) {}

    Status SetValueName(const CStringValue& newName) { return name.AssignStringValue(newName); }
    const CStringValue& GetValueName() const { return name; }

    // The bytes of the flat record.
    virtual std::vector<uint8_t> ToExportSettings() const = 0;
    // Of the settings alone, whatever the names are.
    virtual bool Equals(const CTypedValue& other) const = 0;

protected:
    CStringValue name;
};

// A value of either format; the record is its flat form.
template <class Fields, class Record, int32_t kKind> class CSettingsValue : public CNamedValue {
public:
    CSettingsValue() : CNamedValue(kKind, kImageFormatSignature) {}
    explicit CSettingsValue(const Record& record);

    std::vector<uint8_t> ToExportSettings() const override;
    bool Equals(const CTypedValue& other) const override {
        return IsLike(other) && static_cast<const CSettingsValue&>(other).fields.Stored() == fields.Stored();
    }
    int32_t GetSerializedSize() const override {
        return 8 + name.GetSerializedSize() + int32_t(sizeof(Fields));
    }
    Status Write(StreamRef stream) const override;
    Status Read(StreamRef stream, uint32_t signature) override;

    Fields fields;
};
using CJpegSettingsValue = CSettingsValue<JpegFields, JpegExportSettings, kJpegSettingsKind>;
using CGifSettingsValue = CSettingsValue<GifFields, GifExportSettings, kGifSettingsKind>;

// 1 to 256, one less beside a transparent colour; false for other counts, which change nothing.
bool SetGifMaxColors(GifFields& fields, int32_t count);

// With a channel one of 256 colours makes room for the transparent one.
void SetGifTransparencyMode(GifFields& fields, int32_t channelId);
// Chooses the image's own transparency, when it has one.
void TakeTransparencyOf(const ImageDoc& image, GifFields& fields);
