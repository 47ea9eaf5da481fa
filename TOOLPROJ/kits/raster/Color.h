// Colours converted one by one, and rectangles of colour pixels turned to grey. All of it is integer
// arithmetic.
#pragma once

#include <cstdint>

// Hue 0 to 359 degrees; saturation, lightness and the components 0 to 255. A grey colour has saturation 0 and
// leaves *hue as it was.
void RgbToHls(int16_t red, int16_t green, int16_t blue, int16_t* hue, int16_t* saturation,
              int16_t* lightness);
void HlsToRgb(int16_t hue, int16_t saturation, int16_t lightness, int16_t* red, int16_t* green,
              int16_t* blue);
// The component of a colour whose components lie between low and high, for a hue counted from that
// component's opposite rise: -360 to 720 degrees.
int16_t HueToChannel(int16_t low, int16_t high, int16_t hue);

// A Lab colour by direction and strength. The hue goes around in 65536 steps: 0 is positive a, 16384 positive
// b.
struct Lch16 {
    uint16_t hue, chroma, lightness;
};
// Lab colours are three bytes L, a, b; a and b are neutral at 128.
void ConvertLabToLch16(const uint8_t* lab, Lch16* out);
void ConvertLch16ToLab(const Lch16* lch, uint8_t* lab);
// The same with a hue of 0 to 360 degrees (a whole turn can come out as 360), chroma and lightness of 0 to
// 255. Of L, a and b the low bytes count.
void LabToHueChroma(int32_t L, int32_t a, int32_t b, int16_t* hue, int16_t* chroma, int16_t* lightness);
void HueChromaToLab(int16_t hue, int16_t chroma, int16_t lightness, int16_t* L, int16_t* a, int16_t* b);

// Luminance, one byte a pixel. The planes of a pixel lie planeOffset bytes apart.
void ConvertRgbRowsToGray(int32_t rows, int32_t pixels, const uint8_t* source, int32_t sourceRowBytes,
                          int32_t sourceStep, int32_t planeOffset, uint8_t* destination,
                          int32_t destinationRowBytes);

// The mean of the strongest and weakest component in all three; the fourth byte of RGBA pixels is copied.
void DesaturateRgbRows(int32_t rows, int32_t pixels, const uint8_t* source, int32_t sourceRowBytes,
                       uint8_t* destination, int32_t destinationRowBytes);
void DesaturateRgbaRows(int32_t rows, int32_t pixels, const uint8_t* source, int32_t sourceRowBytes,
                        uint8_t* destination, int32_t destinationRowBytes);

// The mean of the first three planes, scaled by the fourth and rounded up.
void ComputeAlphaMeanRows(int32_t rows, int32_t pixels, const uint8_t* source, int32_t sourceRowBytes,
                          int32_t sourceStep, int32_t planeOffset, uint8_t* destination,
                          int32_t destinationRowBytes);
