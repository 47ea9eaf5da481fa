// The clear text encoding: a name, its parameters, and a semicolon or slash.
#include "Platform/GraphicsFilters/Cgm/Elements.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace filters::cgm {
namespace {
class ClearText : public Elements {
public:
    explicit ClearText(std::string_view file) : rest(file), fileSize(file.size()) {}

    bool Next() override {
        while (!name.empty() && HasMore()) IsQuote(rest.front()) ? String() : Word();
        while (!HasMore() && !rest.empty()) rest.remove_prefix(1);
        if (rest.empty()) return false;
        name = Word();
        if (name.empty()) ThrowDamaged();
        return IsWhole() || name == "ENDMF";
    }

    bool IsBinary() const override { return false; }
    double FractionRead() const override { return 1 - double(rest.size()) / double(fileSize); }

    bool HasMore() override {
        for (;;) {
            Skip(rest.find_first_not_of(kSeparators));
            if (!rest.starts_with('%')) return !rest.empty() && rest.front() != ';' && rest.front() != '/';
            Skip(std::min(rest.find('%', 1), rest.size()) + 1); // a comment
        }
    }

    int32_t Signed(int) override { return int32_t(std::clamp<double>(Number(), INT32_MIN, INT32_MAX)); }
    uint32_t Unsigned(int) override { return uint32_t(std::clamp<double>(Number(), 0, UINT32_MAX)); }
    double Real(Precisions::Real) override { return Number(); }

    // A quotation mark within it is doubled.
    std::string String() override {
        if (!HasMore() || !IsQuote(rest.front())) ThrowDamaged();
        const char quote = rest.front();
        for (std::string text;; text += quote) {
            const size_t end = rest.find(quote, 1);
            if (end == std::string_view::npos) ThrowDamaged();
            text += rest.substr(1, end - 1);
            Skip(end + 1);
            if (!rest.starts_with(quote)) return text;
        }
    }

    int Choice(std::initializer_list<std::string_view> names) override {
        return int(std::ranges::find(names, Word()) - names.begin());
    }

private:
    static constexpr std::string_view kSeparators = " \t\r\n\f\v,()";
    static bool IsQuote(char c) { return c == '\'' || c == '"'; }

    // Whether the file has the end of the element, outside of texts and comments.
    bool IsWhole() const {
        for (size_t at = 0;; ++at) {
            at = rest.find_first_of(";/'\"%", at);
            if (at == std::string_view::npos) return false;
            if (rest[at] == ';' || rest[at] == '/') return true;
            at = rest.find(rest[at], at + 1);
            if (at == std::string_view::npos) return false;
        }
    }

    void Skip(size_t count) { rest.remove_prefix(std::min(count, rest.size())); }

    // In capitals, and without the characters that only make it easier to read.
    std::string Word() {
        if (!HasMore()) ThrowDamaged();
        std::string word;
        const std::string_view written = rest.substr(0, rest.find_first_of(" \t\r\n\f\v,();/%'\""));
        for (const char c : written)
            if (c != '_' && c != '$') word += char(std::toupper(uint8_t(c)));
        Skip(written.size());
        return word;
    }

    // Whole ones may name their base: 16#FF.
    double Number() {
        const std::string word = Word();
        const char *first = word.data() + word.starts_with('+'), *last = word.data() + word.size();
        double value = 0;
        const auto [next, error] = std::from_chars(first, last, value);
        if (error != std::errc() || !std::isfinite(value)) ThrowDamaged();
        if (next == last) return value;
        int64_t whole = 0;
        if (*next != '#' || std::abs(value) < 2 || std::abs(value) > 16 ||
            std::from_chars(next + 1, last, whole, int(std::abs(value))).ptr != last)
            ThrowDamaged();
        return std::copysign(double(whole), value);
    }

    std::string_view rest;
    size_t fileSize;
};
} // namespace

std::unique_ptr<Elements> ClearTextElements(std::string_view file) {
    return std::make_unique<ClearText>(file);
}

} // namespace filters::cgm
