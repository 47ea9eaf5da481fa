#include "TOOLPROJ/kits/exportfilter/Support/FontFiles.h"

#include "Core/API/Drawing.h"
#include "Core/API/ZVTOOL.h"

#include <algorithm>
#include <initializer_list>

namespace {
constexpr int16_t kItalicFile = 1, kBoldFile = 2, kBoldItalicFile = 3;
}

FontFileRequest GetFontFileDescription() {
    const ViewSettings& settings = *hostGlobals->currentView->settings;
    PascalString name = {};
    host->GetFontName(settings.font, name);
    FontFileRequest description{};
    std::copy_n(name + 1, std::min<size_t>(name[0], sizeof description.name - 1), description.name);
    if (settings.textFace & kFaceBold) description.style |= kBoldFile;
    if (settings.textFace & kFaceItalic) description.style |= kItalicFile;
    return description;
}

bool FindFontFiles(FontFileRequest& description, char paths[2][260]) {
    if (!description.name[0]) return false;
    if (host->FindFontFile(&description, paths) == kNoError) return true;
    if (description.style) return false;
    for (const int16_t style : {kItalicFile, kBoldItalicFile, kBoldFile}) {
        description.style = style;
        if (host->FindFontFile(&description, paths) == kNoError) return true;
    }
    description.style = 0;
    return false;
}
