// The files that Windows keeps of a PostScript font, made from the font itself: Debian has no metrics files,
// and OpenType fonts have no program of that kind.
#pragma once

#include <string>

namespace gdi {
struct InstalledFont;

// Whether its file is a Type 1 program that goes by the standard encoding, as texts are drawn here.
bool HasStandardProgram(const InstalledFont& font);

// The clear part of a program, which tells names and measures.
std::string MakeProgramHeader(const InstalledFont& font);

// A PFM file for the codes of Western texts; empty for a font without letters. The PostScript name is left to
// the program.
std::string MakeMetricsFile(const InstalledFont& font);

} // namespace gdi
