// A press in help mode tells what it would do.
#include "Core/API/Connectors.h"
#include "Core/API/EasyShapes.h"
#include "Platform/Host/Desk/Input/ViewInput.h"
#include "Platform/Host/Document/Objects/Owners.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Ground/HelpMode.h"
#include "Platform/Host/Ground/StatusLine.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"
#include "Platform/Host/Ground/Tools/Tools.h"

#include <algorithm>

namespace {
// These owners explain what opening an object does; others would just open it.
constexpr OwnerCode kExplaining[] = {kToolCodeConnectors, kToolCodeDraftshapes};

constexpr struct OwnTool {
    OwnerCode code;
    const char* use;
} kOwnTools[] = {{kArrow, "select, move and open objects"},
                 {kTextTool, "begin a text, or edit the one that is clicked"},
                 {kPolygonTool, "add a point to a polygon"}};
} // namespace

bool IsPressExplained(const ToolPointer& pointer) {
    if (!IsHelpMode()) return false;
    const ListenerRef tool = GetCurrentTool();
    const OwnerCode code = GetToolRecord(tool)->code;
    const Object* const object = FindObject(pointer.object);
    const auto own = std::ranges::find(kOwnTools, code, &OwnTool::code);
    if (code == kArrow && object && std::ranges::count(kExplaining, object->owner))
        AskOwnerToEdit(pointer.object);
    else if (own != std::end(kOwnTools))
        HandleHelpMode(own->use);
    else
        SendToolMessage(tool, kMsgShowToolHelp, nullptr);
    return true;
}
