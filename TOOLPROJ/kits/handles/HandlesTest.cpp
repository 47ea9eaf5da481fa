#include "TOOLPROJ/kits/handles/Handles.h"

#include "Platform/Host/Application.h"

#include <gtest/gtest.h>

namespace {
int disposed;
void (*disposeBlock)(AnyBlock);

class Handles : public testing::Test {
protected:
    Handles() {
        disposed = 0;
        disposeBlock = host->DisposeBlock;
        host->DisposeBlock = [](AnyBlock block) {
            ++disposed;
            disposeBlock(block);
        };
    }
    Application application;
};
} // namespace

TEST_F(Handles, OneOwnerFreesABlockThatWasTakenOver) {
    {
        zv::TAutoHandle<ZVFixedPoint> first, second, third;
        ASSERT_EQ(first.Allocate(3), kNoError);
        EXPECT_EQ(first.GetByteSize(), 24u);
        second.TakeOver(first);
        EXPECT_EQ(static_cast<void*>(first.GetBlock()), static_cast<void*>(second.GetBlock()));
        third.TakeOver(first); // which no longer owns it
        first.Dispose();
        EXPECT_TRUE(first.GetBlock());
        EXPECT_EQ(disposed, 0);
    }
    EXPECT_EQ(disposed, 1);
}

TEST_F(Handles, APlainHandleFreesOnlyWhenAsked) {
    zv::THandle<char> text("seven", 6);
    {
        zv::THandle<char> same = text;
        EXPECT_STREQ(same.Lock(), "seven");
        same.Unlock();
    }
    EXPECT_EQ(disposed, 0);
    text.Dispose();
    text.Dispose();
    EXPECT_EQ(disposed, 1);
    EXPECT_EQ(text.GetByteSize(), 0u);
}

TEST_F(Handles, NothingIsFreedWhenMemoryWasShort) {
    host->NewBlock = [](AnyBlock*, int64_t) { return kOutOfMemory; };
    {
        zv::TAutoHandle<int32_t> handle;
        EXPECT_EQ(handle.Allocate(5), kOutOfMemory);
    }
    EXPECT_EQ(disposed, 0);
    try {
        zv::THandle<int32_t> handle(5);
        FAIL();
    } catch (const zv::ZvException& exception) {
        EXPECT_EQ(exception.errorCode, kOutOfMemory);
        EXPECT_EQ(exception.what(), nullptr);
    }
}
