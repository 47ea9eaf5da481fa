#include "Platform/Host/Document/Images/Filters/FilterRun.h"
#include "Platform/Host/BuildTables.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Ground/State.h"

#include <algorithm>
#include <atomic>
#include <gmock/gmock.h>
#include <random>

namespace {
// A filter made for the tests. Its way of working follows the protocol; `work` makes the pixels of a band.
struct TestFilter {
    int32_t margin = 0;
    bool wholePixels = false;
    BandWorker work = nullptr;
    std::vector<int16_t> selectors;
    int32_t rects = 0, failAtRect = 0;
    Status startStatus = kNoError;
    std::function<void(FilterRecord&)> inStart;
} filter;

ShortRect Grown(ShortRect rect, int32_t by) {
    return {int16_t(rect.top - by), int16_t(rect.left - by), int16_t(rect.bottom + by),
            int16_t(rect.right + by)};
}

void Process(FilterRecord& record, Status* result) {
    record.outRect = record.hostProc->workRect;
    record.inRect = Grown(record.outRect, filter.margin);
    record.inLoPlane = record.outLoPlane;
    record.inHiPlane = record.outHiPlane;
    record.inputPadding = kEdgeReplication;
    *result = record.advanceState();
    ShortRect bands[kMostBands];
    const int32_t rows = record.outRect.bottom - record.outRect.top, count = record.hostProc->bandCount;
    for (int32_t i = 0; i < count; ++i) {
        bands[i] = record.outRect;
        bands[i].top = int16_t(record.outRect.top + rows * i / count);
        bands[i].bottom = int16_t(record.outRect.top + rows * (i + 1) / count);
    }
    record.hostProc->RunBands(int16_t(count), bands, filter.work, nullptr);
    record.outLoPlane = ++record.outHiPlane;
    if (filter.wholePixels || record.outLoPlane == record.planes) {
        record.outRect = {};
        record.outLoPlane = record.outHiPlane = 0;
    }
    record.progressProc(filter.rects, 100);
    if (record.abortProc()) *result = kUserCanceled;
    if (filter.failAtRect && filter.rects >= filter.failAtRect) *result = kOutOfMemory;
}

void Entry(int16_t selector, FilterRecord* record, void**, Status* result) {
    if (filter.selectors.empty() || filter.selectors.back() != selector) filter.selectors.push_back(selector);
    switch (selector) {
    case kFilterSelectorStart:
        *result = record->hostProc->SetFilterProc(Entry);
        if (filter.inStart) filter.inStart(*record);
        if (filter.startStatus != kNoError) *result = filter.startStatus;
        break;
    case kFilterSelectorBeginRect:
        ++filter.rects;
        record->outLoPlane = 0;
        record->outHiPlane = int16_t(filter.wholePixels ? record->planes - 1 : 0);
        break;
    case kFilterSelectorProcessRect:
        Process(*record, result);
        break;
    default:
        break;
    }
}

const uint8_t* InputAt(const FilterRecord& record, int32_t row, int32_t column) {
    const int32_t planes = record.inHiPlane - record.inLoPlane + 1;
    return record.inData + ptrdiff_t(row - record.inRect.top) * record.inRowBytes +
           (column - record.inRect.left) * planes;
}
uint8_t* OutputAt(const FilterRecord& record, int32_t row, int32_t column) {
    return record.outData + ptrdiff_t(row - record.outRect.top) * record.outRowBytes +
           (column - record.outRect.left) * record.outColumnBytes;
}

void Invert(const ShortRect* band, FilterRecord* record, void*) {
    for (int32_t y = band->top; y < band->bottom; ++y)
        for (int32_t x = band->left; x < band->right; ++x)
            *OutputAt(*record, y, x) = uint8_t(255 - *InputAt(*record, y, x));
}

// Takes each pixel from the left and above: a wrong order, or input that has changed, would show.
void Shift(const ShortRect* band, FilterRecord* record, void*) {
    for (int32_t y = band->top; y < band->bottom; ++y)
        for (int32_t x = band->left; x < band->right; ++x)
            *OutputAt(*record, y, x) = *InputAt(*record, y - filter.margin, x - filter.margin);
}

class FilterRuns : public testing::Test {
protected:
    FilterRuns() {
        BuildTables();
        filter = {};
        filter.work = Invert;
    }
    ~FilterRuns() override { ResetHostState(); }

    ImageRef Make(ImageMode mode, int32_t height, int32_t width, bool withMask = false) {
        ImageRef image;
        EXPECT_EQ(NewImageDoc(mode, height, width, withMask, &image), kNoError);
        std::mt19937 random(1);
        for (int32_t i = 0; i < image->channelCount; ++i) {
            std::vector<uint8_t> pixels(size_t(height * width));
            for (uint8_t& pixel : pixels) pixel = uint8_t(random());
            FindChannel(image->channels[i].channel)->Write({0, 0, height, width}, pixels.data(), width, 1);
        }
        return image;
    }
    static std::vector<uint8_t> Pixels(ImageRef image, int32_t channel) {
        std::vector<uint8_t> pixels(size_t(image->height * image->width));
        const Channel* from = FindChannel(image->channels[channel].channel);
        from->Read(from->Bounds(), pixels.data(), image->width, 1);
        return pixels;
    }
    static Status Run(DocumentRef document, FilterSetup setup = {}) {
        setup.entry = Entry;
        return FilterRun(document, setup).Run();
    }
};
} // namespace

TEST_F(FilterRuns, SendsTheSelectorsInOrderAndFiltersEveryPlane) {
    const ImageRef image = Make(kRgbMode, kMostWorkSide + 76, kMostWorkSide + 6);
    std::vector<uint8_t> expected = Pixels(image, 2);
    for (uint8_t& pixel : expected) pixel = uint8_t(255 - pixel);
    FilterSetup setup;
    setup.withDialog = true;
    EXPECT_EQ(Run(OpenPaintDocument(image), setup), kNoError);
    EXPECT_EQ(Pixels(image, 2), expected);
    EXPECT_EQ(filter.rects, 4);
    const std::vector<int16_t> expectedSelectors = {1, 2, 3, 26, 27, 26, 27, 26, 27, 26, 27, 4, 5};
    EXPECT_EQ(filter.selectors, expectedSelectors);
}

TEST_F(FilterRuns, NeighboursComeFromBeforeTheRunWhateverTheBands) {
    filter.work = Shift;
    filter.margin = 3;
    for (const bool wholePixels : {false, true}) {
        filter.wholePixels = wholePixels;
        for (const int32_t bands : {1, 5, 16}) {
            SetFilterBands(bands);
            const ImageRef image = Make(kGrayMode, kMostWorkSide + 36, kMostWorkSide + 76);
            const std::vector<uint8_t> before = Pixels(image, 0);
            ASSERT_EQ(Run(OpenPaintDocument(image)), kNoError);
            const std::vector<uint8_t> after = Pixels(image, 0);
            for (int32_t y = 0; y < image->height; ++y)
                for (int32_t x = 0; x < image->width; ++x)
                    ASSERT_EQ(after[size_t(y * image->width + x)],
                              before[size_t(std::max(y - 3, 0) * image->width + std::max(x - 3, 0))]);
        }
    }
}

TEST_F(FilterRuns, ChangesOnlyWhatIsSelectedAndSwitchedOn) {
    const ImageRef image = Make(kRgbMode, 200, 300);
    const std::vector<uint8_t> red = Pixels(image, 0), green = Pixels(image, 1);
    const DocumentRef document = OpenPaintDocument(image);
    ImageDocInfo& info = FindPaintDocument(document)->info;
    info.channels[1].targeted = 0;
    info.selectionKind = kSelectionMask;
    info.selectionBounds = {10, 20, 190, 280};
    auto selection = std::make_unique<Channel>(200, 300, 8);
    selection->FillRect({10, 20, 190, 280}, 255);
    selection->FillRect({50, 50, 60, 60}, 128);
    info.selectionChannel = AddChannel(std::move(selection));
    ASSERT_EQ(Run(document), kNoError);
    EXPECT_EQ(Pixels(image, 1), green);
    const std::vector<uint8_t> changed = Pixels(image, 0);
    EXPECT_EQ(changed[9 * 300 + 100], red[9 * 300 + 100]);
    EXPECT_EQ(changed[10 * 300 + 20], 255 - red[10 * 300 + 20]);
    EXPECT_NEAR(changed[55 * 300 + 55], 127, 1);
    EXPECT_EQ(changed[189 * 300 + 280], red[189 * 300 + 280]);
    EXPECT_EQ(changed[189 * 300 + 279], 255 - red[189 * 300 + 279]);
}

TEST_F(FilterRuns, TransparencyIsAPlaneOfItsOwnAndBoundsTheColors) {
    const ImageRef image = Make(kRgbMode, 130, 130, true);
    const std::vector<uint8_t> mask = Pixels(image, 3);
    filter.inStart = [](FilterRecord& record) {
        EXPECT_EQ(record.planes, 3);
        EXPECT_EQ(record.outLayerPlanes, 3);
        EXPECT_EQ(record.outTransparencyMask, 1);
        // The plane behind the last one may be asked for as well.
        record.inRect = record.outRect = {0, 0, 2, 2};
        record.inLoPlane = record.inHiPlane = record.outLoPlane = record.outHiPlane = 4;
        EXPECT_EQ(record.advanceState(), kNoError);
        EXPECT_EQ(record.inData[3], 0);
        record.outData[3] = 9;
        record.outRect = {};
    };
    ASSERT_EQ(Run(OpenPaintDocument(image)), kNoError);
    EXPECT_EQ(Pixels(image, 3), mask);
    const std::vector<uint8_t> red = Pixels(image, 0);
    for (size_t i = 0; i < red.size(); ++i) ASSERT_GE(red[i], 255 - mask[i]);
}

TEST_F(FilterRuns, LeavesTheImageWhenItFailsOrIsStopped) {
    const ImageRef image = Make(kGrayMode, 2 * kMostWorkSide + 50, kMostWorkSide / 2);
    const std::vector<uint8_t> before = Pixels(image, 0);
    const DocumentRef document = OpenPaintDocument(image);
    filter.failAtRect = 3;
    EXPECT_EQ(Run(document), kOutOfMemory);
    EXPECT_EQ(filter.selectors.back(), kFilterSelectorFinish);
    filter.failAtRect = 0;
    FilterSetup setup;
    setup.progress = [](int32_t done, int32_t) { return done % 2 == 0; };
    filter.rects = 0;
    EXPECT_EQ(Run(document, setup), kUserCanceled);
    EXPECT_EQ(filter.rects, 1);
    filter.startStatus = kUserCanceled; // the dialog was cancelled
    EXPECT_EQ(Run(document), kUserCanceled);
    EXPECT_EQ(Pixels(image, 0), before);
}

TEST_F(FilterRuns, PreviewStartsAfreshWithEverySettingAndSparesTheRun) {
    const ImageRef image = Make(kGrayMode, 2 * kMostWorkSide + 50, 300);
    const std::vector<uint8_t> before = Pixels(image, 0);
    std::vector<uint8_t> expected = before;
    for (uint8_t& pixel : expected) pixel = uint8_t(255 - pixel);
    const auto shown = [&] {
        ExchangePreview();
        std::vector<uint8_t> pixels = Pixels(image, 0);
        ExchangePreview();
        return pixels;
    };
    FilterSetup setup;
    std::vector<int16_t> redrawn; // the tops
    setup.viewer = {{kMostWorkSide + 5, 0, kMostWorkSide + 9, 9},
                    [&](const ShortRect& pixels) { redrawn.push_back(pixels.top); }};
    filter.inStart = [&](FilterRecord& record) {
        FilterHostExtension& extension = *record.hostProc;
        filter.work = Shift; // what a first setting does
        filter.margin = 1;
        EXPECT_EQ(extension.PreviewIdle(), 0);
        EXPECT_EQ(filter.rects, 0);
        extension.SetPreview(1);
        extension.PreviewIdle();
        EXPECT_EQ(filter.rects, 1);
        EXPECT_THAT(redrawn, testing::ElementsAre(kMostWorkSide)) << "what is in sight comes first";
        EXPECT_NE(shown(), before);
        extension.PreviewInvalidate();
        EXPECT_EQ(shown(), before);
        EXPECT_EQ(redrawn.size(), 2);
        extension.PreviewIdle();
        EXPECT_EQ(filter.rects, 1);
        filter.work = Invert;
        extension.SetFilterProc(Entry);
        extension.PreviewIdle();
        extension.PreviewIdle();
        EXPECT_EQ(filter.rects, 3);
        EXPECT_EQ(Pixels(image, 0), before);
        const size_t done = size_t(2 * kMostWorkSide * image->width);
        EXPECT_TRUE(std::equal(expected.begin(), expected.begin() + ptrdiff_t(done), shown().begin()));
        extension.SetPreview(0);
        EXPECT_EQ(shown(), before);
    };
    ASSERT_EQ(Run(OpenPaintDocument(image), setup), kNoError);
    EXPECT_EQ(filter.rects, 4);
    EXPECT_EQ(Pixels(image, 0), expected);
}

TEST_F(FilterRuns, RecordedParametersAreReadInTheirOrderAndWritten) {
    const ImageRef image = Make(kGrayMode, 5, 5);
    FilterSetup setup;
    setup.entry = Entry;
    setup.values = {{FourCC("radi"), FourCC("doub"), 2.5}, {FourCC("amnt"), FourCC("long"), 7}};
    filter.inStart = [](FilterRecord& record) {
        PIDescriptorParameters& parameters = *record.descriptorParameters;
        const ReadDescriptorProcedures& read = *parameters.readDescriptorProcs;
        DescriptorReader* reader = read.openReadDescriptorProc(parameters.descriptor, nullptr);
        OwnerCode key, type;
        int32_t flags, amount = 0;
        double radius = 0;
        ASSERT_TRUE(read.getKeyProc(reader, &key, &type, &flags));
        EXPECT_EQ(key, FourCC("radi"));
        EXPECT_NE(read.getIntegerProc(reader, &amount), kNoError);
        EXPECT_EQ(read.getFloatProc(reader, &radius), kNoError);
        ASSERT_TRUE(read.getKeyProc(reader, &key, &type, &flags));
        EXPECT_EQ(read.getIntegerProc(reader, &amount), kNoError);
        EXPECT_FALSE(read.getKeyProc(reader, &key, &type, &flags));
        EXPECT_EQ(read.closeReadDescriptorProc(reader), kNoError);
        const WriteDescriptorProcedures& write = *parameters.writeDescriptorProcs;
        DescriptorWriter* writer = write.openWriteDescriptorProc();
        write.putFloatProc(writer, FourCC("radi"), radius * 2);
        write.putBooleanProc(writer, FourCC("edge"), true);
        record.handleProcs->disposeProc(parameters.descriptor);
        EXPECT_EQ(write.closeWriteDescriptorProc(writer, &parameters.descriptor), kNoError);
    };
    FilterRun run(OpenPaintDocument(image), setup);
    ASSERT_EQ(run.Run(), kNoError);
    const FilterValues values = run.Recorded();
    ASSERT_EQ(values.size(), 2u);
    EXPECT_EQ(values[0].value, 5);
    EXPECT_EQ(values[1].type, FourCC("bool"));
}

TEST_F(FilterRuns, AFilterMayGoOnByItself) {
    const ImageRef image = Make(kGrayMode, 300, 40);
    const std::vector<uint8_t> before = Pixels(image, 0);
    FilterSetup setup;
    // Each Continue does 100 rows, as they were delivered.
    setup.entry = [](int16_t selector, FilterRecord* record, void**, Status*) {
        if (selector == kFilterSelectorStart) record->inRect = record->outRect = {0, 0, 100, 40};
        if (selector != kFilterSelectorContinue) return;
        Invert(&record->outRect, record, nullptr);
        const int16_t next = record->outRect.bottom;
        record->inRect = record->outRect =
            next < 300 ? ShortRect{next, 0, int16_t(next + 100), 40} : ShortRect{};
    };
    FilterRun run(OpenPaintDocument(image), setup);
    ASSERT_EQ(run.Run(), kNoError);
    const std::vector<uint8_t> after = Pixels(image, 0);
    EXPECT_TRUE(std::ranges::equal(before, after, [](uint8_t a, uint8_t b) { return a + b == 255; }));
}
