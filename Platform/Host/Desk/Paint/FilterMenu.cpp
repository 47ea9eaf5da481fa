// The filters of modules as commands of the menus.
#include "Platform/Host/Desk/Paint/Build.h"
#include "Platform/Host/Desk/Paint/PaintMode.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/PropertyLists.h"

namespace {
void DimUnlessItSuits(MenuRef item) {
    const ImageDocInfo* painted = GetImageDocInfo(GetPaintEditDocument());
    const PropertyList& filter = *FindPropertyList(FindMenu(item)->filter);
    SetMenuItemEnabled(item, painted && filter.Supports(painted->mode));
}

template <Status (*kRun)(DocumentRef document, PluginRef filter)>
void RunOnPaintedImage(const MenuItem& item) {
    ReportError(kRun(GetPaintEditDocument(), item.filter), "apply the filter", nullptr);
}

// Where its property list says: into a group of the host's menus, or the Filter menu.
void AddToMenu(PluginRef filter) {
    const PropertyList& list = *FindPropertyList(filter);
    const MenuRef reference =
        CreateMenuItem(MenuText(list.name).c_str(), ModuleCode(list.toolIndex), list.id);
    MenuItem& item = *FindMenu(reference);
    item.filter = filter;
    item.update = DimUnlessItSuits;
    item.run = RunOnPaintedImage<RunPaintFilter>;
    item.repeat = RunOnPaintedImage<RepeatPaintFilter>;
    if (!AddCommandToMenu(list.menuGroup, reference))
        InsertMenuItem(MenuAt("Filter" + (list.category.empty() ? "" : " > " + list.category)), reference, 0);
}
} // namespace

void BuildFilterMenu() {
    TakeNewFilters(AddToMenu);
}
