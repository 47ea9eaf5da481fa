#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Person.h"
#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr int32_t kMotionBlur = 18248;
class MotionBlur : public FilterTest {};

// The lines that a picture is blurred along, pixel by pixel, over the whole of it.
class Lines {
public:
    Lines(const Picture& picture, int direction, int distance)
        : height(picture.height), width(picture.width), in(picture.planes[0]), out(in.size()),
          distance(distance), sx(int(std::lround(distance * std::cos(direction * M_PI / 180)))),
          sy(int(std::lround(distance * std::sin(direction * M_PI / 180)))) {
        if (sy <= 0) {
            for (int x = 0; x < width; ++x) BlurFrom(x, 0);
            for (int y = 1; y < height; ++y) BlurFrom(0, y);
        } else {
            for (int y = 0; y < height; ++y) BlurFrom(0, y);
            for (int x = 1; x < width; ++x) BlurFrom(x, height - 1);
        }
    }
    const Plane& Blurred() const { return out; }

private:
    void Step(int& x, int& y, int& error, int way) const {
        const int a = std::abs(sy), down = sy < 0 ? way : -way;
        if (a < sx) {
            x += way, error += 2 * a;
            if (error > sx) y += down, error -= 2 * sx;
        } else {
            y += down, error += 2 * sx;
            if (error > a) x += way, error -= 2 * a;
        }
    }
    bool IsInside(int x, int y) const { return x >= 0 && x < width && y >= 0 && y < height; }

    void BlurFrom(int startX, int startY) {
        std::vector<size_t> line;
        int error = 0;
        for (int x = startX, y = startY; IsInside(x, y); Step(x, y, error, 1))
            line.push_back(size_t(y * width + x));
        int x = startX, y = startY;
        for (Step(x, y, error, -1); IsInside(x, y); Step(x, y, error, -1))
            line.insert(line.begin(), size_t(y * width + x));
        const int before = distance / 2, after = distance - before, count = int(line.size());
        for (int i = 0; i < count; ++i) {
            const int first = std::max(i - before, 0), last = std::min(i + after, count - 1);
            int sum = 0;
            for (int k = first; k <= last; ++k) sum += in[line[size_t(k)]];
            out[line[size_t(i)]] = uint8_t(sum / (last - first + 1));
        }
    }

    int height, width;
    const Plane& in;
    Plane out;
    int distance, sx, sy;
};
} // namespace

TEST_F(MotionBlur, AveragesThePixelsOfAWindow) {
    const Plane values{10, 20, 60, 100};
    struct Case {
        const char *direction, *distance, *phase;
        Plane row, column;
    };
    const Case cases[] = {
        {"0", "1", "0", {15, 40, 80, 100}, values},   {"0", "1", "100", {10, 15, 40, 80}, values},
        {"0", "2", "0", {15, 30, 60, 80}, values},    {"0", "999", "0", {47, 47, 47, 47}, values},
        {"90", "1", "0", values, {10, 15, 40, 80}},   // ahead is up
        {"-90", "1", "0", values, {15, 40, 80, 100}}, // ahead is down
    };
    for (const Case& tested : cases) {
        const FilterSettings settings{
            {"direction", tested.direction}, {"distance", tested.distance}, {"phase", tested.phase}};
        const auto blurred = [&](int height, int width) {
            return Filter(kMotionBlur, {kGrayMode, height, width, {values}}, settings).planes[0];
        };
        EXPECT_EQ(blurred(1, 4), tested.row) << tested.direction << ' ' << tested.distance;
        EXPECT_EQ(blurred(4, 1), tested.column) << tested.direction << ' ' << tested.distance;
    }
}

TEST_F(MotionBlur, FollowsSlantedLines) {
    for (const auto& [height, width] : {std::pair{23, 41}, {41, 23}}) {
        const Picture noise = Picture::Noise(kGrayMode, height, width);
        for (const int direction : {1, 30, 45, 71, -20, -45, -80})
            for (const int distance : {1, 7, 60})
                EXPECT_EQ(
                    Filter(kMotionBlur, noise,
                           {{"direction", std::to_string(direction)}, {"distance", std::to_string(distance)}})
                        .planes[0],
                    Lines(noise, direction, distance).Blurred())
                    << direction << ' ' << distance;
    }
}

TEST_F(MotionBlur, LargePicturesHaveNoSeams) {
    // They are worked on in several pieces.
    for (const auto& [height, width] : {std::pair{30, 1100}, {1100, 30}}) {
        const Picture noise = Picture::Noise(kGrayMode, height, width);
        for (const int direction : {2, 40, -70})
            EXPECT_EQ(
                Filter(kMotionBlur, noise, {{"direction", std::to_string(direction)}, {"distance", "40"}})
                    .planes[0],
                Lines(noise, direction, 40).Blurred())
                << direction;
    }
}

TEST_F(MotionBlur, TheDialTurnsTheLine) {
    enum { kDistance = 7762, kDial = 7766 };
    FilterWithDialog(kMotionBlur, Picture::Noise(kGrayMode, 9, 9), [](HWND dialog) {
        RECT item;
        const HWND dial = GetDlgItem(dialog, kDial);
        GetClientRect(dial, &item);
        const LONG middle = item.right / 2;
        EXPECT_TRUE(person::Drag(dial, {{middle + 30, middle}, {middle + 30, middle + 30}}));
        EXPECT_EQ(host->GetDialogItemValue(dialog, kDistance), 15) << "the point wasn't taken hold of";
        person::TypeInto(dialog, kDistance, "500"); // halfway to the rim
        const LONG half = (middle - 3) / 2, place = half * 7 / 10;
        EXPECT_TRUE(person::Drag(dial, {{middle + place, middle + place}, {middle, middle + half / 2}}));
        EXPECT_NEAR(host->GetDialogItemValue(dialog, kDistance), 250, 20);
        person::TypeInto(dialog, kDistance, "15");
    });
    ASSERT_EQ(recorded.size(), 7u);
}
