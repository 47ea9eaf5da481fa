// The numbers of the tools' texts.
#pragma once

#include <cstdint>

struct ToolTexts {
    int16_t title;    // of its options
    int16_t action;   // "use the pencil"
    int16_t status;   // "Painting: Pencil tool"
    int16_t name = 0; // of a selection tool
    int16_t help = 0; // how it adds and subtracts
};

constexpr ToolTexts kAirbrushTexts{18002, 18005, 18066};
constexpr ToolTexts kBlendTexts{18006, 18007, 18067};
constexpr ToolTexts kBlurTexts{18008, 18009, 18068};
constexpr ToolTexts kBucketTexts{18010, 18011, 18069};
constexpr ToolTexts kBurnTexts{18012, 18013, 18070};
constexpr ToolTexts kDodgeTexts{18014, 18015, 18071};
constexpr ToolTexts kEraserTexts{18016, 18017, 18072};
constexpr ToolTexts kLassoTexts{18018, 18019, 18073, 18044};
constexpr ToolTexts kMarkerTexts{18020, 18021, 18074};
constexpr ToolTexts kMarqueeTexts{18022, 18023, 18075, 17001, 17005};
constexpr ToolTexts kNeonTexts{18024, 18025, 18077};
constexpr ToolTexts kPaintbrushTexts{18028, 18029, 18079};
constexpr ToolTexts kPencilTexts{0, 18027, 18078};
constexpr ToolTexts kRemoteMoverTexts{0, 0, 18076, 18049};
constexpr ToolTexts kRubberStampTexts{18036, 18037, 18083};
constexpr ToolTexts kSharpenTexts{18030, 18031, 18080};
constexpr ToolTexts kSmudgeTexts{18032, 18033, 18081};
constexpr ToolTexts kSpongeTexts{18034, 18035, 18082};
constexpr ToolTexts kWandTexts{18040, 18041, 18084};
