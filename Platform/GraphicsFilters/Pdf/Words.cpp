#include "Platform/GraphicsFilters/Pdf/Words.h"

#include <span>

namespace filters {
namespace {
// All in ems.
constexpr double kSameLine = 0.02;
constexpr double kLeastBlank = 0.17, kMostBlank = 0.8; // gaps that are a blank
constexpr double kMostKerning = 0.25;
constexpr double kMostDrift = 0.06; // of a word from its place, where the line is better begun anew

// Without the letters that mark a part of a font.
std::string_view NameOf(fz_context* context, fz_font* font) {
    constexpr size_t kSubsetMark = 6;
    const std::string_view name = fz_font_name(context, font);
    return name.size() > kSubsetMark && name[kSubsetMark] == '+' ? name.substr(kSubsetMark + 1) : name;
}

Face FaceOf(fz_context* context, fz_font* font, Writer& writer) {
    const fz_font_flags_t& flags = *fz_font_flags(font);
    const auto [face, isSubstitute] =
        writer.faces.Choose(NameOf(context, font), {bool(flags.is_serif), bool(flags.is_mono),
                                                    bool(flags.is_bold), bool(flags.is_italic)});
    if (isSubstitute) writer.session.NoteLoss(kFontsReplaced);
    return face;
}

// Characters that follow each other on a base line, with where each word starts and ends.
struct Line {
    struct Word {
        size_t first, end; // characters, without the blank before
        double from, to;   // ems from the line's origin
    };
    Point origin;
    std::string characters;
    std::vector<Word> words;

    void Add(const std::string& more, double from, double to, bool followsBlank) {
        if (followsBlank) characters += ' ';
        if (words.empty() || followsBlank) words.push_back({characters.size(), 0, from, 0});
        characters += more;
        words.back().end = characters.size();
        words.back().to = to;
    }
};

class Typesetter {
public:
    Typesetter(Face face, Point along, Point up, const StreamColour& colour, Faces& faces,
               std::vector<Text>& texts)
        : face(std::move(face)), along(along), up(up), colour(colour), faces(faces), texts(texts) {}

    void AddBlank() { hasBlank = true; }

    void Add(Point place, const std::string& characters, double advance) {
        const Point offset = place - line.origin;
        const double from = offset.Across(up) / along.Across(up),
                     height = along.Across(offset) / along.Across(up);
        const double gap = line.words.empty() ? INFINITY : from - line.words.back().to;
        if (std::abs(height) <= kSameLine && gap >= -kMostKerning && gap <= kMostBlank) {
            line.Add(characters, from, from + advance, hasBlank || gap >= kLeastBlank);
        } else {
            Finish();
            line.origin = place;
            line.Add(characters, 0, advance, false);
        }
        hasBlank = false;
    }

    // The second letter of a ligature.
    void Append(const std::string& characters) {
        if (!line.words.empty()) line.Add(characters, 0, line.words.back().to, false);
    }

    // A line is one text as far as even spacing keeps its words in their places.
    void Finish() {
        for (std::span<const Line::Word> rest = line.words; !rest.empty();) {
            size_t count = std::min(rest.size(), kMostWords);
            while (count > 1 && Drifts(rest.first(count))) --count;
            AddText(rest.first(count));
            rest = rest.subspan(count);
        }
        line = {};
    }

private:
    static constexpr size_t kMostWords = 60;

    std::string_view Characters(size_t first, size_t end) const {
        return std::string_view(line.characters).substr(first, end - first);
    }

    // Stretched or spaced out, so that the host's font covers what the file's does.
    TextSpan Fitted(std::span<const Line::Word> words) const {
        constexpr double kLeastExpansion = 0.11; // the importer takes less for none
        const std::string_view characters = Characters(words.front().first, words.back().end);
        const double stretch = along.Length() / Size(), own = faces.Measure(face, characters);
        const double width = (words.back().to - words.front().from) * stretch;
        TextSpan span{std::string(characters), face, up.Length(), colour};
        if (std::abs(stretch - 1) > kLeastExpansion) span.expansion = stretch;
        if (own > 0 && width / own < span.expansion - kLeastExpansion && width / own < 1 - kLeastExpansion)
            span.expansion = std::max(width / own, kLeastExpansion);
        if (characters.size() > 1)
            span.spacing = (width - own * span.expansion) / double(characters.size() - 1);
        return span;
    }

    bool Drifts(std::span<const Line::Word> words) const {
        const TextSpan span = Fitted(words);
        double at = 0;
        for (size_t i = 1; i < words.size(); ++i) {
            const std::string_view passed = Characters(words[i - 1].first, words[i].first);
            at += faces.Measure(face, passed) * span.expansion + span.spacing * double(passed.size());
            if (std::abs(at - (words[i].from - words.front().from) * along.Length() / Size()) >
                kMostDrift * 3)
                return true;
        }
        return std::abs(span.spacing) > kMostDrift;
    }

    // Of leaning characters too.
    double Size() const { return std::abs(along.Across(up)) / along.Length(); }

    void AddText(std::span<const Line::Word> words) const {
        TextSpan span = Fitted(words);
        span.spacing *= Size() / up.Length();
        texts.push_back({line.origin + along * words.front().from, {span}, along, up});
    }

    const Face face;
    const Point along, up; // an em
    const StreamColour colour;
    Faces& faces;
    std::vector<Text>& texts;
    Line line;
    bool hasBlank = false;
};
} // namespace

Words WordsOf(fz_context* context, const fz_text_span& span, const fz_matrix& matrix,
              const StreamColour& colour, Writer& writer) {
    const fz_matrix em = fz_concat(span.trm, matrix);
    const Point along{em.a, em.b}, up{em.c, em.d};
    const bool isText =
        span.wmode == 0 && along.Across(up) < 0 && !fz_font_t3_procs(context, span.font); // not mirrored
    Words words;
    std::optional<Typesetter> typesetter;
    bool followsText = false;
    for (const fz_text_item& item : std::span(span.items, size_t(span.len))) {
        const std::string characters = isText ? WesternCharacters(char32_t(item.ucs)) : "";
        if (item.gid < 0) {
            if (followsText && typesetter) typesetter->Append(characters);
            continue;
        }
        followsText = !characters.empty() && characters != " ";
        if (characters.empty()) words.shapes.push_back(&item);
        if (typesetter && characters.empty()) typesetter->Finish();
        if (typesetter && characters == " ") typesetter->AddBlank();
        if (!followsText) continue;
        if (!typesetter)
            typesetter.emplace(FaceOf(context, span.font, writer), along, up, colour, writer.faces,
                               words.lines);
        float advance = 0;
        Guarded(context, [&] { advance = fz_advance_glyph(context, span.font, item.gid, 0); });
        typesetter->Add(Mapped(item.x, item.y, matrix), characters, advance);
    }
    if (typesetter) typesetter->Finish();
    return words;
}

} // namespace filters
