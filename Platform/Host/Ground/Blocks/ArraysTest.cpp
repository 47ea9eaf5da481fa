#include "Platform/Host/BuildTables.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Blocks/Heap.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Streams/Streams.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Suites.h"

#include <cstring>
#include <gtest/gtest.h>

namespace {
class Arrays : public testing::Test {
protected:
    Arrays() { BuildTables(); }
};
} // namespace

TEST_F(Arrays, HoldItemsNumberedFromOne) {
    const int32_t before = heap::CountBlocks();
    const ArrayRef array = NewArray(sizeof(int64_t), 3);
    for (int64_t value = 10; value < 20; ++value) ASSERT_EQ(AppendArrayItem(array, &value), kNoError);
    EXPECT_EQ(CountArrayItems(array), 10);
    int64_t value;
    host->GetArrayItem(array, 10, &value);
    EXPECT_EQ(value, 19);
    EXPECT_EQ(GetArrayItemPtr(array, 0), nullptr);
    EXPECT_EQ(GetArrayItemPtr(array, 11), nullptr);
    DisposeArray(array);
    EXPECT_EQ(heap::CountBlocks(), before);
}

TEST_F(Arrays, SortedOnesFindTheirKeysAndTravelAsBytes) {
    const void* table;
    ASSERT_EQ(GetBasicSuite()->AcquireSuite("KTR ZV Sorted Array Suite", 1, &table), kNoError);
    const auto& arrays = *static_cast<const SortedArraySuite*>(table);
    SortedArrayRef array;
    SortedArrayItem item;
    ASSERT_EQ(arrays.NewSortedArray(&array, 4, 8), kNoError);
    for (const char* key : {"teh", "adn", "longer", "a"}) {
        ASSERT_EQ(arrays.InsertSortedArrayItem(array, key, &item), kNoError);
        std::strncpy(static_cast<char*>(arrays.GetSortedArrayData(array, item)), key, 8);
    }
    EXPECT_EQ(arrays.InsertSortedArrayItem(array, "adn", &item), kBadParameter);
    EXPECT_EQ(arrays.DeleteSortedArrayItem(array, arrays.GetSortedArrayItemAt(array, 1)), kNoError);

    Block<char> bytes;
    StreamRef stream;
    int32_t size;
    NewBlockStream(&stream, &bytes);
    ASSERT_EQ(arrays.WriteSortedArray(array, stream), kNoError);
    DisposeFileReference(stream);
    EXPECT_EQ(arrays.GetSortedArrayStreamSize(array, &size), kNoError);
    EXPECT_EQ(size, GetBlockSize(bytes));
    arrays.DisposeSortedArray(array);

    OpenMemoryInputStream(&stream, bytes, uint32_t(size - 1));
    EXPECT_EQ(arrays.ReadSortedArray(&array, stream), kEndOfFile);
    EXPECT_FALSE(array);
    CloseInputFile(stream);

    OpenMemoryInputStream(&stream, bytes, uint32_t(size));
    ASSERT_EQ(arrays.ReadSortedArray(&array, stream), kNoError);
    CloseInputFile(stream);
    ASSERT_EQ(arrays.CountSortedArrayItems(array), 3);
    const char* const keys[] = {"adn", "long", "teh"};
    for (int32_t row = 1; row <= 3; ++row) {
        char key[5];
        arrays.GetSortedArrayKey(array, arrays.GetSortedArrayItemAt(array, row), key);
        EXPECT_STREQ(key, keys[row - 1]);
    }
    ASSERT_TRUE(arrays.FindSortedArrayItem(array, "longer", &item));
    EXPECT_STREQ(static_cast<char*>(arrays.GetSortedArrayData(array, item)), "longer");
    DisposeBlock(bytes);
    ResetHostState();
}
