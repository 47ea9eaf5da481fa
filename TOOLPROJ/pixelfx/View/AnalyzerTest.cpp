#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Person.h"
#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

namespace {
class Analyzer : public FilterTest {};
} // namespace

TEST_F(Analyzer, GraphsTheChosenRow) {
    constexpr int32_t kAnalyzer = 18000, kRow = 101, kGraph = 200;
    // The second row is dark on the left and light on the right.
    const Picture gray{kGrayMode, 2, 2, {{0, 0, 0, 255}}};
    FilterWithDialog(kAnalyzer, gray, [&](HWND dialog) {
        person::TypeInto(dialog, kRow, "1");
        const HWND graph = host->GetDialogItemWindow(dialog, kGraph);
        host->DrawDialogItem(dialog, kGraph);
        RECT bounds;
        GetClientRect(graph, &bounds);
        const HDC dc = GetDC(graph);
        const auto isDark = [&](int32_t x) { return (GetPixel(dc, x, bounds.bottom / 2) & 0xff) < 128; };
        EXPECT_FALSE(isDark(bounds.right / 4));
        EXPECT_TRUE(isDark(bounds.right * 3 / 4));
        ReleaseDC(graph, dc);
    });
    EXPECT_EQ(status, kUserCanceled);
}
