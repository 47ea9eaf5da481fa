#include "Platform/GraphicsFilters/Pdf/Comments.h"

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
