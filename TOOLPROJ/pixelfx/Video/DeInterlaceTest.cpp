#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User/Person.h"
#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

namespace {
constexpr int32_t kDeInterlace = 16600;
enum { kEvenFields = 102, kDuplication, kInterpolation };
class DeInterlace : public FilterTest {};
} // namespace

TEST_F(DeInterlace, ReplacesTheRowsOfOneField) {
    const Picture rows{kGrayMode, 6, 1, {{10, 20, 31, 40, 51, 255}}};
    struct Case {
        const char *eliminate, *create;
        Plane expected;
    };
    const Case cases[] = {
        {"odd", "interpolate", {10, 20, 30, 40, 147, 255}},
        {"odd", "duplicate", {10, 20, 40, 40, 255, 255}},
        {"even", "interpolate", {10, 20, 31, 41, 51, 255}},
        {"even", "duplicate", {10, 10, 31, 31, 51, 255}},
    };
    for (const Case& tested : cases)
        EXPECT_EQ(Filter(kDeInterlace, rows, {{"eliminate", tested.eliminate}, {"create", tested.create}})
                      .planes[0],
                  tested.expected)
            << tested.eliminate << ' ' << tested.create;
}

TEST_F(DeInterlace, PaletteEntriesAreOnlyDuplicated) {
    const Picture rows{kIndexedMode, 4, 1, {{1, 2, 3, 4}}};
    EXPECT_EQ(Filter(kDeInterlace, rows).planes[0], Plane({1, 2, 4, 4}));
    const Picture even = FilterWithDialog(kDeInterlace, rows, [](HWND dialog) {
        EXPECT_EQ(host->GetDialogItemValue(dialog, kDuplication), 1);
        EXPECT_FALSE(person::Click(dialog, kInterpolation));
        EXPECT_TRUE(person::Click(dialog, kEvenFields));
    });
    EXPECT_EQ(even.planes[0], Plane({1, 1, 3, 4}));
}
