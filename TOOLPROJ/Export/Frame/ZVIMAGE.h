// An image that the host draws, for the length of one call of a filter's DrawImage.
#pragma once

#include "Core/API/PixelMap.h"
#include "TOOLPROJ/Export/Frame/CHANDLE.h"

constexpr int16_t kModeNormal = 1;

struct ImageRecord {
    void BuildImageRecord(const PSPixelMap& image, int32_t left, int32_t top, const uint8_t* colorData);

    // Only RGB can be asked for. False leaves the pixels as they were.
    bool ConvertToMode(int32_t mode);

    // The host's pixels, or those of a conversion.
    const uint8_t* LockImageData() {
        return m_zImageInfo.baseAddr ? m_zImageInfo.baseAddr : m_oImageData.Deref();
    }
    void ReleaseImageData() { m_oImageData.Release(); }

    PSPixelMap m_zImageInfo{};                // its bounds start at 0
    const uint8_t* m_pColorData = nullptr;    // 256 reds, 256 greens, 256 blues
    int32_t m_xPosition = 0, m_yPosition = 0; // pixels of the export's resolution
    int32_t m_nWidth = 0, m_nHeight = 0;
    CHandle m_oImageData;
};
