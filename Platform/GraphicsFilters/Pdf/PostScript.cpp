#include "Platform/GraphicsFilters/Pdf/PostScript.h"

#include "Platform/GraphicsFilters/Pdf/Comments.h"
#include "Platform/GraphicsFilters/Pdf/Illustrator.h"
#include "Platform/Windows/Kernel/Ghostscript.h"
#include "Platform/Windows/Kernel/Paths.h"

#include <algorithm>
#include <cctype>
#include <cerrno>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <thread>
#include <vector>

namespace fs = std::filesystem;
using namespace std::chrono_literals;

namespace filters {
namespace {
// Ghostscript is content with a program that ends anywhere. In one that was cut, the open picture or text
// takes this line for its own, or operands are left over.
constexpr const char* kLastLine = "\nsystemdict begin (Operands left: ) print count = flush end\n";
constexpr std::string_view kSaidByWhole = "Operands left: 0\n";
constexpr std::string_view kMissingFont = "Missing font: ";
constexpr const char* kTellsMissingFonts[] = {
    "-c", "$error /SubstituteFont {(Missing font: ) print dup =} put", "-f"};
constexpr const char* kTurnedPages = "-dAutoRotatePages=/PageByPage";
constexpr const char* kOptions[] = {"-sDEVICE=pdfwrite",
                                    "-dEPSCrop",
                                    "-dAutoRotatePages=/None",
                                    "-dAutoFilterColorImages=false",
                                    "-dAutoFilterGrayImages=false",
                                    "-dColorImageFilter=/FlateEncode",
                                    "-dGrayImageFilter=/FlateEncode",
                                    "-sOutputFile=out.pdf"};

class TemporaryFolder {
public:
    TemporaryFolder() {
        path = MakePassingFolder(::TemporaryFolder());
        if (path.empty()) throw Failure{kFilterCantOpen, "There is no room for temporary files."};
    }
    TemporaryFolder(const TemporaryFolder&) = delete;
    ~TemporaryFolder() {
        std::error_code ignored;
        fs::remove_all(path, ignored);
    }

    fs::path path;
};

// Small programs can be made to take hours.
std::chrono::seconds TimeFor(size_t programSize) {
    constexpr double kForAll = 8, kForByte = 30e-6;
    return std::chrono::seconds(int64_t(kForAll + kForByte * double(programSize)));
}

// Whether it went well.
bool RunGhostscript(const TemporaryFolder& folder, bool turnsPages, Session& session) {
    std::vector<const char*> options(std::begin(kOptions), std::end(kOptions));
    if (turnsPages) options.push_back(kTurnedPages); // the last one holds
    options.insert(options.end(), std::begin(kTellsMissingFonts), std::end(kTellsMissingFonts));
    Ghostscript program(folder.path.string(), options, TimeFor(session.Bytes().size()));
    if (const int error = program.StartError())
        throw Failure{kFilterCantOpen, std::string("PostScript files are read with Ghostscript, which ") +
                                           (error == ENOENT ? "isn't installed." : "can't be started now.")};
    while (!program.Result()) {
        if (program.WrittenBytes() > Ghostscript::kLargestOutput)
            throw Failure{kFilterDamagedFile,
                          "The PostScript program in the file writes more than a gigabyte."};
        session.Progress(0);
        std::this_thread::sleep_for(5ms);
    }
    if (program.TookTooLong())
        throw Failure{
            kFilterDamagedFile,
            "The PostScript program in the file takes far longer than a drawing of its size needs."};
    return *program.Result();
}

// The program may say anything and any amount of it.
std::vector<std::string> NamesSaid(const fs::path& said, std::string_view before, size_t longest) {
    std::string start(4096, 0), line;
    std::ifstream(said, std::ios::binary).read(start.data(), std::streamsize(start.size()));
    std::istringstream lines(start);
    std::vector<std::string> names;
    while (std::getline(lines, line))
        if (line.starts_with(before) && line.size() <= before.size() + longest &&
            std::all_of(line.begin() + ptrdiff_t(before.size()), line.end(),
                        [](uint8_t c) { return std::isgraph(c); }))
            names.push_back(line.substr(before.size()));
    return names;
}

void NoteWhatWasLeftOut(const fs::path& said, Session& session) {
    constexpr size_t kMostNames = 8, kLongestName = 20;
    std::vector<std::string> parts = NamesSaid(said, kLeftOut, kLongestName);
    if (parts.size() > kMostNames) parts.resize(kMostNames);
    std::string names;
    for (const std::string& name : parts) names += (names.empty() ? "" : ", ") + name;
    if (!names.empty()) session.NoteLoss("these parts of an Illustrator file are left out: " + names);
}

// A file with a preview begins by telling where the program in it lies.
std::string_view WithoutPreview(std::string_view file) {
    constexpr size_t kHeaderSize = 30;
    if (!file.starts_with("\xC5\xD0\xD3\xC6") || file.size() < kHeaderSize) return file;
    const auto number = [&](size_t at) {
        uint32_t value = 0;
        for (size_t i = 4; i > 0; --i) value = value << 8 | uint8_t(file[at + i - 1]);
        return value;
    };
    return number(4) < file.size() ? file.substr(number(4), number(8)) : file;
}

// Ghostscript sets the page's size as it reads the comments of an EPS file. A "grestore" too many, as some
// programs write, would take it back and clear the page, but for a "save" before.
size_t EndOfEpsfComments(std::string_view text) {
    const size_t end = text.find("%%EndComments");
    const bool isEpsf = text.substr(0, text.find_first_of("\r\n")).find(" EPSF-") != std::string_view::npos;
    return !isEpsf || end == std::string_view::npos ? 0
                                                    : std::min(text.find_first_of("\r\n", end), text.size());
}

// With nothing but comments behind it.
bool EndsWithTrailer(std::string_view text) {
    size_t line = text.rfind("\n%%Trailer");
    if (line == std::string_view::npos) return false;
    while (line != std::string_view::npos && text.substr(line).starts_with("\n%"))
        line = text.find('\n', line + 1);
    return line == std::string_view::npos;
}

// Some programs end their files with marks for PDF files that leave operands, and some leave Ghostscript.
bool IsWhole(std::string_view text, const fs::path& said) {
    std::string end(kSaidByWhole.size(), 0);
    std::ifstream(said, std::ios::binary)
        .seekg(-std::streamoff(end.size()), std::ios::end)
        .read(end.data(), std::streamsize(end.size()));
    if (end == kSaidByWhole) return true;
    const size_t last = text.find_last_not_of(std::string_view("\r\n\t \x04\0", 6));
    const std::string_view ending = text.substr(0, last + 1);
    if (ending.ends_with("%%EOF") || ending.ends_with("\nquit") || ending.ends_with("\nshowpage") ||
        EndsWithTrailer(ending))
        return true;
    const size_t binary = text.rfind("%%BeginBinary");
    return binary != std::string_view::npos && text.find("%%EndBinary", binary) != std::string_view::npos;
}
} // namespace

bool IsPostScript(std::string_view file) {
    return file.starts_with("%!") || file.substr(0, 1024).find("%PDF-") == std::string_view::npos;
}

WrittenPdf PdfOfPostScript(Session& session) {
    const TemporaryFolder folder;
    const std::string_view text = WithoutPlates(WithoutPreview(session.Text()));
    const std::string prolog = IllustratorProlog(text);
    const size_t comments = EndOfEpsfComments(text);
    if (!(std::ofstream(folder.path / Ghostscript::kProgram, std::ios::binary)
          << prolog << text.substr(0, comments) << (comments ? "\nsave pop" : "") << text.substr(comments)
          << kLastLine << std::flush))
        throw Failure{kFilterCantOpen, "There is no room for temporary files."};
    if (!RunGhostscript(folder, IsLandscape(text), session))
        throw Failure{kFilterDamagedFile, "The PostScript program in the file has an error."};
    if (!prolog.empty()) NoteWhatWasLeftOut(folder.path / Ghostscript::kSaid, session);
    if (!IsWhole(text, folder.path / Ghostscript::kSaid)) session.NoteLoss(kCutShort);
    std::ostringstream pdf;
    pdf << std::ifstream(folder.path / "out.pdf", std::ios::binary).rdbuf();
    constexpr size_t kLongestFont = 127;
    return {std::move(pdf).str(), NamesSaid(folder.path / Ghostscript::kSaid, kMissingFont, kLongestFont)};
}

} // namespace filters
