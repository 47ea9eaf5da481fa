#include "TOOLPROJ/Export/Frame/ZVIMAGE.h"

#include "Core/API/ImageDocs.h"
#include "Core/API/PixelOps.h"
#include "TOOLPROJ/Export/Frame/ALCOMMON.h"

namespace {
constexpr Checker Check{"ZVIMAGE"};

// Without a table the bytes are levels of grey.
void ExpandBytes(const PSPixelMap& source, const uint8_t* table, uint8_t* rgb) {
    for (ptrdiff_t y = 0; y < source.bounds.bottom; ++y)
        for (ptrdiff_t x = 0; x < source.bounds.right; ++x) {
            const uint8_t value = source.baseAddr[y * source.rowBytes + x * source.colBytes];
            for (int plane = 0; plane < 3; ++plane) *rgb++ = table ? table[256 * plane + value] : value;
        }
}
} // namespace

void ImageRecord::BuildImageRecord(const PSPixelMap& image, int32_t left, int32_t top,
                                   const uint8_t* colorData) {
    m_xPosition = left;
    m_yPosition = top;
    m_pColorData = colorData;
    m_nWidth = image.bounds.right - image.bounds.left;
    m_nHeight = image.bounds.bottom - image.bounds.top;
    Check(m_nWidth, "m_nWidth");
    Check(m_nHeight, "m_nHeight");
    Check(image.imageMode <= kRgb48Mode, "Unknown Image Mode!");
    m_zImageInfo = image;
    m_zImageInfo.bounds = {0, 0, m_nHeight, m_nWidth};
}

bool ImageRecord::ConvertToMode(int32_t mode) {
    const PSPixelMap source = m_zImageInfo;
    if (mode == source.imageMode) return true;
    const bool isKnown = source.imageMode >= kBitmapMode && source.imageMode <= kRgb48Mode;
    if (!Check(mode == kRgbMode && isKnown, "unsuported color mode") ||
        !Check(m_nWidth > 0 && m_nHeight > 0, "(m_nWidth > 0) && (m_nHeight > 0)") ||
        !Check(source.baseAddr, "pOldData"))
        return false;
    uint8_t* const pixels = m_oImageData.Resize(size_t(m_nWidth) * size_t(m_nHeight) * 3, false);
    if (!pixels) return false;
    const PSPixelMap rgb{1, source.bounds, kRgbMode, m_nWidth * 3, 3, 1, pixels};
    switch (source.imageMode) {
    case kGrayMode:
        ExpandBytes(source, nullptr, pixels);
        break;
    case kIndexedMode:
    case kDuotoneMode:
        Check(m_pColorData, "m_pColorData");
        ExpandBytes(source, m_pColorData, pixels);
        break;
    case kLabMode:
        hostGlobals->hostServices->imageModes->ConvertLabToRgbRows(
            m_nHeight, m_nWidth, source.baseAddr, source.rowBytes, source.colBytes, source.planeBytes, pixels,
            rgb.rowBytes, 3, 1);
        break;
    default:
        if (host->ConvertPixelMap(&source, &rgb, m_pColorData) != kNoError) return false;
    }
    m_zImageInfo = rgb;
    m_zImageInfo.baseAddr = nullptr;
    return true;
}
