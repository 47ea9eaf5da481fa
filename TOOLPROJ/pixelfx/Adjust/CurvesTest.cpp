#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Files/FileChoices.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Person.h"
#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

#include <fstream>
#include <gmock/gmock.h>
#include <iterator>

using testing::Each;
using testing::ElementsAre;

namespace {
constexpr int32_t kCurves = 17010;
enum Item {
    kGraph = 200,
    kScale = 310,
    kModeSwitch = 311,
    kInput = 313,
    kOutput = 314,
    kSmooth = 316,
    kLoad = 1001,
    kSave = 1002,
};

class Curves : public FilterTest {
protected:
    Curves() {
        all.planes[0].resize(256);
        for (size_t i = 0; i < 256; ++i) all.planes[0][i] = uint8_t(i);
    }

    // Input and output of each point that the first channel was recorded with.
    std::vector<std::pair<int, int>> RecordedPoints() const {
        std::vector<std::pair<int, int>> points;
        for (size_t i = 0; i < size_t(recorded.at(6).value); ++i)
            points.emplace_back(recorded[7 + 2 * i].value, recorded[8 + 2 * i].value);
        return points;
    }

    // The tests run at once, each with a file of its own.
    const std::string path =
        testing::TempDir() + testing::UnitTest::GetInstance()->current_test_info()->name() + ".CRV";
    void AnswerFile(int16_t kind = 1) { State<FileChoices>().answers.push_back({{path}, kind}); }
    std::string ReadBytes() const {
        std::ifstream file(path, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    void WriteBytes(const std::string& bytes) const { std::ofstream(path, std::ios::binary) << bytes; }
    void WriteShorts(const std::vector<int>& values) const {
        std::string bytes;
        for (const int value : values) bytes += {char(value >> 8), char(value)};
        WriteBytes(bytes);
    }

    Picture all{kGrayMode, 1, 256, {{}}}; // every level once
};

// The place of levels in the graph.
POINT Place(HWND dialog, int input, int output) {
    RECT area;
    GetClientRect(GetDlgItem(dialog, kGraph), &area);
    return {1 + (area.right - 2) * input / 255, area.bottom - 2 - (area.bottom - 2) * output / 255};
}
void DragInGraph(HWND dialog, const std::vector<POINT>& levels) {
    std::vector<POINT> places;
    for (const POINT& level : levels) places.push_back(Place(dialog, level.x, level.y));
    EXPECT_TRUE(person::Drag(GetDlgItem(dialog, kGraph), places));
}
} // namespace

TEST_F(Curves, RunSmoothlyThroughTheirPoints) {
    EXPECT_EQ(Filter(kCurves, all).planes, all.planes);

    Plane levels = Filter(kCurves, all, {{"curve", "0:0,128:255"}}).planes[0];
    for (size_t i = 0; i < 128; ++i) ASSERT_NEAR(levels[i], double(i) * 255 / 128, 1);
    EXPECT_THAT(Plane(levels.begin() + 128, levels.end()), Each(255));

    levels = Filter(kCurves, all, {{"curve", "30:40,64:200,250:255"}}).planes[0];
    EXPECT_THAT(Plane(levels.begin(), levels.begin() + 31), Each(40));
    EXPECT_EQ(levels[64], 200);
    EXPECT_EQ(levels[120], 255) << "what rises above the highest level is cut";
    EXPECT_EQ(levels[255], 255);
}

TEST_F(Curves, TheCompositeActsAfterEachColor) {
    const FilterSettings settings = {{"curve", "0:255,255:0"}, {"curve-1", "0:0,255:100"}};
    const std::vector<Plane> white = {{255}, {255}, {255}};
    EXPECT_EQ(Filter(kCurves, {kRgbMode, 1, 1, white}, settings).planes,
              (std::vector<Plane>{{155}, {0}, {0}}));
    EXPECT_EQ(Filter(kCurves, {kLabMode, 1, 1, white}, settings).planes,
              (std::vector<Plane>{{0}, {100}, {255}}));
}

TEST_F(Curves, RecordedCurvesArePlayedUnlessTheyAreNone) {
    Filter(kCurves, all, {{"curve", "0:10,255:20"}});
    ASSERT_EQ(recorded.size(), 1085u);
    played = recorded;
    EXPECT_THAT(Filter(kCurves, all).planes[0], Each(testing::AllOf(testing::Ge(10), testing::Le(20))));
    played.resize(5 + 2 + 2 * 19); // the first channel alone
    EXPECT_THAT(Filter(kCurves, all).planes[0], Each(testing::Le(20)));
    played[9].value = 0; // both points at the same input
    EXPECT_EQ(Filter(kCurves, all).planes, all.planes);
}

TEST_F(Curves, PointsAreAddedDraggedAndThrownOut) {
    FilterWithDialog(kCurves, all, [](HWND dialog) {
        person::Click(dialog, kScale); // from percent to levels
        DragInGraph(dialog, {{100, 100}, {100, 150}});
        DragInGraph(dialog, {{103, 150}, {120, 160}}); // takes hold of the same point
        DragInGraph(dialog, {{200, 200}, {200, 210}});
        DragInGraph(dialog, {{200, 210}, {60, 210}});         // past its neighbour
        DragInGraph(dialog, {{50, 50}, {240, 50}, {50, 60}}); // there and back
        EXPECT_TRUE(SaveWindowPicture(dialog, (testing::TempDir() + "curves.png").c_str()));
    });
    const auto points = RecordedPoints();
    ASSERT_EQ(points.size(), 4u);
    EXPECT_NEAR(points[1].first, 50, 2);
    EXPECT_NEAR(points[1].second, 60, 2);
    EXPECT_NEAR(points[2].first, 120, 2);
    EXPECT_NEAR(points[2].second, 160, 2);
    EXPECT_EQ(points[3], std::pair(255, 255));
}

TEST_F(Curves, PointsAreTypedInLevelsOrPercent) {
    FilterWithDialog(kCurves, all, [](HWND dialog) {
        person::TypeInto(dialog, kOutput, "20");
        person::TypeInto(dialog, kInput, "60");
        person::Click(dialog, kScale);
        const size_t alerts = ShownAlerts().size();
        person::TypeInto(dialog, kInput, "200");
        person::TypeInto(dialog, kOutput, "300");
        person::Click(dialog, kScale);
        ASSERT_EQ(ShownAlerts().size(), alerts + 1);
        EXPECT_EQ(ShownAlerts().back().message, "The value must be between 255.00 and 0.00.");
    });
    EXPECT_THAT(RecordedPoints(), testing::Contains(std::pair(102, 204))); // 40 and 80 of 100
}

TEST_F(Curves, ATypedPairMovesThePointThatItMeets) {
    FilterWithDialog(kCurves, all, [](HWND dialog) {
        person::Click(dialog, kScale); // to levels
        const auto type = [&](const char* input, const char* output) {
            person::TypeInto(dialog, kInput, input);
            person::TypeInto(dialog, kOutput, output);
        };
        type("100", "200");
        type("103", "150");
        type("1", "30");
    });
    EXPECT_THAT(RecordedPoints(), ElementsAre(std::pair(1, 30), std::pair(103, 150), std::pair(255, 255)));
}

TEST_F(Curves, ANumberBeingTypedIsForTheCurveThatIsLeft) {
    const Picture colors{kRgbMode, 1, 1, {{9}, {9}, {9}}};
    FilterWithDialog(kCurves, colors, [](HWND dialog) {
        person::TypeInto(dialog, kInput, "100");
        person::TypeInto(dialog, kOutput, "180");
        EXPECT_TRUE(person::PressKey('1', person::kControl));
    });
    EXPECT_THAT(RecordedPoints(), ElementsAre(std::pair(0, 0), std::pair(100, 180), std::pair(255, 255)));
}

TEST_F(Curves, ALevelLeftInAFieldIsNoPercentage) {
    FilterWithDialog(kCurves, all, [](HWND dialog) {
        person::Click(dialog, kScale);
        DragInGraph(dialog, {{60, 60}, {60, 200}});
        person::Click(dialog, kScale); // the fields still say 60 and 200
        person::TypeInto(dialog, kInput, "40");
    });
    EXPECT_THAT(RecordedPoints(),
                ElementsAre(std::pair(0, 0), testing::_, std::pair(153, 0), std::pair(255, 255)));
}

TEST_F(Curves, AltTurnsCancelIntoReset) {
    constexpr int32_t kCancel = 2;
    const Picture result = FilterWithDialog(kCurves, all, [](HWND dialog) {
        DragInGraph(dialog, {{100, 100}, {100, 150}});
        EXPECT_TRUE(person::ClickAt(GetDlgItem(dialog, kCancel), {5, 5}, person::kLeftButton, person::kAlt));
        person::TypeInto(dialog, kInput, "60"); // half a point: the other number went with the curve
    });
    EXPECT_EQ(status, kNoError);
    EXPECT_EQ(result.planes, all.planes);
}

TEST_F(Curves, ATableIsDrawnByHandAndTurnedIntoACurve) {
    const Picture drawn = FilterWithDialog(kCurves, all, [](HWND dialog) {
        RECT area;
        GetClientRect(GetDlgItem(dialog, kModeSwitch), &area);
        person::Click(dialog, kScale);
        person::ClickAt(GetDlgItem(dialog, kModeSwitch), {area.right - 5, 5});
        EXPECT_FALSE(host->IsDialogItemEnabled(dialog, kInput));
        DragInGraph(dialog, {{0, 200}, {254, 200}});
        person::Click(dialog, kSmooth);
    });
    EXPECT_EQ(Filter(kCurves, all, {{"curve", "0:255,255:255"}}).planes[0], Plane(256, 255))
        << "a curve that is set counts";
    FilterWithDialog(kCurves, all, [](HWND dialog) {
        EXPECT_FALSE(host->IsDialogItemEnabled(dialog, kInput)) << "the mode of the last dialog";
    });
    EXPECT_THAT(Plane(drawn.planes[0].begin(), drawn.planes[0].begin() + 200),
                Each(testing::AllOf(testing::Ge(190), testing::Le(210))));

    AnswerFile();
    FilterWithDialog(kCurves, all, [](HWND dialog) { // the mode is remembered, the table is not
        person::Click(dialog, kSave);
        person::ClickAt(GetDlgItem(dialog, kModeSwitch), {5, 5});
    });
    EXPECT_EQ(ReadBytes().size(), 2 * 256u);
    EXPECT_EQ(ReadBytes()[100], 100);
    const auto points = RecordedPoints();
    ASSERT_EQ(points.size(), 9u);
    for (size_t i = 0; i < 9; ++i) EXPECT_EQ(points[i].first, i == 0 ? 0 : int(32 * i) - 1);
}

TEST_F(Curves, AllChannelsKeepTheirCorrectionWhenTheModeChanges) {
    const Picture colors{kRgbMode, 1, 1, {{100}, {100}, {100}}};
    const auto chooseMode = [](HWND dialog, bool pencil) {
        RECT area;
        GetClientRect(GetDlgItem(dialog, kModeSwitch), &area);
        person::ClickAt(GetDlgItem(dialog, kModeSwitch), {pencil ? area.right - 5 : 5, 5});
    };
    for (const bool toPencil : {true, false}) {
        const Picture result = FilterWithDialog(kCurves, colors, [&](HWND dialog) {
            chooseMode(dialog, !toPencil);
            EXPECT_TRUE(person::PressKey('1', person::kControl));
            if (toPencil) {
                person::TypeInto(dialog, kInput, "100");
                person::TypeInto(dialog, kOutput, "180");
            } else {
                DragInGraph(dialog, {{20, 180}, {200, 180}});
            }
            EXPECT_TRUE(person::PressKey('2', person::kControl));
            chooseMode(dialog, toPencil);
        });
        EXPECT_NEAR(result.planes[0][0], 180, 2) << toPencil;
        EXPECT_EQ(result.planes[1], colors.planes[1]) << toPencil;
    }
}

TEST_F(Curves, FilesOfAllKindsAreLoaded) {
    const auto load = [&](int16_t kind) {
        AnswerFile(kind);
        return FilterWithDialog(kCurves, all, [](HWND dialog) { person::Click(dialog, kLoad); }).planes[0];
    };
    AnswerFile();
    FilterWithDialog(kCurves, all, [](HWND dialog) { person::Click(dialog, kSave); });
    EXPECT_EQ(ReadBytes().size(), 54u);
    EXPECT_EQ(load(1), all.planes[0]);

    WriteShorts({1, 1, 3, 5, 0, 200, 100, 6, 255});
    load(1);
    EXPECT_THAT(RecordedPoints(), ElementsAre(std::pair(0, 5), std::pair(100, 200), std::pair(255, 6)));

    std::vector<int> transfer = {4};
    for (int i = 0; i < 4; ++i)
        for (const int value : {0, 50, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, 1000, 0})
            transfer.push_back(value);
    WriteShorts(transfer);
    load(3);
    EXPECT_THAT(RecordedPoints(), ElementsAre(std::pair(0, 0), std::pair(242, 242), std::pair(255, 255)));

    WriteBytes(std::string(40 * 256, 'a')); // more tables than there are channels
    EXPECT_THAT(load(2), Each('a'));
}

TEST_F(Curves, DamagedFilesChangeNothing) {
    struct Case {
        int16_t kind;
        std::vector<int> values;
    };
    const Case cases[] = {
        {1, {2, 1, 2, 0, 0, 255, 255}},     // another version
        {1, {1, 28}},                       // too many curves
        {1, {1, 1, 20}},                    // too many points
        {1, {1, 1, 2, 0, 100, 255, 100}},   // above each other
        {1, {1, 1, 2, 0, 0, 256, 255}},     // no level
        {1, {1, 2, 2, 9, 0, 9, 255, 2, 0}}, // the second one ends too early
        {2, std::vector<int>(350)},         // no whole number of tables
        {3, {4, 0, -2}},
    };
    for (const Case& tested : cases) {
        WriteShorts(tested.values);
        AnswerFile(tested.kind);
        const Picture result = FilterWithDialog(kCurves, all, [](HWND dialog) {
            const size_t alerts = ShownAlerts().size();
            person::Click(dialog, kLoad);
            EXPECT_EQ(ShownAlerts().size(), alerts + 1);
        });
        EXPECT_EQ(result.planes, all.planes) << tested.values.size();
    }
}
