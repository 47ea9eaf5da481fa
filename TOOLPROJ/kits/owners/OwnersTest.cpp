#include "Platform/Host/Application.h"
#include "Platform/Host/Ground/Undo/Undo.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/owners/Undo.h"

#include <gtest/gtest.h>

namespace {
struct Owners : testing::Test {
    Owners() { host->NewDocumentOfKind(kDocumentIllustration); }

    static ObjectRef InsertOval() {
        const ObjectRef object = host->NewObject();
        host->SetObjectKind(kObjKindOval, object);
        host->InsertObject(object);
        return object;
    }
    static int CountObjects() {
        int count = 0;
        host->ForEachObject([](ObjectRef, void* data) { return ++*static_cast<int*>(data), 0; }, &count,
                            kObjKindOval);
        return count;
    }

    Application application;
};

TEST_F(Owners, ABlockIsFreedOnceByItsLastOwner) {
    static int freed;
    static const auto dispose = host->DisposeBlock;
    freed = 0;
    {
        const ReplacedProcedure counted(host->DisposeBlock, [](AnyBlock block) {
            ++freed;
            dispose(block);
        });
        OwnedBlock<int> first, second;
        ASSERT_EQ(first.Allocate(8), kNoError);
        ASSERT_EQ(second.Allocate(4), kNoError);
        first[1] = 7;
        second = std::move(first);
        EXPECT_EQ(freed, 1);
        EXPECT_EQ(second[1], 7);
    }
    EXPECT_EQ(freed, 2);
    EXPECT_EQ(host->DisposeBlock, dispose);
}

TEST_F(Owners, AnObjectGoesUnlessItWasReleased) {
    { const OwnedObject dropped(InsertOval()); }
    EXPECT_EQ(CountObjects(), 0);
    EXPECT_NE(OwnedObject(InsertOval()).Release(), kNoObject);
    EXPECT_EQ(CountObjects(), 1);
}

TEST_F(Owners, AChangeThatIsLeftEarlyIsTakenBack) {
    const ObjectRef object = InsertOval();
    {
        const UndoableChange change("Undo Delete", "Redo Delete");
        host->DeleteObject(object);
    }
    EXPECT_EQ(UndoText(), "");
    EXPECT_EQ(CountObjects(), 1);
    {
        UndoableChange change("Undo Delete", "Redo Delete");
        change.End(host->DeleteObject(object));
    }
    EXPECT_EQ(UndoText(), "Undo Delete");
}
} // namespace
