// The files behind PostScript fonts. What a font lacks of them is made of it.
#include "Platform/Windows/Gdi/FontFiles.h"
#include "Core/API/Files.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Windows/Gdi/PostScriptFonts.h"
#include "Platform/Windows/Kernel/Paths.h"

#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>

namespace fs = std::filesystem;

namespace {
class MadeFontFiles {
public:
    ~MadeFontFiles() {
        std::error_code ignored;
        if (!folder.empty()) fs::remove_all(folder, ignored);
    }

    // Its path; empty when it can't be made or written.
    std::string Get(const gdi::InstalledFont& font, const char* extension,
                    std::string (*make)(const gdi::InstalledFont&)) {
        if (folder.empty()) {
            folder = MakePassingFolder(TemporaryFolder());
            if (folder.empty()) return "";
        }
        const auto number = &font - gdi::InstalledFonts().data();
        const std::string path = folder + '/' + std::to_string(number) + extension;
        if (fs::exists(path)) return path;
        const std::string bytes = make(font);
        return !bytes.empty() && std::ofstream(path, std::ios::binary) << bytes << std::flush ? path : "";
    }

private:
    std::string folder;
};

std::string FindMetricsFile(const gdi::InstalledFont& font) {
    for (const char* extension : {".pfm", ".PFM"})
        if (const fs::path beside = fs::path(font.path).replace_extension(extension); fs::exists(beside))
            return beside;
    return State<MadeFontFiles>().Get(font, ".pfm", gdi::MakeMetricsFile);
}

// Letters are drawn by their characters, whatever codes the program has for them.
std::string FindProgramFile(const gdi::InstalledFont& font) {
    return gdi::HasFittingProgram(font) ? font.path
                                        : State<MadeFontFiles>().Get(font, ".pfa", gdi::MakeProgramHeader);
}

// Those of the style that is drawn. The bits of a request are 1 italic, 2 bold.
Status FindFontFile(const FontFileRequest* font, char paths[2][260]) {
    paths[0][0] = paths[1][0] = 0;
    const NamedFont* face = gdi::FindNamedFont({font->name, strnlen(font->name, sizeof font->name)});
    if (!face || face->isTrueType) return kFileNotFound;
    const gdi::InstalledFont& drawn =
        gdi::FindStyle(face->face, font->style & 2 ? FW_BOLD : FW_NORMAL, font->style & 1);
    const std::string found[] = {FindProgramFile(drawn), FindMetricsFile(drawn)};
    for (int i = 0; i < 2; i++)
        if (found[i].empty() || found[i].size() >= 260) return kFileNotFound;
    for (int i = 0; i < 2; i++) std::strcpy(paths[i], found[i].c_str());
    return kNoError;
}

uint8_t FontFilesAvailable() {
    return 1;
}
} // namespace

void BuildFontFiles(FontProcs& procs) {
    procs.FindFontFile = FindFontFile;
    procs.FontFilesAvailable = FontFilesAvailable;
}
