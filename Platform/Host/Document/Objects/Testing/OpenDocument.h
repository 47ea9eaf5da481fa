// A host with one open document, for tests of what lies in it.
#pragma once

#include "Platform/Host/BuildTables.h"
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"

#include <gtest/gtest.h>

inline bool operator==(const FixedRect& a, const FixedRect& b) {
    return a.top == b.top && a.left == b.left && a.bottom == b.bottom && a.right == b.right;
}
inline std::ostream& operator<<(std::ostream& stream, const FixedRect& rect) {
    const auto points = [](Fixed value) { return value / double(kFixedOne); };
    return stream << points(rect.top) << ' ' << points(rect.left) << ' ' << points(rect.bottom) << ' '
                  << points(rect.right);
}

// In whole points.
constexpr FixedRect Rect(int top, int left, int bottom, int right) {
    return {top * kFixedOne, left * kFixedOne, bottom * kFixedOne, right * kFixedOne};
}

class OpenDocument : public testing::Test {
protected:
    OpenDocument() {
        BuildTables();
        NewDocumentOfKind(kDocumentIllustration);
    }
    ~OpenDocument() override { ResetHostState(); }

    static ObjectRef MakeShape(int16_t kind, const FixedRect& frame) {
        const ObjectRef object = NewObject();
        SetObjectKind(kind, object);
        SetObjectFrame(object, &frame);
        return object;
    }
    static ObjectRef InsertShape(int16_t kind, const FixedRect& frame) {
        const ObjectRef object = MakeShape(kind, frame);
        InsertObject(object);
        return object;
    }
    static ObjectRef GroupOf(std::initializer_list<ObjectRef> members) {
        const ObjectRef group = NewGroupObject();
        for (const ObjectRef member : members) groups().InsertGroupMember(group, member, -1);
        return group;
    }
    static FixedRect PlacedAt(ObjectRef object) {
        FixedRect bounds;
        GetObjectPlacedBounds(object, &bounds);
        return bounds;
    }

    static const GroupSuite& groups() { return *hostGlobals->hostServices->groups; }
    static const PageSuite& pages() { return *hostGlobals->hostServices->pages; }
    static const DocumentSuite& documents() { return *hostGlobals->hostServices->documents; }
    static const SelectionSuite& selection() { return *hostGlobals->hostServices->selection; }
};

// Within a thousandth of a point, since matrices are rounded.
inline testing::AssertionResult IsNear(const FixedRect& a, const FixedRect& b) {
    const Fixed sides[4][2] = {{a.top, b.top}, {a.left, b.left}, {a.bottom, b.bottom}, {a.right, b.right}};
    for (const auto& side : sides)
        if (std::abs(side[0] - side[1]) > 80) return testing::AssertionFailure() << a << " is not " << b;
    return testing::AssertionSuccess();
}
