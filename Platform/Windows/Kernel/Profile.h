// A settings file: [section] lines, and under each its name=value lines.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace kernel {

class Profile {
public:
    // One of the user's own settings; a missing file is an empty one.
    explicit Profile(const char* file);

    std::optional<std::string> Value(std::string_view section, std::string_view name) const;
    std::vector<std::string> Sections() const;

private:
    struct Range {
        size_t begin, end; // the lines under a section's head
    };
    std::optional<Range> Find(std::string_view section) const;

    std::vector<std::string> lines;
};

} // namespace kernel
