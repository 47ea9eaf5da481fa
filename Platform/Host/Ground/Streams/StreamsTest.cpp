#include "Platform/Host/Ground/Streams/Streams.h"
#include "Core/API/Files.h"
#include "Platform/Host/BuildTables.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Tables.h"

#include <gtest/gtest.h>
#include <string>

namespace {
class Streams : public testing::Test {
protected:
    Streams() { BuildTables(); }
};
} // namespace

TEST_F(Streams, KeepNumbersInTheirByteOrder) {
    Block<char> block;
    StreamRef stream;
    ASSERT_EQ(NewBlockStream(&stream, &block), kNoError);
    EXPECT_EQ(WriteStreamShort(stream, 0x0102), kNoError);
    host->SetOutputByteOrder(stream, kBigEndian);
    WriteStreamShort(stream, 0x0102);
    WriteStreamLong(stream, FourCC("JFIF"));
    EXPECT_EQ(GetOutputFilePosition(stream), 8u);
    EXPECT_EQ(CloseOutputFile(stream, kNoError), kNoError);
    DisposeFileReference(stream);
    ASSERT_EQ(GetBlockSize(block), 8);
    EXPECT_EQ(std::string(block, 8), "\2\1\1\2JFIF");

    ASSERT_EQ(OpenMemoryInputStream(&stream, block, 8), kNoError);
    int16_t value = 7;
    int32_t number = 7;
    EXPECT_EQ(ReadStreamShortInRange(stream, &value, 0x0102, 0x0102), kNoError);
    host->SetInputByteOrder(stream, kBigEndian);
    EXPECT_EQ(ReadStreamShortInRange(stream, &value, 3, 4), kBadParameter);
    EXPECT_EQ(ReadStreamBytes(stream, nullptr, 4), kNoError);
    EXPECT_EQ(ReadStreamLong(stream, &number), kEndOfFile);
    EXPECT_EQ(number, 7);
    CloseInputFile(stream);
    EXPECT_EQ(host->ReadStreamShort(stream, &value), kBadParameter) << "a closed stream is none";
    DisposeBlock(block);
}

TEST_F(Streams, NeverLeaveTheirMemory) {
    char bytes[6] = "12345";
    StreamRef stream;
    host->OpenMemoryOutputStream(&stream, bytes, 5);
    EXPECT_EQ(WriteStreamLong(stream, 0), kNoError);
    EXPECT_EQ(WriteStreamShort(stream, 0), kEndOfFile);
    EXPECT_EQ(bytes[4], '5');
    EXPECT_EQ(host->LockObjectStreamRange(stream, 1, 4, 1), bytes + 1);
    EXPECT_EQ(host->LockObjectStreamRange(stream, 2, 4, 1), nullptr);
    EXPECT_EQ(host->LockObjectStreamRange(stream, 6, 0xFFFFFFFF, 1), nullptr);
    host->CloseMemoryOutputStream(stream);
}

TEST_F(Streams, RecordsAreSwappedByTheirTemplate) {
    const SwapTemplateEntry fields[] = {{kSwapByte, 1},
                                        {kSwapShort, 2},
                                        {kSwapRecord, kSwapColorSpec},
                                        {kSwapDouble, 1},
                                        {kSwapLegacyEnd, 1}};
    std::string record;
    for (char c = 0; c < 40; ++c) record += c;
    const std::string before = record;
    host->SwapRecordBytes(record.data(), fields);
    EXPECT_EQ(record.substr(0, 9), std::string("\0\2\1\4\3\10\7\6\5", 9));
    EXPECT_EQ(record.substr(25, 4), "\34\33\32\31");
    EXPECT_EQ(record.substr(29), "\44\43\42\41\40\37\36\35\45\46\47");
    host->SwapRecordBytes(record.data(), fields);
    EXPECT_EQ(record, before);
}
