// Linked into every test program: tests neither read nor change the settings of the person who runs them.
#include <cstdlib>

[[gnu::constructor]] static void LeaveSettingsAlone() {
    unsetenv("ORVANE_SETTINGS");
}
