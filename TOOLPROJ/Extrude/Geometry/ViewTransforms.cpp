#include "TOOLPROJ/Extrude/Geometry/ViewTransforms.h"

#include "TOOLPROJ/Extrude/Geometry/Bounds.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace extrude {
void CViewTransforms::SetCamera(int32_t distance, int32_t theta, int32_t phi, int32_t projection) {
    viewingDistance = distance;
    azimuth = theta;
    elevation = phi;
    projectionDistance = projection;
    sinAzimuth = std::sin(Radians(theta));
    cosAzimuth = std::cos(Radians(theta));
    sinElevation = std::sin(Radians(phi));
    cosElevation = std::cos(Radians(phi));
    eye = {distance * cosAzimuth * sinElevation, distance * sinAzimuth * sinElevation,
           distance * cosElevation};
    worldToView = {{{-sinAzimuth, -cosAzimuth * cosElevation, -cosAzimuth * sinElevation, 0},
                    {cosAzimuth, -sinAzimuth * cosElevation, -sinAzimuth * sinElevation, 0},
                    {0, sinElevation, -cosElevation, 0},
                    {0, 0, double(distance), 1}}};
}

void CViewTransforms::RebuildTransforms() {
    SetCamera(viewingDistance, azimuth, elevation, projectionDistance);
    modelToWorld = MultiplyMatrix(MultiplyMatrix(ScaleMatrix(size), TranslationMatrix(offset)), orientation);
}

ScreenPoint CViewTransforms::ProjectWorldPoint(const Vec3& world) const {
    const Vec3 seen = TransformPoint3D(world, worldToView);
    return {projectionDistance * seen.x / seen.z, projectionDistance * seen.y / seen.z};
}

ScreenPoint CViewTransforms::ProjectPoint(const Vec3& model) const {
    return ProjectWorldPoint(TransformPoint3D(model, modelToWorld));
}

ZVFixedPoint CViewTransforms::ScreenToHost(ScreenPoint point) const {
    const auto place = [](double way, double from) {
        return ToFixed(ToPoints(ToFixed(way)) + ToPoints(ToFixed(from)));
    };
    return {place(point.y * RatioOf(viewportHeight, windowHeight), centre.y),
            place(point.x * RatioOf(viewportWidth, windowWidth), centre.x)};
}

ZVFixedPoint CViewTransforms::ProjectToHost(const Vec3& model) const {
    return ScreenToHost(ProjectPoint(model));
}

void ResetView(CViewTransforms& view, const FixedRect* centreOn) {
    const auto middle = [](int64_t from, int64_t to) { return ToPoints(Fixed(from + (to - from) / 2)); };
    if (centreOn)
        view.centre = {middle(centreOn->left, centreOn->right), middle(centreOn->top, centreOn->bottom)};
    // From straight ahead, and so far away that a solid looks half as large as it is. Parts of a very large
    // one could be behind the eye once it is turned, so that goes farther off.
    constexpr double kUsual = 2000, kLarge = 3000, kFarthest = 1e8;
    const double beyond = std::max(0.0, std::sqrt(Dot3(view.size, view.size)) - kLarge);
    const auto projection = int32_t(std::min(kUsual + 2.5 * beyond, kFarthest));
    view.SetCamera(2 * projection, 270, 0, projection);
    view.offset = {};
    view.RebuildTransforms();
}

FixedRect GetProjectedSolidBounds(const CViewTransforms& view) {
    std::vector<ZVFixedPoint> corners;
    for (const double x : {-1, 1})
        for (const double y : {-1, 1})
            for (const double z : {-1, 1}) corners.push_back(view.ProjectToHost({x, y, z}));
    return FixedPointBounds(corners);
}
} // namespace extrude
