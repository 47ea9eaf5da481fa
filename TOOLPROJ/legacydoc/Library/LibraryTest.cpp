#include "Core/API/HostServices.h"
#include "Platform/Host/Application.h"
#include "Platform/Windows/Kernel.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/legacydoc/Library/CompressedPipe.h"
#include "TOOLPROJ/legacydoc/Library/FilePipes.h"
#include "TOOLPROJ/legacydoc/Library/ListArrays.h"
#include "TOOLPROJ/legacydoc/Library/MemoryPipes.h"

#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <numeric>

namespace {
using Data = std::vector<uint8_t>;
using testing::ElementsAre;

struct LegacyLibrary : testing::Test {
    Application application;
};

// Gives the bytes of a vector, and refuses a read past their end.
struct DataPipe : CInputPipe {
    explicit DataPipe(Data data) : data(std::move(data)) {}
    Status ReadData(void* bytes, int32_t count) override {
        if (size_t(byteCount + count) > data.size()) return kEndOfFile;
        std::copy_n(data.begin() + byteCount, count, static_cast<uint8_t*>(bytes));
        return kNoError;
    }
    Data data;
};

template <class Storage> Data Written(Storage& storage, uint8_t order = kLittleEndian) {
    OwnedBlock<uint8_t> block;
    CHandOutputPipe pipe;
    pipe.IHandOutputPipe(*block.Receive());
    pipe.SetByteOrder(order);
    EXPECT_EQ(storage.Write(pipe), kNoError);
    EXPECT_EQ(block.Size(), storage.Size());
    return {&block[0], &block[block.Size()]};
}

template <class Array> int32_t Add(Array& array) {
    int32_t index = 0;
    EXPECT_EQ(array.Add(index), kNoError);
    return index;
}

TEST_F(LegacyLibrary, TheHeapLivesAsLongAsItsObjects) {
    auto first = std::make_unique<CStorage>(), second = std::make_unique<CStorage>();
    EXPECT_EQ(second->GetCIdentifier(), first->GetCIdentifier() + 1);
    first.reset();
    EXPECT_EQ(CObject::numAllocsInHeap, 1);
    second.reset();
    EXPECT_FALSE(CObject::hHeap);
}

TEST_F(LegacyLibrary, AStorageGrowsInSteps) {
    CStorage storage;
    storage.IStorage(100, true);
    for (const auto& [size, allocated] : {std::pair{200, 300}, {250, 300}, {0, 100}}) {
        ASSERT_EQ(storage.SetSize(size), kNoError);
        EXPECT_EQ(storage.GetAllocated(), allocated);
    }
}

TEST_F(LegacyLibrary, ElementsGoToTheHighestSegmentWithRoom) {
    CSegmentArray array;
    array.ISegmentArray(false);
    for (const auto& [size, segment] :
         {std::pair{40000, 1}, {30000, 2}, {20000, 2}, {25000, 1}, {65536, 3}}) {
        const int32_t index = Add(array);
        ASSERT_EQ(array.SetSize(index, size), kNoError);
        EXPECT_EQ(array.Element(index).segment, segment) << size;
    }
}

TEST_F(LegacyLibrary, DualElementsKeepTheirBytesWhileOthersChangeAndThroughAPipe) {
    CDualArray array;
    array.IDualArray(4, 0, false);
    for (uint8_t mark = 1; mark <= 4; ++mark) {
        const int32_t index = Add(array);
        array.SetSize(index, 3);
        std::fill_n(array.GetPtr(index), 4, mark);
        std::fill_n(array.GetDataPtr(index), 3, mark);
    }
    array.SetSize(1, 500);
    array.SetSize(1, 2);
    array.Remove(2);
    DataPipe pipe(Written(array, kBigEndian));
    pipe.SetByteOrder(kBigEndian);
    CDualArray copy;
    ASSERT_EQ(copy.Read(pipe), kNoError);
    Data seen;
    for (int32_t i = copy.First(); i; i = copy.Next(i)) {
        seen.push_back(*copy.GetPtr(i));
        seen.insert(seen.end(), copy.GetDataPtr(i), copy.GetDataPtr(i) + copy.GetSize(i));
    }
    EXPECT_THAT(seen, ElementsAre(1, 1, 1, 3, 3, 3, 3, 4, 4, 4, 4));

    for (size_t size = 0; size < pipe.data.size(); ++size) {
        DataPipe cut({pipe.data.begin(), pipe.data.begin() + ptrdiff_t(size)});
        cut.SetByteOrder(kBigEndian);
        EXPECT_NE(CDualArray().Read(cut), kNoError) << size;
    }
}

TEST_F(LegacyLibrary, AListHandsFreeNumbersOutLowestFirst) {
    CFixedListArray list;
    list.IFixedListArray(8, 2, false);
    for (int i = 0; i < 4; ++i) Add(list);
    for (const int32_t index : {3, 1, 3}) list.Remove(index);
    EXPECT_EQ(list.Count(), 2);
    EXPECT_THAT((std::array{list.First(), list.Next(2), list.Next(4), list.Prev(4), list.Prev(2)}),
                ElementsAre(2, 4, 0, 2, 0));
    EXPECT_THAT((std::array{Add(list), Add(list), Add(list)}), ElementsAre(1, 3, 5));
}

TEST_F(LegacyLibrary, AnElementGoesWithItsLastReferenceAlsoAfterAPipeOfTheOtherOrder) {
    CVariableReferenceArray array, copy;
    array.IVariableReferenceArray(false);
    copy.IVariableReferenceArray(false);
    array.SetSize(Add(array), 5);
    array.Clone(1);
    DataPipe pipe(Written(array, kBigEndian));
    pipe.SetByteOrder(kBigEndian);
    ASSERT_EQ(copy.Read(pipe), kNoError);
    for (CVariableReferenceArray* each : {&array, &copy}) {
        each->Remove(1);
        EXPECT_EQ(each->GetSize(1), 5);
        each->Remove(1);
        EXPECT_TRUE(each->IsFreeElement(1));
        EXPECT_EQ(each->GetSize(1), 0);
    }
}

TEST_F(LegacyLibrary, ASortedArrayIsASet) {
    CFixedSortedArray set;
    set.IFixedSortedArray(1, nullptr, false);
    std::vector<int32_t> positions;
    for (const uint8_t key : Data{5, 1, 3, 3, 5}) positions.push_back(set.AddData(&key));
    EXPECT_THAT(positions, ElementsAre(1, 1, 2, 2, 3));
    EXPECT_TRUE(set.RemoveData("\3"));
    EXPECT_FALSE(set.RemoveData("\3"));
    EXPECT_THAT(Written(set), ElementsAre(1, 0, 0, 0, 2, 0, 0, 0, 1, 5));
}

TEST_F(LegacyLibrary, BuffersLoseAndRepeatNothing) {
    Data sent(23), received(23);
    std::iota(sent.begin(), sent.end(), 1);
    HGLOBAL memory;
    CHGLOBALOutputPipe target;
    CBufferedOutputPipe out;
    target.IHGLOBALOutputPipe(memory);
    out.IBufferedOutputPipe(target, 10);
    out.Write(sent.data(), 23);
    EXPECT_EQ(target.BytesWritten(), 20);
    out.Close();

    CHGLOBALInputPipe source;
    CBufferedInputPipe in;
    source.IHGLOBALInputPipe(memory);
    in.IBufferedInputPipe(source, 10);
    for (const auto& [at, count] : {std::pair{0u, 3}, {3u, 12}, {15u, 8}})
        EXPECT_EQ(in.Read(&received[at], count), kNoError);
    EXPECT_EQ(received, sent);
    EXPECT_EQ(in.Read(received.data(), 1), kEndOfFile);
    GlobalFree(memory);
}

TEST_F(LegacyLibrary, OnlyFinishReplacesAFile) {
    const std::string folder = testing::TempDir() + "replaced", path = folder + "/file";
    std::filesystem::create_directory(folder);
    std::ofstream(path) << "old contents";
    const FileSystemSuite& files = *hostGlobals->hostServices->files;
    FileSpec* spec = nullptr;
    files.NewFileSpec(&spec);
    files.SetFileSpecPath(spec, path.c_str());
    for (const bool finishes : {false, true}) {
        CFileOutputPipe pipe;
        ASSERT_EQ(pipe.IFileOutputPipe(spec), kNoError);
        pipe.Write("new", 3);
        pipe.Close();
        finishes ? void(pipe.Finish()) : pipe.Cancel();
        EXPECT_EQ(std::filesystem::file_size(path), finishes ? 3u : 12u);
        EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}), 1);
    }
    files.DisposeFileSpec(spec);
    std::filesystem::remove_all(folder);
}

Data BlockOf(Data data) {
    data.push_back(uint8_t(std::accumulate(data.begin(), data.end(), 0)));
    data.insert(data.begin(), uint8_t(data.size()));
    return data;
}

TEST_F(LegacyLibrary, DecodesBlocksAndRefusesDamagedOnes) {
    const struct {
        Data stored;
        int16_t version;
        Status status;
        Data plain;
    } cases[] = {
        {BlockOf({1, 7, 8, 0xFF, 9}), 106, kNoError, {7, 8, 9, 9}},
        {BlockOf({1, 7, 8, 0xFF, 9}), 107, kNoError, {1, 7, 8, 0xFF}}, // as long as the chunk and its pad
        {BlockOf({0xFC, 6}), 107, kNoError, {6, 6, 6, 6}},
        {BlockOf({0xFC, 6}), 106, kBadBlockLength, {}},
        {BlockOf({3, 1, 2}), 106, kBadBlockLength, {}},
        {{3, 0xFD, 6, 0}, 106, kBadBlockCheck, {}},
        {{0}, 106, kBadBlockLength, {}},
        {{9, 1}, 106, kEndOfFile, {}},
    };
    for (const auto& [stored, version, status, plain] : cases) {
        DataPipe source(stored);
        CCompressedInputPipe pipe;
        pipe.ICompressedInputPipe(source, false, version);
        Data read(4);
        EXPECT_EQ(pipe.Read(read.data(), 4), status);
        EXPECT_EQ(status ? Data() : read, plain);
    }
}

TEST_F(LegacyLibrary, DecodesCodesOfFourBits) {
    // 120 times 0x41 in codes, then 80 times 0x42 stored plainly.
    Data stored(30);
    stored[0] = 0x89;
    stored[17] = 0x41;
    stored.insert(stored.end(), {11, 11, 0x00, 0x02, 0x00, 0x41, 0x00, 0x41, 0x00, 0x41, 0x00, 0x00});
    DataPipe tooFewCodes(stored);
    stored.resize(30);
    stored[1] = 0x89 + 0x41; // the check byte
    stored.insert(stored.end(), {3, 3, 0x10, 0x32, 4, 3, 0xB1, 0x42, 0xF3});
    DataPipe source(stored);
    Data read(200), expected(120, 0x41);
    expected.resize(200, 0x42);
    CCompressedInputPipe pipe;
    pipe.ICompressedInputPipe(source, true, 107);
    EXPECT_EQ(pipe.Read(read.data(), 200), kNoError);
    EXPECT_EQ(read, expected);
    pipe.ICompressedInputPipe(tooFewCodes, true, 107);
    EXPECT_EQ(pipe.Read(read.data(), 200), kBadBlockLength);
}
} // namespace
