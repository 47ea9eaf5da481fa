#include "Core/API/ZVTOOL.h"
#include "Platform/Host/Application.h"
#include "TOOLPROJ/kits/values/TypedValueList.h"

#include <gtest/gtest.h>

namespace {
class Values : public testing::Test {
protected:
    // The bytes that a value writes.
    static std::vector<uint8_t> Stored(const CTypedValue& value) {
        std::vector<uint8_t> bytes(size_t(value.GetSerializedSize()));
        StreamRef stream;
        EXPECT_EQ(host->OpenMemoryOutputStream(&stream, bytes.data(), uint32_t(bytes.size())), kNoError);
        EXPECT_EQ(value.Write(stream), kNoError);
        EXPECT_EQ(host->GetOutputFilePosition(stream), bytes.size());
        host->CloseMemoryOutputStream(stream);
        return bytes;
    }

    static Status Restore(CStringValue& value, const std::vector<uint8_t>& bytes) {
        StreamRef stream;
        EXPECT_EQ(host->OpenMemoryInputStream(&stream, bytes.data(), uint32_t(bytes.size())), kNoError);
        int32_t signature, kind;
        host->ReadStreamLong(stream, &signature);
        host->ReadStreamLong(stream, &kind);
        const Status status = value.Read(stream, uint32_t(signature));
        host->CloseInputFile(stream);
        return status;
    }

    Application application;
};

TEST_F(Values, TextsComeBackFromAStream) {
    for (const char* text : {"", "Orvane"}) {
        CStringValue read("before");
        EXPECT_EQ(Restore(read, Stored(CStringValue(text))), kNoError);
        EXPECT_STREQ(read.GetStringText(), text);
    }
    EXPECT_EQ(Stored(CStringValue()).size(), 13u);
    EXPECT_EQ(Stored(CStringValue(nullptr)).size(), 12u);
}

TEST_F(Values, DamagedTextsAreRefused) {
    std::vector<uint8_t> stored = Stored(CStringValue("Orvane"));
    CStringValue read("before");
    stored[11] = 0x7F; // two thousand million characters
    EXPECT_NE(Restore(read, stored), kNoError);
    stored[11] = 0x80;
    EXPECT_NE(Restore(read, stored), kNoError);
    EXPECT_STREQ(read.GetStringText(), "before");
    stored[11] = 0;
    stored.back() = '!'; // instead of the terminating zero
    EXPECT_EQ(Restore(read, stored), kNoError);
    EXPECT_STREQ(read.GetStringText(), "Orvane");
}

TEST_F(Values, TextsAreJoinedAndCompared) {
    CStringValue text("ab");
    EXPECT_EQ(text.AppendStringValue(CStringValue("cd")), kNoError);
    EXPECT_STREQ(text.GetStringText(), "abcd");
    EXPECT_EQ(text.GetValueLength(), 5);
    EXPECT_TRUE(text.CompareStringValues(CStringValue("abcd", kUrlKind)));
    EXPECT_FALSE(text.CompareStringValues(CStringValue("abcD")));
    EXPECT_EQ(text.AppendStringValue(CStringValue(nullptr)), kNoError);
    EXPECT_STREQ(text.GetStringText(), "abcd");
}

TEST_F(Values, ListsOwnTheirValues) {
    CTypedValueList list;
    for (const char* text : {"a", "b", "c", "d"}) {
        std::unique_ptr<CTypedValue> value = std::make_unique<CStringValue>(text);
        ASSERT_EQ(list.AppendValueListItem(value), kNoError);
    }
    EXPECT_FALSE(list.RemoveValueListItems(2, 4));
    EXPECT_TRUE(list.RemoveValueListItems(1, 2));
    ASSERT_EQ(list.GetValueListCount(), 2u);
    EXPECT_STREQ(static_cast<CStringValue*>(list.GetValueListItem(1))->GetStringText(), "d");
    EXPECT_EQ(list.GetValueListItem(2), nullptr);
    int32_t index;
    EXPECT_EQ(list.FindValueListItem(kStringKind, &index), list.GetValueListItem(0));
    EXPECT_EQ(list.FindValueListItem(kDataKind, &index), nullptr);
    EXPECT_EQ(index, -1);
}

TEST(ResourceValues, HoldPairsOfShortNumbers) {
    struct Resource : CResourceValue {
        explicit Resource(std::vector<uint8_t> bytes) { data = std::move(bytes); }
    };
    Resource value({1, 0, 0xFE, 0xFF, 9}); // the last byte is no number
    EXPECT_EQ(value.ParseResourcePairs(), kNoError);
    EXPECT_EQ(value.CountResourcePairs(), 1);
    EXPECT_EQ(value.GetResourcePair(0), 0x1FFFE);
    for (const int32_t index : {-1, 1}) EXPECT_EQ(value.GetResourcePair(index), 0);
    EXPECT_EQ(Resource({1, 0, 2, 0, 3, 0}).ParseResourcePairs(), CResourceValue::kBadPairs);
}
} // namespace
