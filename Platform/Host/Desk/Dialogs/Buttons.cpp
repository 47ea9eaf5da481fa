// Push buttons, check boxes, radio buttons, icons, and the frames and lines around them.
#include "Platform/Host/Desk/Dialogs/DialogItem.h"
#include "Platform/Host/Desk/Dialogs/DialogWindow.h"
#include "Platform/Host/Desk/Dialogs/Dialogs.h"
#include "Platform/Host/Ground/Tables.h"

#include <algorithm>

namespace {
// Its value is what its dialog says: a push button that stands for something that is on or off has no look of
// its own for that, but other pictures.
class ButtonItem : public DialogItem {
public:
    using DialogItem::DialogItem;
    double GetValue() const override { return value; }
    void SetValue(double newValue) override { value = newValue; }

    void TakeCommand(int code) override {
        if (code != BN_CLICKED) return;
        Click();
        if (!record.silent) HitItem(dialog, id);
    }

    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override {
        const auto load = [&](HBITMAP& picture) {
            if (picture) DeleteObject(picture);
            picture = LoadBitmapA(HINSTANCE(uint32_t(wParam)), MAKEINTRESOURCEA(WORD(lParam)));
            ShowPicture();
            return 1;
        };
        switch (message) {
        case kItemSetBitmap:
            return load(normal);
        case kItemSetPressedBitmap:
            return load(pressed);
        case kItemSetMixedBitmap:
            return load(mixed);
        case WM_NCDESTROY:
            for (const HBITMAP picture : {normal, pressed, mixed})
                if (picture) DeleteObject(picture);
            break;
        }
        return DialogItem::Handle(message, wParam, lParam);
    }

protected:
    virtual void Click() {}

    virtual HBITMAP Picture() const { return normal; }

    void ShowPicture() const {
        const HBITMAP picture = Picture();
        if (!picture) return;
        SetWindowLongA(control, GWL_STYLE, GetWindowLongA(control, GWL_STYLE) | BS_BITMAP);
        SendMessageA(control, BM_SETIMAGE, IMAGE_BITMAP, LPARAM(picture.Number()));
    }

    HBITMAP normal, pressed, mixed;

private:
    double value = 0;
};

// What is on, off or mixed, with a picture for each; a click turns on what isn't wholly on.
class CheckItem : public ButtonItem {
public:
    using ButtonItem::ButtonItem;
    double GetValue() const override { return double(SendMessageA(control, BM_GETCHECK, 0, 0)); }
    void SetValue(double value) override {
        SendMessageA(control, BM_SETCHECK, WPARAM(std::clamp(int(value), 0, 2)), 0);
        ShowPicture();
    }

protected:
    HBITMAP Picture() const override {
        const double value = GetValue();
        return value == 2 && mixed ? mixed : value != 0 && pressed ? pressed : normal;
    }
    void Click() override { SetValue(GetValue() != 1); }
};

class RadioItem : public CheckItem {
public:
    using CheckItem::CheckItem;
    int32_t first = 0, last = -1; // of its group

    void SetValue(double value) override {
        CheckItem::SetValue(value);
        if (value == 0) return;
        for (int32_t other = first; other <= last; ++other)
            if (const auto item = other == id ? nullptr : FindItemAs<RadioItem>(dialog, other))
                item->CheckItem::SetValue(0);
    }

protected:
    void Click() override { SetValue(1); }
};

template <class Kind, DWORD style> bool AddButton(HWND dialog, int32_t item) {
    return bool(DeclareItem<Kind>(dialog, item, {"Button", style | WS_TABSTOP}));
}
} // namespace

bool AddButtonItem(HWND dialog, int32_t item) {
    const DWORD style = item == kOKItem ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON;
    return bool(DeclareItem<ButtonItem>(dialog, item, {"Button", style | WS_TABSTOP}));
}

namespace {
template <DWORD style> bool AddLineItem(HWND dialog, int32_t item) {
    return bool(DeclareItem<DialogItem>(dialog, item, {"Static", style}));
}

void GroupRadioButtons(HWND dialog, int32_t first, int32_t last) {
    const auto [low, high] = std::minmax(first, last);
    for (int32_t id = low; id <= high; ++id) {
        if (const auto item = FindItemAs<RadioItem>(dialog, id)) {
            item->first = low;
            item->last = high;
        }
    }
}
} // namespace

bool AddCheckBoxItem(HWND dialog, int32_t item) {
    return AddButton<CheckItem, BS_3STATE>(dialog, item);
}

void BuildButtons(DialogProcs& procs) {
    procs.AddButtonItem = AddButtonItem;
    procs.AddCheckBoxItem = AddCheckBoxItem;
    procs.AddRadioButtonItem = AddButton<RadioItem, BS_RADIOBUTTON>;
    procs.AddIconItem = AddButton<CheckItem, BS_3STATE | BS_PUSHLIKE>;
    procs.AddFrameItem = [](HWND dialog, int32_t item) {
        return bool(DeclareItem<DialogItem>(dialog, item, {"Button", BS_GROUPBOX}));
    };
    procs.AddHorizontalLineItem = AddLineItem<SS_ETCHEDHORZ>;
    procs.AddVerticalLineItem = AddLineItem<SS_ETCHEDVERT>;
    procs.GroupRadioButtons = GroupRadioButtons;
}
