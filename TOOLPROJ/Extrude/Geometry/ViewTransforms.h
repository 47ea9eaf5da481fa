// How a solid is seen: from its model, which fills -1 to 1 on each axis, to the page.
#pragma once

#include "Core/API/Types.h"
#include "TOOLPROJ/Extrude/Geometry/Matrices.h"

#include <cstddef>

namespace extrude {
struct ScreenPoint {
    double x = 0, y = 0;
};

// The slight tilt of a new solid.
constexpr Matrix4 kDefaultOrientation{{{0x1.F006245FDDE23p-1, 0x1.628D116E18B77p-6, 0x1.F9ABBD72A1D82p-3},
                                       {0x1.151FBC3D76826p-5, 0x1.F35C7054326CCp-1, -0x1.BEE690D7D30CDp-3},
                                       {-0x1.F6DBF14ED38F0p-3, 0x1.C20FE4E18EABEp-3, 0x1.E36796BAF84C8p-1}}};

// Stored in documents as it is.
struct CViewTransforms {
    Matrix4 modelToWorld = IdentityMatrix();
    Matrix4 worldToView = IdentityMatrix();
    Matrix4 orientation = kDefaultOrientation; // the user's rotation
    int32_t projectionDistance = 0, viewingDistance = 0;
    int32_t azimuth = 0, elevation = 0; // degrees
    double sinAzimuth = 0, cosAzimuth = 0, sinElevation = 0, cosElevation = 0;
    Vec3 eye;
    ScreenPoint centre; // on the page
    Vec3 unusedDepths;
    Vec3 size{1, 1, 1}; // in points, as it looks from the front
    Vec3 offset;
    double windowWidth = 0, windowHeight = 0;     // of the shape that the solid was made from
    double viewportWidth = 0, viewportHeight = 0; // the same after resizing
    Matrix4 unusedMatrix = IdentityMatrix();

    void SetCamera(int32_t distance, int32_t theta, int32_t phi, int32_t projection);
    // Both matrices from the other fields.
    void RebuildTransforms();

    ScreenPoint ProjectWorldPoint(const Vec3& world) const;
    ScreenPoint ProjectPoint(const Vec3& model) const;
    ZVFixedPoint ScreenToHost(ScreenPoint point) const;
    ZVFixedPoint ProjectToHost(const Vec3& model) const;
};
static_assert(sizeof(CViewTransforms) == 704 && offsetof(CViewTransforms, size) == 496);

// The usual camera; with a rectangle the solid also moves to its centre.
void ResetView(CViewTransforms& view, const FixedRect* centreOn = nullptr);

// What the model's cube covers on the page.
FixedRect GetProjectedSolidBounds(const CViewTransforms& view);
} // namespace extrude
