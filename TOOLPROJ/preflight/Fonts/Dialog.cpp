// Font Matching: a row for each missing font, with the one that is to take its place.
#include "Platform/Windows/User.h"
#include "TOOLPROJ/preflight/Fonts/Similarity.h"
#include "TOOLPROJ/preflight/Fonts/Usage.h"
#include "TOOLPROJ/preflight/Module/Checks.h"

#include <algorithm>

namespace {
constexpr int16_t kFontDialog = 140;
enum Item : int32_t {
    kListItem = 102,
    kNameItem = 105,
    kCountItem = 110,
    kClearItem,
    kPermanentItem,
    kChoiceItem = 200
};
enum TextId : int32_t {
    kTextNoSimilarFont = 21,
    kTextUserMapping,
    kTextTitle = 50,
    kTextSelectedFonts = 52,
    kHostTextSame = 13701,
    kHostTextVerySimilar,
    kHostTextSimilar,
    kHostTextSomewhatSimilar,
    kHostTextNotSimilar,
};
constexpr int32_t kRowWidth = 279, kRowHeight = 16, kSampleHeight = 12;
constexpr LONG kMostBelow = 4; // the base line; fonts for formulas reach far below theirs
constexpr size_t kProposalEntry = 1, kFirstFontEntry = 2; // of the combo box
constexpr char kFarEastFont[] = "\x82\x6c\x82\x72\x20\x96\xbe\x92\xa9";

// Fonts are places among the installed ones.
struct MissingFontEntry {
    MissingFont font;
    std::optional<Proposal> bestMatch;
    size_t substitute;
    bool userChosen = false, isSelected = false;
};

struct Matching {
    std::optional<size_t> FindComboEntry(const std::string& name) const {
        const auto found = std::ranges::find(installed, name, &FontName::name);
        return found == installed.end() ? std::nullopt : std::optional(size_t(found - installed.begin()));
    }
    void GiveBackProposal(MissingFontEntry& row) const {
        row.substitute = row.bestMatch           ? row.bestMatch->font
                         : row.font.isDoubleByte ? defaultFarEastFont
                                                 : defaultFont;
        row.userChosen = false;
    }

    std::vector<FontName> installed = InstalledFontNames();
    size_t defaultFont = 0, defaultFarEastFont = 0;
    std::vector<MissingFontEntry> rows;
};

struct LengthPrefixed {
    explicit LengthPrefixed(const std::string& text) {
        bytes[0] = uint8_t(text.copy(reinterpret_cast<char*>(bytes + 1), sizeof DocumentFont::name - 1));
    }
    PascalString bytes = {};
};

void Propose(Matching& matching, const std::vector<MissingFont>& missing) {
    PascalString first;
    host->GetFontName(1, first);
    matching.defaultFont = matching.FindComboEntry(TextOf(first, sizeof first))
                               .value_or(matching.FindComboEntry("Arial").value_or(0));
    matching.defaultFarEastFont = matching.FindComboEntry(kFarEastFont).value_or(matching.defaultFont);
    for (const MissingFont& font : missing) {
        matching.rows.push_back({font, FindSimilarFont(font.name, font.numbers[0], matching.installed), 0});
        matching.GiveBackProposal(matching.rows.back());
    }
}

std::string ProposalText(const Matching& matching, const std::optional<Proposal>& proposal) {
    if (!proposal) return LoadResString(kTextNoSimilarFont).GetResString();
    const int32_t score = proposal->score;
    const TextId note = score == kScoreOfMapping ? kTextUserMapping
                        : score == 0             ? kHostTextSame
                        : score < 20             ? kHostTextVerySimilar
                        : score < 100            ? kHostTextSimilar
                        : score < 500            ? kHostTextSomewhatSimilar
                                                 : kHostTextNotSimilar;
    return matching.installed[proposal->font].name + "  (" + LoadResString(note).GetResString() + ")";
}

void ShowRowDetails(HWND dialog, const Matching& matching, const MissingFontEntry& row) {
    if (std::ranges::count(matching.rows, true, &MissingFontEntry::isSelected) > 1) {
        host->SetDialogItemValue(dialog, kChoiceItem, 0);
        return host->SetDialogItemText(dialog, kNameItem, LoadResString(kTextSelectedFonts));
    }
    const std::string proposal = ProposalText(matching, row.bestMatch);
    SendDlgItemMessageA(dialog, kChoiceItem, kItemReplaceFirst, 0,
                        reinterpret_cast<LPARAM>(proposal.c_str()));
    host->SetDialogItemValue(dialog, kChoiceItem,
                             double(row.userChosen ? row.substitute + kFirstFontEntry : kProposalEntry));
    host->SetDialogItemText(dialog, kNameItem, row.font.name.c_str());
}

// Counted from 1. The host's list isn't told, since it would invert the rows, which are drawn as selected
// here.
void SelectRow(HWND dialog, Matching& matching, int32_t number, bool extends) {
    MissingFontEntry& row = matching.rows[size_t(number - 1)];
    if (!extends)
        for (MissingFontEntry& other : matching.rows) other.isSelected = false;
    row.isSelected = true;
    host->InvalidateDialogItem(dialog, kListItem);
    ShowRowDetails(dialog, matching, row);
}

void OpenDialog(HWND dialog, Matching& matching) {
    host->AddListItem(dialog, kListItem, nullptr, kRowWidth, kRowHeight, int32_t(matching.rows.size()));
    host->AddComboBoxItem(dialog, kChoiceItem, moduleInstance, 0, 0, 0, 0);
    host->AddButtonItem(dialog, kClearItem);
    host->AddCheckBoxItem(dialog, kPermanentItem);
    host->AddDialogItemEntry(dialog, kChoiceItem, " ");
    for (const FontName& font : matching.installed)
        host->AddDialogItemEntry(dialog, kChoiceItem, font.name.c_str());
    host->SetDialogItemText(dialog, kCountItem, std::to_string(matching.rows.size()).c_str());
    SelectRow(dialog, matching, 1, false);
}

// A name may also be typed; one that no font has changes nothing.
void TakeChoice(HWND dialog, Matching& matching) {
    char text[256];
    host->GetDialogItemText(dialog, kChoiceItem, text, sizeof text);
    const std::optional<size_t> font = matching.FindComboEntry(text);
    if (!font && size_t(host->GetDialogItemValue(dialog, kChoiceItem)) != kProposalEntry) return;
    for (MissingFontEntry& row : matching.rows) {
        if (!row.isSelected) continue;
        matching.GiveBackProposal(row);
        row.substitute = font.value_or(row.substitute);
        row.userChosen = font.has_value();
    }
    host->InvalidateDialogItem(dialog, kListItem);
}

void ClearChanges(HWND dialog, Matching& matching) {
    for (MissingFontEntry& row : matching.rows) matching.GiveBackProposal(row);
    SelectRow(dialog, matching, 1, false);
}

// Its name tells which letters the text's bytes are, so it isn't always the one that was chosen.
void KeepShownFont(int16_t font) {
    PascalString shown = {};
    host->GetFontName(font, shown);
    DocumentFont& entry = *FontEntry(font);
    host->MoveBytes(shown, entry.name, sizeof entry.name);
    entry.flags &= ~kFontMissing;
    host->UpdateFontEntry(&entry, true);
}

void ApplySubstitutions(const Matching& matching, bool makesPermanent) {
    for (const MissingFontEntry& row : matching.rows) {
        const std::string& substitute = matching.installed[row.substitute].name;
        const LengthPrefixed name(substitute);
        if (row.userChosen) StoreFontMapping(row.font.name, substitute);
        for (const int16_t font : row.font.numbers) {
            host->MapDocumentFont(font, name.bytes);
            if (makesPermanent) KeepShownFont(font);
        }
    }
}

LOGFONTA BuildLogFont(const FontName& font) {
    LOGFONTA described{};
    described.lfHeight = -kSampleHeight;
    described.lfWeight = FW_NORMAL;
    described.lfCharSet = font.characterSet;
    described.lfQuality = DRAFT_QUALITY;
    font.name.copy(described.lfFaceName, sizeof described.lfFaceName - 1);
    return described;
}

// In its own font when that is given.
void DrawFontName(HDC dc, RECT place, const std::string& name, const FontName* own, bool isSelected) {
    if (isSelected) FillRect(dc, &place, HBRUSH(GetStockObject(LTGRAY_BRUSH)));
    const LOGFONTA described = own ? BuildLogFont(*own) : LOGFONTA{};
    const HFONT font = own ? CreateFontIndirectA(&described) : HFONT();
    const int saved = SaveDC(dc);
    SelectObject(dc, own ? font : host->GetDialogFont());
    SetBkMode(dc, TRANSPARENT);
    SetTextAlign(dc, TA_BASELINE);
    TEXTMETRICA metrics;
    GetTextMetricsA(dc, &metrics);
    const LONG below = std::min<LONG>(metrics.tmDescent, kMostBelow);
    place.right -= 3;
    ExtTextOutA(dc, place.left + 4, place.bottom - below - 1, ETO_CLIPPED, &place, name.data(),
                UINT(name.size()), nullptr);
    RestoreDC(dc, saved);
    if (font) DeleteObject(font);
}

void DrawFontRow(const DialogDrawing& drawing, const Matching& matching) {
    const MissingFontEntry& row = matching.rows[size_t(drawing.cell - 1)];
    const FontName& substitute = matching.installed[row.substitute];
    const auto [top, left, bottom, right] = drawing.bounds;
    const auto middle = int16_t((left + right) / 2);
    DrawFontName(drawing.dc, {left, top, middle, bottom}, row.font.name, nullptr, row.isSelected);
    DrawFontName(drawing.dc, {middle, top, right, bottom}, substitute.name, &substitute, row.isSelected);
    const ShortRect line{int16_t(top - 2), middle, int16_t(bottom + 2), int16_t(middle + 1)};
    constexpr RGBColor kGrey{100 * 257, 100 * 257, 100 * 257};
    host->FillRectangle(drawing.dc, &line, &kGrey, kColorGiven);
}

bool TakeItem(HWND dialog, int32_t item, Matching& matching) {
    if (item == kChoiceItem) TakeChoice(dialog, matching);
    if (item == kClearItem) ClearChanges(dialog, matching);
    if (item == kOKItem) ApplySubstitutions(matching, host->GetDialogItemValue(dialog, kPermanentItem) != 0);
    return item != kOKItem && item != kCancelItem;
}

uint8_t FontDialogProc(HWND dialog, int32_t item, uint32_t message, void* data) {
    auto& matching = *static_cast<Matching*>(host->GetDialogUserData(dialog));
    if (message == kMsgDialogItemHit || message == kMsgDialogItemChanged)
        return TakeItem(dialog, item, matching);
    if (message == kMsgDialogInit) {
        OpenDialog(dialog, matching);
    } else if (message == kMsgDialogCellClick) {
        const auto& click = *static_cast<DialogCell*>(data);
        SelectRow(dialog, matching, click.cell,
                  click.modifiers == kControlKey || click.modifiers & kConstrainKey);
    } else if (message == kMsgDialogDrawCell) {
        DrawFontRow(*static_cast<DialogDrawing*>(data), matching);
    } else {
        return 0;
    }
    return 1;
}
} // namespace

bool RunFontCheck() {
    const std::vector<MissingFont> missing = CollectMissingFonts();
    if (missing.empty()) return true;
    Matching matching;
    if (matching.installed.empty()) return true;
    Propose(matching, missing);
    return RunCheckDialog(kFontDialog, FontDialogProc, &matching, kTextTitle);
}
