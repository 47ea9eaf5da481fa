// The fonts that are installed, and the file behind a face name.
#pragma once

#include "Platform/Windows/Gdi/Fonts.h"
#include <string>
#include <vector>

struct FT_FaceRec_;
struct FT_LibraryRec_;

namespace gdi {

// One style of a family.
struct InstalledFont {
    std::string family, style, path;
    int index; // in its file
    int weight;
    bool italic;
    bool fixedPitch;
    int choice = 0; // of several files with the same style the lowest one is taken
};
const std::vector<InstalledFont>& InstalledFonts();

// A face that programs ask for, as the program sees it and as it is here.
struct FaceName {
    std::string name;   // what GetTextFace answers
    std::string family; // what is drawn
    BYTE pitchAndFamily;
};
// Faces of Windows have others of the same measures in their place; an unknown name gets one of its kind.
FaceName FindFace(const LOGFONTA& font);
// All that there are, each once.
std::vector<FaceName> ListFaces();

// The style of a family that comes closest. Ends the program when no font is installed at all.
const InstalledFont& FindStyle(const std::string& family, int weight, bool italic);
// The same without a place among InstalledFonts(). The fonts that stand for those of Windows are looked for
// where their package has them, since to list all that are installed takes longer than to convert a small
// file.
const InstalledFont& FindDrawnFont(const std::string& family, int weight, bool italic);

// With the style's name unless that is the regular one.
std::string FullNameOf(const FaceName& face, const InstalledFont& font);

FT_LibraryRec_* FontLibrary();
// Stays open.
FT_FaceRec_* OpenFont(const InstalledFont& font);

} // namespace gdi
