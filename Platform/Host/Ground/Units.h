// Lengths in the unit of the current document; points when none is open.
#pragma once

#include <string>

double PointsToUnits(double points);
double UnitsToPoints(double units);
std::string FormatLength(double points); // with the unit's label
