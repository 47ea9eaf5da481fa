// Dimension standards: the built-in ones, and the user's in the host's preferences.
//
// An item is a standard's place in the pop-up: 1 to 5 are built in, 6 is the separator, the user's follow.
#pragma once

#include "Core/API/Dimensions.h"

#include <string>

namespace measure {

constexpr int32_t kAnsiItem = 1, kIsoItem = 4, kSeparatorItem = 6;

// The lengths of a standard, which are in its unit.
constexpr Fixed DimStandard::*kStandardLengths[] = {
    &DimStandard::witnessExtension, &DimStandard::centerExtension,
    &DimStandard::witnessGap,       &DimStandard::centerGap,
    &DimStandard::textGap,          &DimStandard::outsideLineLength,
    &DimStandard::centerLength,     &DimStandard::leadCharacterLength};

std::string NameOf(const DimStandard& standard);
void SetName(DimStandard& standard, const std::string& name);
bool StandardsDiffer(const DimStandard& a, const DimStandard& b); // in other things than their names
double UnitPoints(int16_t units);

// What is no standard's item gives the first.
DimStandard StandardOfItem(int32_t item);
int32_t FindStandardItem(const DimStandard& standard); // by its name

void EnsureUserStandards();
int32_t CountUserStandards();

// False when nothing was stored. The item after the last one adds a standard.
bool StoreUserStandard(int32_t item, const DimStandard& standard);
bool DeleteUserStandard(int32_t item);

} // namespace measure
