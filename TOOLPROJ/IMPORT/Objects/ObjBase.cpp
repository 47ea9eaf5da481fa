#include "TOOLPROJ/IMPORT/Objects/ObjBase.h"

#include "TOOLPROJ/IMPORT/Suites.h"
#include "TOOLPROJ/kits/handles/Exceptions.h"

namespace obj {
namespace {
// Adds a linear map to a matrix, after what that does; the four are its first two rows.
void ConcatLinearMap(double hh, double hv, double vh, double vv, Matrix& matrix) {
    Matrix map;
    host->SetIdentityMatrix(&map);
    const auto put = [](Fixed* m, double a, double b, double c, double d) {
        m[0] = DoubleToFixed(a);
        m[1] = DoubleToFixed(b);
        m[3] = DoubleToFixed(c);
        m[4] = DoubleToFixed(d);
    };
    const double determinant = hh * vv - hv * vh;
    put(map.m, hh, hv, vh, vv);
    put(map.inverse, vv / determinant, -hv / determinant, -vh / determinant, hh / determinant);
    host->ConcatMatrix(&map, &matrix);
    matrix = map;
}

void ConcatSkew(double shearX, double shearY, Matrix& matrix) {
    ConcatLinearMap(1, shearY, shearX, 1, matrix);
}

void ConcatTransformAboutPoint(ZVFixedPoint pivot, double sine, double cosine, Matrix& matrix) {
    host->TranslateMatrix(-pivot.h, -pivot.v, &matrix);
    ConcatLinearMap(cosine, -sine, sine, cosine, matrix);
    host->TranslateMatrix(pivot.h, pivot.v, &matrix);
}
} // namespace

Placement PlacementOf(const gdp::CParallelogram& shape) {
    return {.offset = DoublePointToFixed(shape.cornerP),
            .sinRotation = shape.sinRotation,
            .cosRotation = shape.cosRotation,
            .shearX = shape.GetSkewFactor()};
}

void CObjBase::NewHostObject(int16_t kind) {
    OwnedObject made(host->NewObject());
    if (!made || host->SetObjectKind(kind, made.Get()) != kNoError) throw zv::ZvBadAllocException();
    hostObject = made.Release();
    if (kind == kObjKindGroup) return;
    host->AssignObjectFill(hostObject, {});
    host->AssignObjectPen(hostObject, {});
    host->AssignObjectLineStyle(hostObject, {});
}

void CObjBase::ReleaseHostObject() {
    if (*this) host->DisposeObject(Take().hostObject);
}

void CObjBase::SetHostObjectData(const void* data, size_t size) {
    if (size <= INT32_MAX && host->SetObjectPrivateData(hostObject, data, int32_t(size)) >= 0) return;
    ReleaseHostObject();
    throw zv::ZvBadAllocException();
}

DoubleRect CObjBase::GetHostObjectBounds() const {
    FixedRect bounds;
    host->GetObjectLocalBounds(hostObject, &bounds);
    return FixedRectToDouble(bounds);
}

void CObjBase::MoveHostObject(DoublePoint by) const {
    host->MoveObjectBy(hostObject, DoubleToFixed(by.x), DoubleToFixed(by.y));
}

void CObjBase::PlacePaintObject(const Placement& placement) const {
    const bool isSheared = placement.shearX != 0 || placement.shearY != 0;
    const bool isTurned = placement.sinRotation != 0 || placement.cosRotation != 1 || placement.forceRotation;
    Matrix matrix;
    host->SetIdentityMatrix(&matrix);
    if (isSheared) ConcatSkew(placement.shearX, placement.shearY, matrix);
    if (isTurned)
        ConcatTransformAboutPoint(placement.pivot, placement.sinRotation, placement.cosRotation, matrix);
    if (isSheared || isTurned) host->TransformObject(hostObject, &matrix);
    host->MoveObjectBy(hostObject, placement.offset.h, placement.offset.v);
}

FixedPoints CObjBase::GetPoints() const {
    const OwnedBlock<PointList> list(host->GetObjectPoints(hostObject, true));
    return list ? FixedPoints(list->points, list->points + list->count) : FixedPoints();
}

template <class Change> void CObjBase::ForEachLeaf(Change change) const {
    const int32_t count = GetGroupMemberCount();
    if (count < 0) change(hostObject);
    for (int32_t i = 0; i < count; ++i) CObjBase(host->GetMember(hostObject, i)).ForEachLeaf(change);
}

void CObjBase::SetPenRecursive(const ColorSpec& color) const {
    ForEachLeaf([&](ObjectRef leaf) { host->SetObjectPen(leaf, kFillColor, &color, sizeof color, ""); });
}

void CObjBase::SetLineStyleRecursive(const PenRecord& pen) const {
    constexpr uint32_t kPlainPen = 1;
    ForEachLeaf([&](ObjectRef leaf) { host->SetObjectLineStyle(leaf, kPlainPen, &pen, sizeof pen); });
}

void CObjBase::SetDashRecursive(const DashRecord& dash) const {
    ForEachLeaf([&](ObjectRef leaf) { host->SetObjectDash(leaf, &dash); });
}

void CObjBase::SetFillRecursive(uint32_t kind, const void* data, size_t size) const {
    ForEachLeaf([&](ObjectRef leaf) { host->SetObjectFill(leaf, kind, data, int32_t(size), ""); });
}

void CObjBase::AssignPenRecursive(AttributeRef pen) const {
    ForEachLeaf([&](ObjectRef leaf) { host->AssignObjectPen(leaf, pen); });
}

void CObjBase::AssignLineStyleRecursive(AttributeRef lineStyle) const {
    ForEachLeaf([&](ObjectRef leaf) { host->AssignObjectLineStyle(leaf, lineStyle); });
}

void CObjBase::AssignFillRecursive(AttributeRef fill) const {
    ForEachLeaf([&](ObjectRef leaf) { host->AssignObjectFill(leaf, fill); });
}

AttributeRef CObjBase::GetCommon(AttributeRef (*get)(ObjectRef)) const {
    AttributeRef common = kMixed;
    bool isFirst = true;
    ForEachLeaf([&](ObjectRef leaf) {
        const AttributeRef own = get(leaf);
        common = std::exchange(isFirst, false) || own == common ? own : kMixed;
    });
    return common;
}

AttributeRef CObjBase::GetCommonPen() const {
    return GetCommon(host->GetObjectPen);
}

AttributeRef CObjBase::GetCommonLineStyle() const {
    return GetCommon(host->GetObjectLineStyle);
}

int32_t CObjBase::GetGroupMemberCount() const {
    return *this && host->GetObjectKind(hostObject) == kObjKindGroup ? host->CountMembers(hostObject) : -1;
}

void CObjBase::AddToGroup(const CObjBase& member) {
    if (!*this) {
        hostObject = member.hostObject;
        return;
    }
    if (memberCount == 0) {
        const ObjectRef first = hostObject;
        NewHostObject(kObjKindGroup);
        suites.groupSuite->InsertGroupMember(hostObject, first, -1);
    }
    suites.groupSuite->InsertGroupMember(hostObject, member.hostObject, -1);
    ++memberCount;
}

void CObjBase::CollapseHostGroup() {
    const int32_t count = GetGroupMemberCount();
    if (count < 2 || count > INT16_MAX) return; // the host draws no more outlines as one
    host->ChangeObjectKind(hostObject, kObjKindComposite);
    host->CopyObjectAttributes(host->GetMember(hostObject, 0), hostObject);
    memberCount = 0;
}

CObjBase CreateRectObject(const FixedRect& frame) {
    CObjBase rectangle;
    rectangle.NewHostObject(kObjKindRect);
    rectangle.SetHostObjectBounds(frame);
    return rectangle;
}

} // namespace obj
