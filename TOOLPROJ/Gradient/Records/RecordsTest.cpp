#include "TOOLPROJ/Gradient/Testing/GradientTest.h"

#include <algorithm>
#include <cstring>

namespace {

using Bytes = std::vector<uint8_t>;

struct RecordsTest : GradientTest {
    RecordsTest() { Play("rectangle 0,0 300,200"); }

    Bytes Sample(int32_t kind, uint32_t flags) {
        std::vector stops{Stop(0, 0x102030), Stop(29, 0x405060, kColorSpot), Stop(100, 0x708090)};
        std::memset(stops[1].name, 'n', 31);
        Fill(kind, Fraction2(0.5, 0.5), Fraction2(0.75, 0.875), flags, stops);
        const auto* bytes = reinterpret_cast<const uint8_t*>(&RecordOf(Objects()[0]));
        return {bytes, bytes + GradientRecordSize(3)};
    }

    // Empty when the module refuses the data.
    Bytes Convert(uint32_t message, const Bytes& data) {
        FillConvertParams params{960730, 1, host->AllocateBlock(int64_t(data.size()), kMovable), nullptr};
        std::memcpy(params.source, data.data(), data.size());
        application.Send(kToolCodeGradient, message, &params);
        const uint8_t* result = Block<uint8_t>(params.result);
        Bytes converted(result, result + (result ? host->GetBlockSize(params.result) : 0));
        host->DisposeBlock(params.source);
        host->DisposeBlock(params.result);
        return converted;
    }

    Bytes Swapped(Bytes data) {
        auto size = int32_t(data.size());
        application.Send(kToolCodeGradient, kMsgFillSwap, data.data(), &size);
        return data;
    }

    // As a machine of the other byte order has it: the words of the header, and three stops.
    static Bytes Foreign(Bytes data, size_t words, size_t firstStop, size_t stopSize) {
        const auto reverse = [&](size_t at, size_t size, size_t count) {
            for (; count > 0; --count, at += size) std::reverse(&data[at], &data[at] + size);
        };
        reverse(0, 4, words);
        for (size_t at = firstStop; at < firstStop + 3 * stopSize; at += stopSize) {
            reverse(at, 4, 2);
            reverse(at + 8, 2, 8);
            reverse(at + 24, 4, 1);
        }
        if (firstStop == 56) {
            reverse(52, 2, 1);
            reverse(firstStop + 3 * stopSize, 4, 4);
        }
        return data;
    }
};

TEST_F(RecordsTest, BothLayoutsComeBackFromTheOtherByteOrder) {
    const Bytes current = Sample(kGradientRadial, kGradientFullSweep),
                legacy = Convert(kMsgFillConvertOut, current);
    EXPECT_EQ(Swapped(Foreign(current, 20, 848, 60)), current);
    EXPECT_EQ(Swapped(Foreign(legacy, 13, 56, 28)), legacy);
}

TEST_F(RecordsTest, TheOlderLayoutKeepsStopsColoursAndGeometry) {
    for (int32_t kind = kGradientRadial; kind <= kGradientElliptical; ++kind)
        for (const uint32_t flags : {kGradientHueBlend | kGradientFullSweep | kGradientBands,
                                     kGradientHueBackward | kGradientReverseSweep}) {
            Bytes current = Sample(kind, flags);
            const Bytes legacy = Convert(kMsgFillConvertOut, current);
            ASSERT_EQ(legacy.size(), 72u + 58 * 3);
            EXPECT_EQ(reinterpret_cast<const char*>(&legacy[72 + 28 * 3 + 30]), std::string(29, 'n'));
            std::memset(reinterpret_cast<GradientFillRecord*>(current.data())->stops[1].name, 0,
                        32); // names aren't read
            EXPECT_EQ(Convert(kMsgFillConvertIn, legacy), Convert(kMsgFillConvertIn, current)) << kind;
        }
}

TEST_F(RecordsTest, ACountOfStopsIsNotTrusted) {
    const Bytes current = Sample(kGradientRadial, 0), legacy = Convert(kMsgFillConvertOut, current);
    for (const int32_t count : {-1, 0, 9, INT32_MAX}) {
        Bytes first = current, second = legacy;
        std::memcpy(&first[32], &count, 4);
        std::memcpy(second.data(), &count, 4);
        EXPECT_EQ(Convert(kMsgFillConvertIn, first), Bytes{}) << count;
        EXPECT_EQ(Convert(kMsgFillConvertIn, second), Bytes{}) << count;
        Swapped(Foreign(first, 20, 848, 60)); // within the data, or the sanitizer says so
        Swapped(Foreign(second, 13, 56, 28));
    }
}

TEST_F(RecordsTest, SpotColoursAndTransparencyAreReported) {
    Sample(kGradientRadial, 0);
    GradientFillRecord& record = RecordOf(Objects()[0]);
    FillSpotColorsParams spots{host->GetObjectFill(Objects()[0]), nullptr, 7, 7, 1};
    application.Send(kToolCodeGradient, kMsgFillListSpotColors, &spots);
    EXPECT_EQ(std::pair(spots.colorCount, spots.spotCount), (std::pair<int16_t, int16_t>(3, 1)));
    EXPECT_EQ(spots.colors[0].components[0], 0x4040);
    host->DisposeBlock(spots.colors);

    for (const bool isTransparent : {false, true}) {
        if (isTransparent) record.stops[0].color.flags |= kColorTransparent;
        uint32_t seen = 0;
        FillEnumColorsParams walk{&record,
                                  [](void* flags, ColorSpec* color, const char*) {
                                      *static_cast<uint32_t*>(flags) |= color->flags;
                                      return int16_t(0);
                                  },
                                  &seen};
        application.Send(kToolCodeGradient, kMsgFillEnumColors, &walk);
        EXPECT_EQ(seen, isTransparent ? kColorTransparent : kColorSpot);
        EXPECT_EQ(application.Send(kToolCodeGradient, kMsgFillGetOpacity, &record), isTransparent ? 0 : 100);
    }
}

TEST_F(RecordsTest, ADescriptionGivesTheSameStopsBack) {
    for (const int32_t kind : {kGradientDirectional, kGradientShape, kGradientElliptical})
        for (const int32_t count : {3, 32, 101}) {
            std::vector<ZVGradientColor> stops(size_t(count), ZVGradientColor{});
            for (int32_t i = 0; i < count; ++i) stops[size_t(i)] = Stop(count == 3 ? 29 : i, uint32_t(i));
            Fill(kind, {}, {}, 0, stops);
            GradientDescription description{};
            description.isColor = 1;
            Block<GradientFillRecord> made;
            ASSERT_EQ(suite->InitGradientRecord(&RecordOf(Objects()[0]), &description), kNoError);
            ASSERT_EQ(suite->MakeGradientFill(&description, &made, nullptr), kNoError);
            std::vector<int32_t> wanted = Positions(RecordOf(Objects()[0]));
            if (count > 32) wanted.erase(wanted.begin() + 31, wanted.end() - 1);
            EXPECT_EQ(Positions(*made), wanted);
            EXPECT_EQ(made->kind, kind == kGradientShape ? kGradientRectangular : kind);
            EXPECT_EQ(made->rampCache[767], count - 1) << "the last stop's blue";
            host->DisposeBlock(made);
        }
}

TEST_F(RecordsTest, APieceShowsItsPartOfTheGradient) {
    const ObjectRef whole = Objects()[0];
    for (const int32_t kind :
         {kGradientRadial, kGradientDirectional, kGradientRectangular, kGradientElliptical}) {
        Fill(kind, Fraction2(0.4, 0.3), Fraction2(0.7, 0.6));
        const Image before = Drawn();
        Play("rectangle 100,20 180,190");
        suite->CopyGradientFill(host->GetObjectFill(whole), whole, Objects()[1]);
        ASSERT_EQ(host->GetFillKind(host->GetObjectFill(Objects()[1])), kFillGradient);
        EXPECT_LT(Drawn().ShareApart(before, 3), 0.005) << kind;
        Play("undo\n undo");
    }
}

TEST_F(RecordsTest, TheSuiteFailsWhileItIsUnloaded) {
    Sample(kGradientRadial, 0);
    application.Send(kToolCodeGradient, kMsgUnloadSuites);
    EXPECT_EQ(suite->RefreshGradientCache(&RecordOf(Objects()[0])), -1);
    application.Send(kToolCodeGradient, kMsgReloadSuites);
    EXPECT_EQ(suite->RefreshGradientCache(&RecordOf(Objects()[0])), kNoError);
}

} // namespace
