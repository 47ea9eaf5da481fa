// The installed fonts, as far as filters choose among them and fit text with them.
#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

namespace filters {

struct Face {
    std::string family = "Arial";
    bool isBold = false, isItalic = false;

    // As the importer understands it.
    std::string FullName() const;
    friend auto operator<=>(const Face&, const Face&) = default;
};

constexpr const char* kFontsReplaced = "fonts that aren't installed are replaced";

class Faces {
public:
    // What is known of a font besides its name, for the choice of another one.
    struct Looks {
        bool hasSerifs, isMonospaced, isBold, isItalic;
    };
    struct Choice {
        Face face;
        bool isSubstitute;
    };
    Choice Choose(std::string_view postScriptName, Looks looks = {});

    // Of characters of code page 1252, at the size 1.
    double Measure(const Face& face, std::string_view characters);

private:
    std::vector<std::string> installed;
    std::map<Face, std::array<double, 256>> widths;
};

// The characters of code page 1252 that stand for one of Unicode; none when there are none.
std::string WesternCharacters(char32_t character);

} // namespace filters
