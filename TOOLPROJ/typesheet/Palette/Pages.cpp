#include "TOOLPROJ/typesheet/Palette/Pages.h"

#include "Platform/Windows/User.h"
#include "TOOLPROJ/typesheet/Attributes/Gather.h"
#include "TOOLPROJ/typesheet/Module.h"
#include "TOOLPROJ/typesheet/Texts.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <variant>

namespace {
using Attributes = TypeAttributes;

// Those that are more than a row of the tables below.
enum Item : int16_t {
    kFont = 200,
    kSize = 201,
    kPlain = 202,
    kFirstFace = 203,
    kLastFace = 208,
    kCase = 209,
    kBaseline = 210,
    kBaselineAmount = 211,
    kKerning = 212,
    kKerningAmount = 213,
    kVertical = 219,
    kFirstJustification = 300,
    kLastJustification = 303,
    kMinLineWidth = 304,
    kLastLine = 305,
    kLeadingMode = 306,
    kLeading = 307,
    kDropCapLines = 406,
    kDropCapChars = 407,
    kLetterSpacing = 600, // least, desired, most
    kWordSpacing = 603,
    kWidows = 606, // followed by its lines
    kOrphans = 608,
    kScaleHPicture = 2070,
    kScaleVPicture = 2071,
    kLeadingUnit = 2075,
};

// The entries of the pop-ups for the baseline and for kerning.
enum Direction { kNeither = 1, kNegative, kPositive };

constexpr double kLargestSize = 10000, kMostPercent = 32767, kMostLoosening = 10000;

constexpr struct CheckItem {
    int16_t item;
    PalettePage page;
    AttributeBits bits;
    uint8_t Attributes::*field;
    int16_t picture = 0, mixedPicture = 0;
} kChecks[] = {
    {216, kCharacterPage, bit::kFontLock, &Attributes::fontLocked, 1229, 1235},
    {217, kCharacterPage, bit::kStyleLock, &Attributes::styleLocked, 1229, 1235},
    {218, kCharacterPage, bit::kSizeLock, &Attributes::sizeLocked, 1229, 1235},
    {203, kCharacterPage, bit::kBold, &Attributes::bold, 1206, 1237},
    {204, kCharacterPage, bit::kItalic, &Attributes::italic, 1208, 1238},
    {205, kCharacterPage, bit::kUnderline, &Attributes::underline, 1210, 1239},
    {206, kCharacterPage, bit::kOutline, &Attributes::outline, 1212, 1240},
    {207, kCharacterPage, bit::kShadow, &Attributes::shadow, 1214, 1241},
    {208, kCharacterPage, bit::kStrikeout, &Attributes::strikeout, 1216, 1242},
    {kVertical, kCharacterPage, bit::kVertical, &Attributes::verticalText},
    {500, kHyphensPage, bit::kHyphenate, &Attributes::hyphenate},
    {505, kHyphensPage, bit::kSkipCaps, &Attributes::hyphenSkipCaps},
    {kWidows, kSpacingPage, bit::kWidows, &Attributes::widowControl},
    {kOrphans, kSpacingPage, bit::kOrphans, &Attributes::orphanControl},
    {610, kSpacingPage, bit::kKeepTogether, &Attributes::keepTogether},
    {611, kSpacingPage, bit::kKeepWithNext, &Attributes::keepWithNext},
};
constexpr int16_t kUnlockedPicture = 1229, kLockedPicture = 1228, kPlainPicture = 1204,
                  kMixedPlainPicture = 1236, kFirstJustificationPicture = 1218,
                  kFirstMixedJustificationPicture = 1246;

constexpr struct NumberItem {
    int16_t item;
    PalettePage page;
    AttributeBits bits;
    std::variant<double Attributes::*, int16_t Attributes::*> field;
    int32_t least, most;
    int16_t decimals = 2;
    NumberItemKind kind = kItemNumber;

    double Get(const Attributes& attributes) const {
        return std::visit([&](auto member) { return double(attributes.*member); }, field);
    }
    void Set(Attributes& attributes, double value) const {
        if (const auto* fraction = std::get_if<0>(&field)) attributes.** fraction = value;
        if (const auto* whole = std::get_if<1>(&field)) attributes.** whole = int16_t(value);
        attributes.SetChanged(bits);
    }
} kNumbers[] = {
    {kBaselineAmount, kCharacterPage, bit::kBaseline, &Attributes::baselineShift, 0, 9999},
    {kKerningAmount, kCharacterPage, bit::kKerning, &Attributes::kerning, 0, 9999},
    {214, kCharacterPage, bit::kScaleH, &Attributes::horizontalScale, 1, 32767},
    {215, kCharacterPage, bit::kScaleV, &Attributes::verticalScale, 1, 32767},
    {kMinLineWidth, kParagraphPage, bit::kMinLineWidth, &Attributes::minLineWidth, 0, 100},
    {kLastLine, kParagraphPage, bit::kLastLine, &Attributes::lastLineJustify, 0, 100},
    {kLeading, kParagraphPage, bit::kLeading, &Attributes::leading, 1, 1000},
    {308, kParagraphPage, bit::kSpaceBefore, &Attributes::spaceBefore, 0, 100},
    {309, kParagraphPage, bit::kSpaceAfter, &Attributes::spaceAfter, 0, 100},
    {402, kIndentPage, bit::kLeftIndent, &Attributes::leftIndent, 0, 720, -1, kItemDocumentUnits},
    {403, kIndentPage, bit::kRightIndent, &Attributes::rightIndent, 0, 720, -1, kItemDocumentUnits},
    {404, kIndentPage, bit::kFirstIndent, &Attributes::firstLineIndent, -720, 720, -1, kItemDocumentUnits},
    {405, kIndentPage, bit::kWrapMargin, &Attributes::wrapMargin, -1000, 1000, -1},
    {kDropCapLines, kIndentPage, bit::kDropCapLines, &Attributes::dropCapLines, 0, 10, 0},
    {kDropCapChars, kIndentPage, bit::kDropCapChars, &Attributes::dropCapChars, 0, 10, 0},
    {501, kHyphensPage, bit::kAfterStart, &Attributes::hyphenMinAfterStart, 2, 99, 0},
    {502, kHyphensPage, bit::kBeforeEnd, &Attributes::hyphenMinBeforeEnd, 2, 99, 0},
    {503, kHyphensPage, bit::kMinWord, &Attributes::hyphenMinWord, 0, 99, 0},
    {504, kHyphensPage, bit::kMaxLines, &Attributes::hyphenMaxLines, 1, 99, 0},
    {600, kSpacingPage, bit::kMinLetter, &Attributes::minLetterSpacing, 0, 32767},
    {601, kSpacingPage, bit::kDesiredLetter, &Attributes::desiredLetterSpacing, 0, 32767},
    {602, kSpacingPage, bit::kMaxLetter, &Attributes::maxLetterSpacing, 0, 32767},
    {603, kSpacingPage, bit::kMinWordSpace, &Attributes::minWordSpacing, 0, 32767},
    {604, kSpacingPage, bit::kDesiredWordSpace, &Attributes::desiredWordSpacing, 0, 32767},
    {605, kSpacingPage, bit::kMaxWordSpace, &Attributes::maxWordSpacing, 0, 32767},
    {607, kSpacingPage, bit::kWidows, &Attributes::widowLines, 0, 9999},
    {609, kSpacingPage, bit::kOrphans, &Attributes::orphanLines, 0, 9999},
};

template <class Row, size_t kCount> const Row* FindRow(const Row (&rows)[kCount], int32_t item) {
    const Row* const row = std::ranges::find(rows, item, &Row::item);
    return row == std::end(rows) ? nullptr : row;
}

const NumberItem& NumberOf(int32_t item) {
    return *FindRow(kNumbers, item);
}

// One page with the attributes that it shows.
class Page {
public:
    Page(HWND window, Attributes& attributes) : window(window), a(attributes) {}

    void Fill(PalettePage page) const {
        for (const CheckItem& check : kChecks)
            if (check.page == page)
                Show(check.item, a.IsValid(check.bits) || check.item == kVertical ? a.*check.field : kMixed);
        for (const NumberItem& number : kNumbers)
            if (number.page == page) ShowNumber(number);
        if (page == kCharacterPage) FillCharacterPage();
        if (page == kParagraphPage) FillParagraphPage();
        if (page != kSpacingPage) return;
        for (const Item first : {kLetterSpacing, kWordSpacing}) LimitSpacing(first);
        EnableItem(window, kWidows + 1, a.IsValid(bit::kWidows) && a.widowControl);
        EnableItem(window, kOrphans + 1, a.IsValid(bit::kOrphans) && a.orphanControl);
    }

    bool Take(int32_t item) {
        const double value = host->GetDialogItemValue(window, item);
        if (const CheckItem* check = FindRow(kChecks, item)) return TakeCheck(*check, uint8_t(value)), true;
        if (const NumberItem* number = FindRow(kNumbers, item)) return TakeNumber(*number, value);
        if (item >= kFirstJustification && item <= kLastJustification) {
            a.justification = item - kFirstJustification + kJustifyLeft;
            a.SetChanged(bit::kJustification);
            ShowJustificationFields();
            return true;
        }
        switch (item) {
        case kFont:
            a.fontName[ItemText(window, kFont).copy(a.fontName, sizeof a.fontName - 1)] = 0;
            a.SetChanged(bit::kFont, a.fontName[0]);
            return true;
        case kSize:
            if (value < 1 || value > kLargestSize) return false;
            a.size = value;
            a.SetChanged(bit::kSize);
            return true;
        case kPlain:
            a.MakePlain();
            Show(kPlain, 1);
            for (int face = kFirstFace; face <= kLastFace; face++) Show(face, 0);
            Show(kCase, a.caseKind);
            ShowDirection(kBaseline, 0);
            return true;
        case kCase:
            a.caseKind = int32_t(value);
            a.SetChanged(bit::kCase);
            return true;
        case kBaseline:
            TakeDirection(kBaseline, Direction(value), a.UsualBaselineShift());
            return true;
        case kKerning:
            TakeDirection(kKerning, Direction(value), 0.5);
            return true;
        case kLeadingMode:
            TakeLeadingMode(LeadingMode(value));
            return true;
        }
        return false;
    }

private:
    void Show(int32_t item, double value) const { host->SetDialogItemValue(window, item, value); }
    void ShowText(int32_t item, const std::string& text) const {
        host->SetDialogItemText(window, item, text.c_str());
    }
    void ShowChoice(Item item, AttributeBits bits, int32_t entry) const {
        Show(item, a.IsValid(bits) ? entry : 0);
    }
    void SelectText(int32_t item) const { host->SelectDialogItemText(window, item, 0, -1); }

    // The host's own paragraphs have 0 for the leading of the font, and for no rules of hyphenation.
    void ShowNumber(const NumberItem& number) const {
        const double value = number.Get(a);
        if (!a.IsValid(number.bits) || (value == 0 && number.least > 0))
            ShowText(number.item, "");
        else
            Show(number.item, std::min(value, kMostPercent));
    }

    void Change(int32_t item, double value) {
        NumberOf(item).Set(a, value);
        Show(item, value);
    }

    // A signed amount is a pop-up with a field behind it.
    void ShowDirection(Item popUp, double amount) const {
        Show(popUp, amount == 0 ? kNeither : amount < 0 ? kNegative : kPositive);
        Show(popUp + 1, std::abs(amount));
        EnableItem(window, popUp + 1, amount != 0);
        if (popUp == kKerning) LimitKerning(amount < 0);
    }

    void LimitKerning(bool tightens) const {
        host->SetDialogItemMaximum(window, kKerningAmount, tightens ? a.size / 2 : kMostLoosening);
    }

    void FillCharacterPage() const {
        constexpr int kUsualFontEntry = 3;
        ShowText(kFont, a.IsValid(bit::kFont) ? a.fontName : "");
        if (a.IsValid(bit::kFont) && !a.fontName[0]) Show(kFont, kUsualFontEntry);
        ShowText(kSize, a.IsValid(bit::kSize) ? SizeText(a.size) : "");
        Show(kPlain, !a.HasFace() && a.IsValid(bit::kFaces));
        ShowChoice(kCase, bit::kCase, a.caseKind);
        for (const Item popUp : {kBaseline, kKerning}) {
            const NumberItem& amount = NumberOf(popUp + 1);
            a.IsValid(amount.bits) ? ShowDirection(popUp, amount.Get(a)) : Show(popUp, 0);
        }
        ShowItem(window, kVertical, hostGlobals->doubleByteSystem);
    }

    void FillParagraphPage() const {
        for (int item = kFirstJustification; item <= kLastJustification; item++)
            Show(item, a.IsValid(bit::kJustification) &&
                           a.justification == item - kFirstJustification + kJustifyLeft);
        ShowJustificationFields();
        ShowChoice(kLeadingMode, bit::kLeading, a.leadingMode);
        ShowLeadingUnit();
    }

    void ShowJustificationFields() const {
        EnableItem(window, kMinLineWidth, a.justification != kJustifyFull);
        EnableItem(window, kLastLine, a.justification == kJustifyFull);
    }

    void ShowLeadingUnit() const {
        host->SetDialogItemText(window, kLeadingUnit,
                                LoadResString(a.leadingMode == kLeadingPoints ? kTextPoints : kTextPercent));
    }

    void LimitSpacing(Item first) const {
        const double least = NumberOf(first).Get(a), most = NumberOf(first + 2).Get(a);
        const auto limit = [&](int item, double from, double to) {
            host->SetDialogItemMinimum(window, item, from);
            host->SetDialogItemMaximum(window, item, to);
        };
        limit(first, 0, most);
        limit(first + 1, least, most);
        limit(first + 2, least, kMostPercent);
    }

    void TakeCheck(const CheckItem& check, uint8_t value) {
        a.*check.field = value;
        a.SetChanged(check.bits, value != kMixed);
        if (check.item >= kFirstFace && check.item <= kLastFace) Show(kPlain, 0);
        if ((check.item != kWidows && check.item != kOrphans) || value == kMixed) return;
        const int32_t lines = check.item + 1;
        EnableItem(window, lines, value);
        if (!value) return Show(lines, 0);
        Change(lines, NumberOf(lines).Get(a) != 0 ? NumberOf(lines).Get(a) : 2);
        SelectText(lines);
    }

    // An emptied field changes nothing; one out of range is for ValidateDialogEntries to tell of.
    bool TakeNumber(const NumberItem& number, double value) {
        const int32_t item = number.item;
        if (ItemText(window, item).empty() || value < number.least || value > number.most) return false;
        if (item == kDropCapLines) return TakeDropCapLines(value), true;
        const bool isSigned = item == kBaselineAmount || item == kKerningAmount;
        const bool isNegative = isSigned && int(host->GetDialogItemValue(window, item - 1)) == kNegative;
        number.Set(a, isNegative ? -value : value);
        if (item == kKerningAmount) LimitKerning(isNegative);
        if (item == kDropCapChars && (value == 0 || host->GetDialogItemValue(window, kDropCapLines) < 2))
            Change(kDropCapLines, value == 0 ? 0 : 2);
        if (item >= kLetterSpacing && item < kWidows)
            TakeSpacing(item < kWordSpacing ? kLetterSpacing : kWordSpacing, item);
        return true;
    }

    // A drop capital is never one line high: that is the step between none and two.
    void TakeDropCapLines(double lines) {
        const bool wasOn = host->GetDialogItemValue(window, kDropCapChars) > 0;
        if (lines == 1) lines = wasOn ? 0 : 2;
        if (lines == 0 || !wasOn) Change(kDropCapChars, lines != 0);
        Change(kDropCapLines, lines);
    }

    // The desired spacing keeps between the two others.
    void TakeSpacing(Item first, int32_t item) {
        LimitSpacing(first);
        const NumberItem& desired = NumberOf(first + 1);
        double value = desired.Get(a);
        if (item != first + 2) value = std::max(value, NumberOf(first).Get(a));
        if (item != first) value = std::min(value, NumberOf(first + 2).Get(a));
        if (value == desired.Get(a)) return;
        item == desired.item ? desired.Set(a, value) : Change(desired.item, value);
    }

    void TakeDirection(Item popUp, Direction direction, double usual) {
        const NumberItem& number = NumberOf(popUp + 1);
        const bool isKnown = a.IsValid(number.bits) || a.IsChanged(number.bits);
        const double amount = isKnown && number.Get(a) != 0 ? std::abs(number.Get(a)) : usual;
        number.Set(a, direction == kNeither ? 0 : direction == kNegative ? -amount : amount);
        ShowDirection(popUp, number.Get(a));
        if (direction != kNeither)
            host->SelectDialogItemText(window, number.item, 0, popUp == kBaseline ? -1 : 0);
    }

    void TakeLeadingMode(LeadingMode mode) {
        const bool isOther = std::exchange(a.leadingMode, mode) != mode;
        a.SetChanged(bit::kLeading);
        ShowLeadingUnit();
        if (!isOther) return;
        Change(kLeading, mode == kLeadingPoints ? LeadingFromLine(a) : 100);
        SelectText(kLeading);
    }

    const HWND window;
    Attributes& a;
};

void AddPopUp(HWND window, Item item, int32_t firstText, int32_t count) {
    host->AddPopUpMenuItem(window, item, moduleInstance, firstText, firstText + count - 1);
}

void DeclareCharacterPage(HWND window) {
    host->AddComboBoxItem(window, kFont, moduleInstance, 0, 0, 0, 0);
    AddFontNames(window, kFont);
    host->AddComboBoxItem(window, kSize, moduleInstance, kTextFirstSize, kTextLastSize, 1, kLargestSize);
    host->AddIconItem(window, kPlain);
    SetItemPictures(window, kPlain, kPlainPicture, kMixedPlainPicture);
    AddPopUp(window, kCase, kTextFirstCase, kCaseSmallCaps);
    AddPopUp(window, kBaseline, kTextFirstBaseline, kPositive);
    AddPopUp(window, kKerning, kTextFirstKerning, kPositive);
    host->AddBitmapItem(window, kScaleHPicture, moduleInstance, 1227);
    host->AddBitmapItem(window, kScaleVPicture, moduleInstance, 1226);
}

void DeclareParagraphPage(HWND window) {
    for (int i = 0; i <= kLastJustification - kFirstJustification; i++) {
        host->AddRadioButtonItem(window, kFirstJustification + i);
        SetItemPictures(window, kFirstJustification + i, kFirstJustificationPicture + 2 * i,
                        kFirstMixedJustificationPicture + i);
    }
    host->GroupRadioButtons(window, kFirstJustification, kLastJustification);
    AddPopUp(window, kLeadingMode, kTextFirstLeadingMode, kLeadingPoints);
}
} // namespace

void SetItemPictures(HWND window, int32_t item, int32_t normal, int32_t mixed) {
    const auto set = [&](UINT message, int32_t picture) {
        SendDlgItemMessageA(window, item, message, WPARAM(moduleInstance.Number()), picture);
    };
    set(kItemSetBitmap, normal);
    set(kItemSetPressedBitmap, normal == kUnlockedPicture ? kLockedPicture : normal + 1);
    if (mixed) set(kItemSetMixedBitmap, mixed);
}

void DeclarePageItems(HWND window, PalettePage page) {
    for (const CheckItem& check : kChecks) {
        if (check.page != page) continue;
        (check.picture ? host->AddIconItem : host->AddCheckBoxItem)(window, check.item);
        if (check.picture) SetItemPictures(window, check.item, check.picture, check.mixedPicture);
    }
    for (const NumberItem& number : kNumbers) {
        const DialogItemSpec spec{
            number.item, number.kind,    number.least * kFixedOne, number.most * kFixedOne,
            kFixedOne,   number.decimals};
        if (number.page == page) host->AddNumberItem(window, &spec);
    }
    if (page == kCharacterPage) DeclareCharacterPage(window);
    if (page == kParagraphPage) DeclareParagraphPage(window);
}

void FillPalettePage(const TypeAttributes& attributes, HWND window, PalettePage page) {
    TypeAttributes shown = attributes;
    Page(window, shown).Fill(page);
}

bool TakePageItem(HWND window, int32_t item) {
    return Page(window, GetCurrentTypeAttributes()).Take(item);
}
