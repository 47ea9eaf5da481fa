#include "Platform/GraphicsFilters/Pdf/Looks.h"

#include "Platform/GraphicsFilters/Pdf/Outlines.h"

#include <mupdf/fitz.h>

namespace filters {
namespace {
constexpr const char *kSans = "Arial", *kSerif = "Times New Roman", *kMono = "Courier New";

// The sum of what `measure` finds for each letter and its like in a face.
template <class Measure>
double Sum(const Specimens& letters, const Face& face, Faces& faces, Measure measure) {
    Letters& others = faces.LettersOf(face);
    double sum = 0;
    for (const auto& [character, letter] : letters)
        sum += measure(letter.outline, others.OutlineOf(character));
    return sum;
}

// Letters that have one width elsewhere don't say it: b, d, h, n and p.
bool IsTypewriter(const Specimens& letters, Faces& faces) {
    constexpr double kSame = 0.002, kOther = 0.15;
    Letters& others = faces.LettersOf({kSans});
    const auto spread = [&](auto widthOf) {
        double least = INFINITY, most = 0;
        for (const auto& each : letters) {
            least = std::min(least, widthOf(each));
            most = std::max(most, widthOf(each));
        }
        return most - least;
    };
    return spread([](const auto& each) { return each.second.advance; }) < kSame &&
           spread([&](const auto& each) { return others.WidthOf(each.first); }) > kOther;
}

// Whichever family the letters are liker to. Some hardly differ, such as figures: then the file's word
// counts.
bool HasSerifs(const Specimens& letters, const Faces::Looks& looks, Faces& faces) {
    constexpr double kHardly = 0.03;
    const auto likeness = [&](const char* family) {
        return Sum(letters, {family, looks.isBold, looks.isItalic}, faces, Likeness) / double(letters.size());
    };
    return likeness(kSerif) - likeness(kSans) > (looks.hasSerifs ? -kHardly : kHardly);
}
} // namespace

Faces::Looks LooksOf(const Specimens& letters, Faces::Looks known, Faces& faces) {
    constexpr double kUpright = 0.08;                 // italics lean by 0.13 to 0.2
    constexpr double kBold = 1.2, kPlainlyBold = 1.5; // beside usual stems
    constexpr size_t kFew = 4;                        // letters, which say little
    Faces::Looks looks = known;
    looks.isMonospaced |= IsTypewriter(letters, faces);
    const double lean = Sum(letters, {kSerif}, faces, [](const Path& letter, const Path& upright) {
        return LeanOf(letter) - LeanOf(upright);
    });
    looks.isItalic |= lean > kUpright * double(letters.size());
    looks.hasSerifs = HasSerifs(letters, looks, faces);
    const char* const family = looks.isMonospaced ? kMono : looks.hasSerifs ? kSerif : kSans;
    const double stems =
        Sum(letters, {family}, faces, [](const Path& letter, const Path&) { return StemOf(letter); });
    const double usual = Sum(letters, {family, false, looks.isItalic}, faces,
                             [](const Path&, const Path& other) { return StemOf(other); });
    looks.isBold |= stems > (letters.size() < kFew ? kPlainlyBold : kBold) * usual;
    return looks;
}

bool HasSmallCapitals(const Specimens& letters, const Face& face, Faces& faces) {
    constexpr std::u16string_view kTelling = u"abdefghijkmnqrt"; // with other forms than their capitals
    constexpr double kPlainlyMore = 0.1;
    Letters& others = faces.LettersOf(face);
    double difference = 0;
    int count = 0;
    for (const char16_t small : kTelling) {
        const auto letter = letters.find(small);
        if (letter == letters.end()) continue;
        const auto like = [&](int character) {
            return Likeness(letter->second.outline, others.OutlineOf(char16_t(character)));
        };
        difference += like(fz_toupper(small)) - like(small);
        ++count;
    }
    return count > 1 && difference > kPlainlyMore * count; // one letter alone may look like its capital
}

double HeightBeside(const Specimens& letters, const Face& face, Faces& faces) {
    double height = 0;
    const double others = Sum(letters, face, faces, [&](const Path& letter, const Path& other) {
        height += letter.Bounds().Height();
        return other.Bounds().Height();
    });
    return others > 0 ? height / others : 1;
}

} // namespace filters
