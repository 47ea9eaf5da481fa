// A settings file in memory: its lines are kept as they stand, so that writing one value changes nothing
// else.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace kernel {

class Profile {
public:
    // A file without a folder lies with the user's own settings. A missing file is an empty one.
    explicit Profile(const char* file);

    std::optional<std::string> Value(std::string_view section, std::string_view name) const;
    std::vector<std::string> Sections() const;
    std::vector<std::string> Names(std::string_view section) const;

    // No value removes the line; no name removes the section.
    void Set(std::string_view section, const char* name, const char* value);
    bool Save() const;

private:
    struct Range {
        size_t begin, end; // the lines under a section's head
    };
    std::optional<Range> Find(std::string_view section) const;

    std::string path;
    std::vector<std::string> lines;
};

} // namespace kernel
