#include "Platform/Windows/User/SystemClasses.h"

#include "Platform/Windows/User/MenuWindow.h"
#include "Platform/Windows/User/StandardControls.h"

namespace user {
constexpr WORD kArrow = 32512, kIBeam = 32513;

static constexpr SystemClass kClasses[] = {
    {"#32770", DefDlgProcA, CS_SAVEBITS | CS_DBLCLKS, kArrow, COLOR_BTNFACE, DLGWINDOWEXTRA},
    {"#32768", MenuWindowProcedure, CS_SAVEBITS, kArrow, COLOR_MENU},
    {"Button", ButtonProcedure, CS_DBLCLKS, kArrow},
    {"Static", StaticProcedure, CS_DBLCLKS, kArrow},
    {"Edit", EditProcedure, CS_DBLCLKS, kIBeam},
    {"ListBox", ListBoxProcedure, CS_DBLCLKS, kArrow},
    {"ComboLBox", ListBoxProcedure, CS_DBLCLKS | CS_SAVEBITS, kArrow}, // what a combo box drops down
    {"ComboBox", ComboBoxProcedure, CS_DBLCLKS, kArrow},
    {"ToolbarWindow32", ToolBarProcedure, CS_DBLCLKS, kArrow, COLOR_BTNFACE},
    {"SysTabControl32", TabProcedure, 0, kArrow},
    {"tooltips_class32", ToolTipProcedure, CS_SAVEBITS, kArrow},
};
const std::span<const SystemClass> kSystemClasses = kClasses;
} // namespace user
