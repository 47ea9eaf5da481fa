// The numbers of the filters' texts.
#pragma once

#include <cstdint>

struct FilterTexts {
    int32_t about;     // "Gaussian Blur\r\n"
    int32_t title = 0; // of its dialog
};

constexpr FilterTexts kAddNoiseTexts{18075, 18074};
constexpr FilterTexts kAnalyzerTexts{18136, 18135};
constexpr FilterTexts kAverageTexts{18071, 18066};
constexpr FilterTexts kBlurTexts{18021};
constexpr FilterTexts kBlurEdgesTexts{18022};
constexpr FilterTexts kBlurMoreTexts{18023};
constexpr FilterTexts kBrightnessContrastTexts{18024, 18025};
constexpr FilterTexts kCloudsTexts{18026};
constexpr FilterTexts kColorBalanceTexts{18027, 18028};
constexpr FilterTexts kColorEqualizationTexts{18036, 18035};
constexpr FilterTexts kCurvesTexts{18019, 18018};
constexpr FilterTexts kCustomTexts{18042, 18041};
constexpr FilterTexts kDeInterlaceTexts{18045, 18046};
constexpr FilterTexts kDesaturateTexts{18043};
constexpr FilterTexts kDespeckleTexts{18044, 18207};
constexpr FilterTexts kDustAndScratchesTexts{18073, 18068};
constexpr FilterTexts kEmbossTexts{18047, 18048};
constexpr FilterTexts kFillTexts{18050, 18049};
constexpr FilterTexts kGaussianBlurTexts{18055, 18054};
constexpr FilterTexts kHighPassTexts{18057, 18056};
constexpr FilterTexts kHistogramTexts{18059, 18058};
constexpr FilterTexts kHueSaturationTexts{18062, 18061};
constexpr FilterTexts kInvertTexts{18063};
constexpr FilterTexts kLevelsTexts{18015, 18014};
constexpr FilterTexts kMaximumTexts{18069, 18064};
constexpr FilterTexts kMedianTexts{18070, 18065};
constexpr FilterTexts kMinimumTexts{18072, 18067};
constexpr FilterTexts kMotionBlurTexts{18114, 18109};
constexpr FilterTexts kOffsetTexts{18077, 18076};
constexpr FilterTexts kPosterizeTexts{18079, 18078};
constexpr FilterTexts kRadialBlurTexts{18115, 18110};
constexpr FilterTexts kRippleTexts{18113, 18108};
constexpr FilterTexts kSharpenTexts{18080};
constexpr FilterTexts kSharpenEdgesTexts{18081};
constexpr FilterTexts kSharpenMoreTexts{18082};
constexpr FilterTexts kSolarizeTexts{18083};
constexpr FilterTexts kSpherizeTexts{18119, 18084};
constexpr FilterTexts kThresholdTexts{18086, 18087};
constexpr FilterTexts kTraceContourTexts{18089, 18088};
constexpr FilterTexts kTwirlTexts{18112, 18107};
constexpr FilterTexts kUnsharpMaskTexts{18091, 18090};
constexpr FilterTexts kWheelTexts{18085};
constexpr FilterTexts kZoomBlurTexts{18116, 18111};
