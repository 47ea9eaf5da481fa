#include "Platform/GraphicsFilters/Pdf/Comments.h"

#include <algorithm>
#include <charconv>

namespace filters {

std::string_view CommentOf(std::string_view file, std::string_view name) {
    constexpr std::string_view kLineEnds = "\r\n";
    for (size_t at = file.find(name); at != std::string_view::npos; at = file.find(name, at + 1)) {
        if (at > 0 && kLineEnds.find(file[at - 1]) == std::string_view::npos) continue;
        std::string_view line = file.substr(at + name.size());
        line = line.substr(0, line.find_first_of(kLineEnds));
        return line.substr(std::min(line.find_first_not_of(' '), line.size()));
    }
    return {};
}

std::string_view WithoutPlates(std::string_view file) {
    constexpr std::string_view kPlate = "%%PlateFile:";
    const std::string_view header = file.substr(0, file.find("%%EndComments"));
    size_t end = file.size();
    for (size_t at = header.find(kPlate); at != std::string_view::npos; at = header.find(kPlate, at + 1)) {
        const std::string_view line = header.substr(at, header.find_first_of("\r\n", at + 1) - at);
        const std::string_view place = line.substr(std::min(line.find(" #"), line.size() - 2) + 2);
        size_t start = 0;
        std::from_chars(place.data(), place.data() + place.size(), start);
        if (start > header.size()) end = std::min(end, start);
    }
    return file.substr(0, end);
}

bool IsLandscape(std::string_view file) {
    constexpr std::string_view kOrientation = "%%Orientation:";
    if (file.substr(0, file.find_first_of("\r\n")).find("EPSF") != std::string_view::npos) return false;
    const std::string_view value = CommentOf(file.substr(0, file.find("%%EndComments")), kOrientation);
    if (!value.starts_with("(atend)")) return value.starts_with("Landscape");
    const size_t trailer = file.rfind("%%Trailer");
    return trailer != std::string_view::npos &&
           CommentOf(file.substr(trailer), kOrientation).starts_with("Landscape");
}

} // namespace filters
