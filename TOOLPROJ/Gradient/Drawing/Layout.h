// One drawing of a gradient: what it covers, and how that gets onto the device.
#pragma once

#include "Core/API/Drawing.h"
#include "TOOLPROJ/Gradient/Drawing/Placement.h"

struct FillLayout {
    Box bounds; // in which the gradient is laid out
    Box area;   // what is to be covered
    Transform toDevice;
    ObjectRef object = kNoObject; // whose outline a shape gradient follows

    // Neither turned, skewed nor mirrored.
    bool IsUpright() const {
        return toDevice.right.y == 0 && toDevice.down.x == 0 && toDevice.right.x > 0 && toDevice.down.y > 0;
    }
    double Scale() const { return std::sqrt(std::abs(toDevice.Determinant())); } // pixels a point
};

// A sweep measures angles along the sides of a square round its centre, clockwise from the left.
constexpr int32_t kSweepTurn = 2048;

// Where the sweep begins, in those units.
inline int32_t SweepStart(const GradientPoints& points) {
    const double degrees = std::fmod(180 + AngleOf(points.second - points.first) * 180 / kPi, 360);
    return (int32_t(degrees * kSweepTurn / 360) + 1) % kSweepTurn;
}

// The colour of step 0 to 2n - 1 of a sweep, as one of n.
constexpr int32_t SweepColor(int32_t step, int32_t n, uint32_t flags) {
    if (!(flags & kGradientFullSweep)) return step < n ? step : 2 * n - 1 - step;
    return flags & kGradientReverseSweep ? n - 1 - step / 2 : step / 2;
}

inline const ViewDrawProcs& View() {
    return *hostGlobals->currentView->drawProcs;
}
inline ViewSettings& ViewState() {
    return *hostGlobals->currentView->settings;
}

// Puts the view's drawing state back when it goes.
class [[nodiscard]] KeptViewState {
public:
    KeptViewState() { View().SaveViewDrawing(&before); }
    ~KeptViewState() { View().RestoreViewDrawing(&before); }
    KeptViewState(const KeptViewState&) = delete;

private:
    ViewSettings before;
};
