// The colour records that all domains share.
#pragma once

#include "Core/API/Types.h"

// Components run from 0 to 65535.
struct RGBColor {
    uint16_t red, green, blue;
};
struct CMYKColor {
    uint16_t cyan, magenta, yellow, black; // the amounts of ink
};
struct HSVColor {
    uint16_t hue, saturation, value;
};
struct HSLColor {
    uint16_t hue, saturation, lightness;
};

// The colour models of a ColorSpec. Those of the ink books (pton, toyo, trum) and sepp name spot inks.
constexpr uint32_t kModelRGB = FourCC("rgb ");
constexpr uint32_t kModelHSL = FourCC("hsl ");
constexpr uint32_t kModelLab = FourCC("Lab ");
constexpr uint32_t kModelCMY = FourCC("cmy ");
constexpr uint32_t kModelCMYK = FourCC("cmyk");
constexpr uint32_t kModelGray = FourCC("gray");
constexpr uint32_t kModelSpot = FourCC("sepp");
constexpr uint32_t kModelPantone = FourCC("pton");
constexpr uint32_t kModelToyo = FourCC("toyo");
constexpr uint32_t kModelTrumatch = FourCC("trum");

constexpr uint32_t kColorTransparent = 0x100; // ColorSpec.flags
constexpr uint32_t kColorSpot = 0x1000;

// A colour in its own model, as documents store it. It is made and read through the host's colour operations.
struct ColorSpec {
    uint32_t flags;
    uint16_t reserved[3];
    uint16_t tint; // of a spot colour
    uint16_t
        components[4]; // in the order of the model; a grey, or equal red, green and blue, has its level first
    uint32_t model;    // 0 when no colour is given
};
static_assert(sizeof(ColorSpec) == 24 && offsetof(ColorSpec, tint) == 10 &&
              offsetof(ColorSpec, components) == 12);

struct ColorProcs {
    void (*MakeColorFromRGB)(RGBColor color, ColorSpec* result);
    void (*MakeCMYKColor)(CMYKColor color, ColorSpec* result);
    void (*MakeGrayColor)(uint16_t level, ColorSpec* result);
    void (*MakeColorFromHSV)(HSVColor color, ColorSpec* result);

    // Finishes a colour that was made from components: its tint, 0xFFFF for the full ink.
    void (*CompleteColorSpec)(ColorSpec* color, uint16_t tint);

    void (*ColorToRGB)(const ColorSpec* color, RGBColor* result);
    void (*ColorToCMYK)(const ColorSpec* color, CMYKColor* result);
    uint16_t (*ColorToGray)(const ColorSpec* color);
    void (*ColorToHSV)(const ColorSpec* color, HSVColor* result);

    // One of kColorModel..., for work that goes by planes.
    int16_t (*GetColorModel)(const ColorSpec* color);

    // The planes of a colour of kColorModelOther as bytes, three for Lab.
    void (*ColorToModelBytes)(const ColorSpec* color, uint8_t* planes);

    // Writes a colour in words for the user: "R 255 G 0 B 0"; 64 bytes are enough.
    void (*DescribeColor)(const ColorSpec* color, char* text);

    // A hue is a fraction of a full turn in 65536ths, from red through green.
    void (*HSVToRGB)(HSVColor color, RGBColor* result);
    void (*RGBToHSV)(RGBColor color, HSVColor* result);
    void (*CMYKToRGB)(CMYKColor color, RGBColor* result);
    void (*RGBToCMYK)(RGBColor color, CMYKColor* result);
};

// Answers of GetColorModel.
constexpr int16_t kColorModelRGB = 1;
constexpr int16_t kColorModelCMYK = 2;
constexpr int16_t kColorModelOther = 3;
constexpr int16_t kColorModelGray = 4;
