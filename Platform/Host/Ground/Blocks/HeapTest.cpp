#include "Platform/Host/Ground/Blocks/Heap.h"
#include "Platform/Host/BuildTables.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"

#include <gtest/gtest.h>
#include <random>
#include <thread>

namespace {
class Blocks : public testing::Test {
protected:
    Blocks() { BuildTables(); }
};

// A block filled with a pattern of its own, so that one that overlaps another is noticed.
struct Filled {
    Block<uint8_t> block;
    int32_t size;
    uint8_t seed;

    void Fill() {
        for (int32_t i = 0; i < size; ++i) block[i] = uint8_t(seed + i);
    }
    bool Holds(int32_t count) const {
        for (int32_t i = 0; i < count; ++i)
            if (block[i] != uint8_t(seed + i)) return false;
        return true;
    }
};
} // namespace

TEST_F(Blocks, KeepTheirContentsAndExactSizesThroughEverything) {
    const int32_t before = heap::CountBlocks();
    std::mt19937 random(1);
    std::vector<Filled> blocks;
    for (int step = 0; step < 20000; ++step) {
        const int32_t size = int32_t(random() % (1u << (random() % 18)));
        const size_t at = random() % 100;
        if (at >= blocks.size()) {
            Filled made{{}, size, uint8_t(step)};
            ASSERT_EQ(NewBlock(&made.block, size), kNoError);
            made.Fill();
            blocks.push_back(made);
        } else if (random() % 2) {
            ASSERT_TRUE(blocks[at].Holds(blocks[at].size));
            DisposeBlock(blocks[at].block);
            blocks.erase(blocks.begin() + at);
        } else {
            Filled& resized = blocks[at];
            ASSERT_EQ(ResizeBlock(&resized.block, size), kNoError);
            ASSERT_EQ(GetBlockSize(resized.block), size);
            ASSERT_TRUE(resized.Holds(std::min(resized.size, size)));
            resized.size = size;
            resized.Fill();
        }
    }
    for (const Filled& left : blocks) {
        EXPECT_TRUE(left.Holds(left.size));
        DisposeBlock(left.block);
    }
    EXPECT_EQ(heap::CountBlocks(), before);
}

TEST_F(Blocks, FailWithoutHarmWhenMemoryIsShort) {
    Block<int32_t> block;
    ASSERT_EQ(NewBlock(&block, 4), kNoError);
    *block = 7;
    for (const int64_t size : {int64_t(-1), int64_t(1) << 31, int64_t(1) << 40}) {
        EXPECT_EQ(ResizeBlock(&block, size), kOutOfMemory);
        EXPECT_FALSE(AllocateBlock(size, kMovableZeroed));
    }
    EXPECT_EQ(*block, 7);
    EXPECT_EQ(GetBlockSize(block), 4);
    DisposeBlock(block);
}

TEST_F(Blocks, MayBeMadeByBandWorkers) {
    std::vector<std::thread> workers;
    for (int worker = 0; worker < 4; ++worker)
        workers.emplace_back([worker] {
            for (int32_t i = 0; i < 2000; ++i) {
                Filled made{{}, i * 7 % 40000, uint8_t(worker)};
                NewBlock(&made.block, made.size);
                made.Fill();
                std::this_thread::yield();
                ASSERT_TRUE(made.Holds(made.size));
                DisposeBlock(made.block);
            }
        });
    for (std::thread& worker : workers) worker.join();
}

#ifdef __SANITIZE_ADDRESS__
TEST_F(Blocks, AreWatchedToTheByte) {
    for (const int32_t size : {0, 13, 40000}) {
        Block<char> block = AllocateBlock(size, kMovableZeroed);
        EXPECT_DEATH(block[size] = 1, "AddressSanitizer") << size;
        EXPECT_DEATH(block[-1] = 1, "AddressSanitizer") << size;
        const char* const stale = block;
        ResizeBlock(&block, size + 1);
        block[size] = 1;
        EXPECT_DEATH(std::printf("%c", *stale), "AddressSanitizer") << size;
        DisposeBlock(block);
        EXPECT_DEATH(block[0] = 1, "AddressSanitizer") << size;
        EXPECT_DEATH(DisposeBlock(block), "no longer one");
    }
}
#endif
