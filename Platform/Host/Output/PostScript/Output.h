// The PostScript that a view writes instead of drawing. Its units are the view's pixels, from the top left.
#pragma once

#include "Core/API/Drawing.h"
#include "Platform/Host/Ground/Files/FileWriter.h"
#include "Platform/Host/Output/PostScript/PathWriter.h"

#include <set>
#include <string>

// ViewSettings.outputFlags
constexpr uint32_t kSeparations = 0x1, kOverprint = 0x8, kSpotsAsProcess = 0x80;

struct PostScriptOutput {
    enum Pass : int32_t { kNone = 0, kPrinting = 1, kCollectingFonts = 5 }; // as GetOutputMode answers

    Pass pass = kNone;
    FileWriter* file = nullptr;
    bool isInModulesPart = false;
    bool isInClip = false, clipIsNonZero = false; // the clip that is being made, and how its shapes wind
    std::set<std::string> fonts;                  // that the modules' own PostScript needs
    bool isPlateUsed = false;
    PathWriter paths;

    // While it is printing.
    void Write(const std::string& text) const;
};

// With a blank after each, and no more digits than they need.
void AddNumber(std::string& text, double number);
std::string Numbers(std::initializer_list<double> numbers, int decimals = 2);

// The definitions that the procedures rely on, and the procedures.
extern const char* const kPostScriptProlog;
void UsePostScriptProcs(ViewDrawProcs& procs);

struct HostProcs;
void BuildPostScriptOutput(HostProcs& procs);
void BuildEpsfExport(HostProcs& procs);
