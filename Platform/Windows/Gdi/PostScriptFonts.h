// The files that Windows keeps of a PostScript font, made from the font itself: Debian has no metrics files,
// and OpenType fonts have no program of that kind.
#pragma once

#include <string>

namespace gdi {
struct InstalledFont;

// Whether its file is a Type 1 program with the encoding by which texts are drawn here: the standard one, or
// for signs its own.
bool HasFittingProgram(const InstalledFont& font);

// By which PostScript finds the face that is drawn: "C059-Roman" for "C059". Empty for one that another
// stands for.
std::string PostScriptNameOf(const std::string& family, bool isBold, bool isItalic);

// The clear part of a program, which tells names and measures.
std::string MakeProgramHeader(const InstalledFont& font);

// A PFM file for the codes of Western texts or of the font's signs; empty for a font without either. The
// PostScript name is left to the program.
std::string MakeMetricsFile(const InstalledFont& font);

} // namespace gdi
