// Items that tell what kind of object a palette shows.
#include "Core/API/ObjectItems.h"

#include "Core/API/ObjectMessages.h"
#include "Platform/Host/Desk/Dialogs/Dialogs.h"
#include "Platform/Host/Desk/Dialogs/DrawnItem.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Owners.h"
#include "Platform/Host/Ground/Tools/Modules.h"

#include <iterator>
#include <vector>

namespace {
// Lines through points of a square of 16 pixels.
const std::vector<POINT> kSigns[] = {
    {},
    {{2, 5}, {2, 2}, {8, 2}, {8, 14}, {5, 14}, {11, 14}, {8, 14}, {8, 2}, {14, 2}, {14, 6}},
    {{1, 14}, {15, 1}},
    {{1, 3}, {15, 3}, {15, 13}, {1, 13}, {1, 3}},
    {{3, 3}, {13, 3}, {15, 5}, {15, 11}, {13, 13}, {3, 13}, {1, 11}, {1, 5}, {3, 3}},
    {{6, 3},
     {10, 3},
     {13, 4},
     {15, 7},
     {15, 9},
     {13, 12},
     {10, 13},
     {6, 13},
     {3, 12},
     {1, 9},
     {1, 7},
     {3, 4},
     {6, 3}},
    {{2, 2}, {6, 3}, {10, 5}, {13, 9}, {14, 15}},
    {},
    {{1, 6}, {8, 1}, {15, 7}, {11, 14}, {3, 13}, {1, 6}},
    {{1, 13}, {2, 6}, {4, 3}, {6, 4}, {10, 12}, {12, 13}, {14, 10}, {15, 2}},
    {{1, 13}, {1, 2}, {15, 2}, {15, 13}, {1, 13}, {6, 6}, {9, 10}, {11, 8}, {15, 13}},
    {{1, 15}, {3, 10}, {13, 1}, {15, 3}, {6, 13}, {1, 15}, {3, 10}, {6, 13}},
    {{8, 1}, {10, 6}, {15, 8}, {10, 10}, {8, 15}, {6, 10}, {1, 8}, {6, 6}, {8, 1}},
    {{10, 6}, {10, 1}, {1, 1}, {1, 10}, {6, 10}, {6, 6}, {15, 6}, {15, 15}, {6, 15}, {6, 10}},
    {{1, 1}, {10, 1}, {10, 6}, {15, 6}, {15, 15}, {6, 15}, {6, 10}, {1, 10}, {1, 1}},
};

class TypeItem : public DrawnItem {
public:
    TypeItem(HWND control, const int16_t* type) : DrawnItem(control), type(type) {}
    double GetValue() const override { return *type; }

protected:
    void Draw(HDC dc) override {
        RECT area = Area();
        DrawFrameControl(dc, &area, DFC_BUTTON, DFCS_BUTTONPUSH);
        if (size_t(*type) >= std::size(kSigns)) return;
        std::vector<POINT> sign = kSigns[*type];
        for (POINT& point : sign) point = {point.x + area.right / 2 - 8, point.y + area.bottom / 2 - 8};
        if (!sign.empty()) Polyline(dc, sign.data(), int(sign.size()));
    }
    void MouseUp(POINT) override {
        int32_t offersTypes = 1;
        SendMessageA(dialog, kItemTypeClicked, 0, reinterpret_cast<LPARAM>(&offersTypes));
        Redraw();
    }

private:
    const int16_t* type;
};

// Owners have names for their objects.
std::string DescribeObject(ObjectRef object) {
    ObjectTypeNameParams params{object, "", false};
    const int16_t owner = OwnerModuleOf(object);
    if (owner >= 0) CallTool(owner, nullptr, kMsgGetObjectTypeName, &params);
    return params.wasAnswered ? params.name : "1 object";
}

class SelectionItem : public DrawnItem {
public:
    using DrawnItem::DrawnItem;

protected:
    void Draw(HDC dc) override {
        const int32_t count = CountMembers(kSelection);
        const std::string text = count == 0   ? "Nothing is selected"
                                 : count == 1 ? DescribeObject(GetMember(kSelection, 0)) + " selected"
                                              : std::to_string(count) + " objects selected";
        RECT area = Area();
        SelectObject(dc, GetDialogFont());
        SetBkMode(dc, TRANSPARENT);
        DrawTextA(dc, text.c_str(), -1, &area, DT_SINGLELINE | DT_VCENTER);
    }
};
} // namespace

void BuildObjectItems(DialogProcs& procs) {
    procs.AddObjectTypeItem = [](HWND dialog, int32_t item, int32_t, int16_t* type) {
        return bool(DeclareItem<TypeItem>(dialog, item, {kDrawnItemClass, 0}, type));
    };
    procs.AddObjectInfoItem = [](HWND dialog, int32_t item) {
        return bool(DeclareItem<SelectionItem>(dialog, item, {kDrawnItemClass, 0}));
    };
}
