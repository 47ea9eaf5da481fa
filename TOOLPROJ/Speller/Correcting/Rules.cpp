#include "TOOLPROJ/Speller/Correcting/Rules.h"

#include "Platform/Windows/Gdi/CharacterSets.h"
#include "Platform/Windows/User.h"
#include "TOOLPROJ/Speller/Checking/Marks.h"
#include "TOOLPROJ/Speller/Checking/Scanner.h"
#include "TOOLPROJ/Speller/Checking/Seams.h"
#include "TOOLPROJ/Speller/Correcting/Replacements.h"
#include "TOOLPROJ/Speller/Correcting/Replacing.h"
#include "TOOLPROJ/Speller/Settings.h"
#include "TOOLPROJ/kits/dictionary/Letters.h"
#include "TOOLPROJ/kits/dictionary/TextLetters.h"

#include <algorithm>
#include <cstring>
#include <functional>

namespace {
using Correction = std::optional<std::string>;

constexpr size_t kLongestWord = 255;

bool IsAnyCapital(char c) {
    return LowerInText(c) != c;
}
bool IsAnySmall(char c) {
    return RaiseInText(c) != c;
}

std::string Capitalized(const std::string& word) {
    std::string lowered = Lowered(word);
    lowered[0] = Raise(lowered[0]);
    return lowered;
}

// The rules get words that aren't empty.
Correction ReplaceAsYouType(const std::string& word) {
    const Correction replacement = LookupReplacement(word);
    return replacement == "" ? std::nullopt : replacement;
}

Correction CorrectTwoCapitals(const std::string& word) {
    if (word.size() < 3 || !IsAnyCapital(word[0]) || !IsAnyCapital(word[1]) || !IsAnySmall(word[2]))
        return {};
    return std::string(word).replace(1, 1, 1, LowerInText(word[1]));
}

Correction CapitalizeDayName(const std::string& word) {
    if (!IsSmall(word[0])) return {};
    for (const char* day : {"sunday", "monday", "tuesday", "wednesday", "thursday", "friday", "saturday"})
        if (Lowered(word).find(day) != std::string::npos) return Capitalized(word);
    return {};
}

Correction CorrectCapsLock(const std::string& word) {
    constexpr int kToggledBits = 0xf;
    if (!(GetKeyState(VK_CAPITAL) & kToggledBits) || !IsSmall(word[0]) || HasSmallAfterInitial(word))
        return {};
    keybd_event(VK_CAPITAL, 0, KEYEVENTF_EXTENDEDKEY, 0);
    keybd_event(VK_CAPITAL, 0, KEYEVENTF_EXTENDEDKEY | KEYEVENTF_KEYUP, 0);
    return Capitalized(word);
}

// A word in quotes or before a comma is corrected like the word alone.
Correction CorrectWithSigns(const std::string& word,
                            const std::function<Correction(const std::string&)>& correct) {
    if (Correction whole = correct(word)) return whole;
    const std::string_view bare = WithoutSigns(word);
    if (bare.empty() || bare.size() == word.size()) return {};
    Correction correction = correct(std::string(bare));
    if (!correction) return {};
    const auto start = size_t(bare.data() - word.data());
    std::string_view after = std::string_view(word).substr(start + bare.size());
    if (correction->ends_with('.') && after.starts_with('.')) after.remove_prefix(1);
    return word.substr(0, start).append(*correction).append(after);
}

constexpr struct {
    uint8_t AutoCorrectOptions::*option;
    Correction (*correct)(const std::string& word);
} kRules[] = {{&AutoCorrectOptions::replaceAsYouType, ReplaceAsYouType},
              {&AutoCorrectOptions::twoInitialCapitals, CorrectTwoCapitals},
              {&AutoCorrectOptions::capitalizeDayNames, CapitalizeDayName},
              {&AutoCorrectOptions::correctCapsLock, CorrectCapsLock}};

Word GetWordAroundCaret(const TextRecord& text) {
    const std::string_view characters = CharactersIn(text);
    auto start = size_t(text.selectionStart), end = start;
    while (start > 0 && IsWordCharacter(characters[start - 1])) --start;
    while (end < characters.size() && IsWordCharacter(characters[end])) ++end;
    return {int32_t(start), int32_t(end - start), std::string(characters.substr(start, end - start))};
}

// The rules know neither the letters of other alphabets nor words with them.
bool CorrectWordAtCaret(Correction (*correct)(const std::string&)) {
    if (!EditedText()) return false;
    const Word word = GetWordAroundCaret(*EditedText());
    const bool isKnown = !word.letters.empty() && word.letters.size() <= kLongestWord &&
                         !IsForeign(word, CharactersIn(*EditedText()), CharacterSets(EditedObject()));
    const Correction correction = isKnown ? CorrectWithSigns(word.letters, correct) : std::nullopt;
    if (!correction) return false;
    host->SetTextSelection(word.start, word.start + word.length, EditedText());
    ReplaceSelectedWord(*correction, false);
    return true;
}

// German quotes end with the sign that English ones begin with.
constexpr std::string_view kSentenceEnds = ".!?\"'\x91\x92\x93\x94", kQuotes = kSentenceEnds.substr(3);

bool EndsSentence(std::string_view text) {
    const size_t last = text.find_last_not_of(kQuotes);
    return last != std::string_view::npos && IsOneOf(text[last], ".!?");
}

// A frame of a chain may go on in the middle of a sentence.
bool BeginsSentence(ObjectRef frame) {
    std::string_view before = CharactersBefore(frame);
    before = before.substr(0, before.find_last_not_of(' ') + 1);
    return before.empty() || before.ends_with('\r') || EndsSentence(before);
}

// In place: it is undone with the typing that it belongs to.
void CapitalizeSentenceStart(TextRecord& text) {
    const std::string_view characters = CharactersIn(text).substr(0, size_t(text.selectionEnd) + 1);
    const CharacterSets sets(EditedObject());
    // Japanese letters have no capitals, though their second bytes may look like letters that do.
    const auto beginsPair = [&](size_t at) { return gdi::IsLeadByte(characters[at], sets.At(int32_t(at))); };
    // Unlike the dot in an address or a number.
    const auto endsBefore = [&](size_t at) {
        return EndsSentence(characters.substr(0, at)) &&
               (at >= characters.size() || !IsWordCharacter(characters[at]));
    };
    // The end that was typed last is that of the sentence in question.
    size_t start = characters.substr(0, size_t(text.selectionEnd)).find_last_not_of(kSentenceEnds) + 1;
    while (start > 0 && characters[start - 1] != '\r' && !endsBefore(start)) --start;
    if (start == 0 && !BeginsSentence(EditedObject())) return;
    // One that begins with a number has no capital.
    while (start < characters.size() && !beginsPair(start) && !IsDigit(characters[start]) &&
           !IsLetterIn(sets.At(int32_t(start)), characters[start]))
        ++start;
    // Only the letters of the system's character set are known in both cases.
    if (start < characters.size() && !beginsPair(start) &&
        !IsForeignLetterIn(sets.At(int32_t(start)), characters[start]))
        text.characters[start] = RaiseInText(characters[start]);
}

bool GoesOnWithWord(uint8_t key) {
    if (IsWordCharacter(char(key))) return true;
    uint32_t common = 0;
    TextStyle typed;
    host->GetSelectionTextStyle(&common, &typed, EditedText());
    return IsForeignLetterIn(host->GetFontCharacterSet(typed.font), char(key));
}
} // namespace

void TextKeyTyped(TextKeyParams& params, const TextKeyEvent& event) {
    const uint8_t key = event.character;
    if (params.kind != kTextKeyCharacter || !EditedText()) return;
    if (key >= kKeyLeft && key <= kKeyDown) {
        if (!host->IsConstrainKeyDown()) MarkWordAtCaret(key);
        return;
    }
    if (key == 0 || key == kKeyBackspace || key == kKeyDelete || GoesOnWithWord(key)) return;
    // The key is about to replace what is selected; a correction would take the selection away.
    if (EditedText()->selectionStart != EditedText()->selectionEnd) return;
    MarkWordAtCaret(key);
    const AutoCorrectOptions options = ReadAutoCorrectOptions();
    for (const auto& [option, correct] : kRules)
        if (options.*option) params.changed = CorrectWordAtCaret(correct);
    if (options.capitalizeSentences && key == ' ' && EditedText()) CapitalizeSentenceStart(*EditedText());
}

int16_t AutoCorrectWord(char* word, char* out) {
    const size_t length = std::strlen(word);
    if (length == 0 || length > kLongestWord) return 0;
    const AutoCorrectOptions options = ReadAutoCorrectOptions();
    const auto correct = [&](std::string letters) {
        Correction correction = options.replaceAsYouType ? LookupReplacement(letters) : std::nullopt;
        if (!correction && options.twoInitialCapitals && letters.size() > 2 &&
            std::all_of(letters.begin(), letters.begin() + 3, IsLetter))
            correction = CorrectTwoCapitals(letters);
        if (!correction && options.capitalizeDayNames && IsSmall(letters[0])) {
            std::transform(word, word + length, word, Lower);
            letters = Lowered(letters);
            correction = CapitalizeDayName(letters);
        }
        return !correction && options.correctCapsLock ? CorrectCapsLock(letters) : correction;
    };
    const Correction correction = CorrectWithSigns(word, correct);
    if (correction) out[correction->copy(out, kLongestWord)] = 0;
    return correction.has_value();
}
