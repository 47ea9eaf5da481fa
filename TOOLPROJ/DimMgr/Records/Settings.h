// The settings of the four groups of tools, and the style that comes of a record's settings in a document.
#pragma once

#include "TOOLPROJ/DimMgr/Layout/Style.h"

#include <algorithm>
#include <string>

namespace measure {

constexpr int16_t kUsualFont = 1; // with which each document's list begins

DimModuleRecord DefaultModuleRecord();
DimModuleRecord& ModuleRecord(); // there from the installation on

DimGroup GroupOf(int16_t subtype);

// What a tool gives its dimension, without the points.
DimObjectRecord NewRecord(int16_t tool);

// In the current document's unit.
NumberFormat DocumentFormat(int16_t precision);
Style StyleOf(const DimObjectRecord& record);

// Texts with their length first, in fields that may be too short for it.
template <size_t kSize> std::string TextIn(const uint8_t (&field)[kSize]) {
    return {reinterpret_cast<const char*>(field + 1), std::min<size_t>(field[0], kSize - 1)};
}
template <size_t kSize> void SetText(uint8_t (&field)[kSize], const std::string& text) {
    std::ranges::fill(field, 0);
    field[0] = uint8_t(text.copy(reinterpret_cast<char*>(field + 1), kSize - 1));
}

} // namespace measure
