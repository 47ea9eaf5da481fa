// How much of the page shapes cover.
#pragma once

#include "Platform/Host/Document/Objects/Model.h"

// In square points, before the object's matrix: without holes, and for a group that of its members together.
double AreaOf(const Object& object);

// What a matrix makes of an area.
double AreaFactor(const Matrix& matrix);
