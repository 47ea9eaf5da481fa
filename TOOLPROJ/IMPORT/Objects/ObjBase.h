// The builder of one object of the host.
//
// A builder only names its object: that is in the document from the moment it is made, and stays when the
// builder goes.
#pragma once

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/IMPORT/Geometry/Parallelogram.h"
#include "TOOLPROJ/kits/owners/Owned.h"

#include <vector>

using FixedPoints = std::vector<ZVFixedPoint>;

namespace obj {

// An object is sheared, then turned about the pivot, then moved by the offset.
struct Placement {
    ZVFixedPoint offset{}, pivot{};
    double sinRotation = 0, cosRotation = 1;
    double shearX = 0, shearY = 0;
    bool forceRotation = false; // even when it changes nothing
};

// For an object that has the parallelogram's frame.
Placement PlacementOf(const gdp::CParallelogram& shape);

class CObjBase {
public:
    CObjBase() = default;
    explicit CObjBase(ObjectRef hostObject) : hostObject(hostObject) {}

    explicit operator bool() const { return hostObject != kNoObject; }

    // Without fill and pen. Throws when the host can't make it.
    void NewHostObject(int16_t kind);
    void ReleaseHostObject();

    // Another builder, and this one has no object any more.
    CObjBase Take() { return std::exchange(*this, {}); }

    void SetHostObjectData(const void* data, size_t size);
    void RecalculateHostObject(bool redraws) const { host->RecalculateObject(hostObject, redraws); }
    void SetHostObjectBounds(const FixedRect& bounds) const { host->SetObjectFrame(hostObject, &bounds); }
    DoubleRect GetHostObjectBounds() const;
    void MoveHostObject(DoublePoint by) const;
    void PlacePaintObject(const Placement& placement) const;

    // The outline on the page from its start to its end, four points for each segment.
    FixedPoints GetPoints() const;

    // Of a group these reach all that is in it.
    void SetPenRecursive(const ColorSpec& color) const;
    void SetLineStyleRecursive(const PenRecord& pen) const;
    void SetDashRecursive(const DashRecord& dash) const;
    void SetFillRecursive(uint32_t kind, const void* data = nullptr, size_t size = 0) const;
    void AssignPenRecursive(AttributeRef pen) const;
    void AssignLineStyleRecursive(AttributeRef lineStyle) const;
    void AssignFillRecursive(AttributeRef fill) const;

    // kMixed when the members of a group differ.
    static constexpr AttributeRef kMixed{-1};
    AttributeRef GetCommonPen() const;
    AttributeRef GetCommonLineStyle() const;

    // -1 when the object is no group.
    int32_t GetGroupMemberCount() const;

    // A builder without an object takes the member for its own; the next member makes a group of both. So no
    // group has a single member.
    void AddToGroup(const CObjBase& member);

    // Makes one shape of a group of outlines, so that those inside others are holes.
    void CollapseHostGroup();

    ObjectRef hostObject = kNoObject;

private:
    template <class Change> void ForEachLeaf(Change change) const;
    AttributeRef GetCommon(AttributeRef (*get)(ObjectRef)) const;

    int32_t memberCount = 0; // added to a group of this builder's own making
};

CObjBase CreateRectObject(const FixedRect& frame);

} // namespace obj
