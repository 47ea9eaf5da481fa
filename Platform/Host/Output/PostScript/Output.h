// The PostScript that a view writes instead of drawing. Its units are the view's pixels, from the top left.
#pragma once

#include "Core/API/Drawing.h"
#include "Platform/Host/Ground/Files/FileWriter.h"
#include "Platform/Host/Output/PostScript/PathWriter.h"

#include <set>
#include <string>
#include <vector>

// ViewSettings.outputFlags
constexpr uint32_t kSeparations = 0x1, kOverprint = 0x8, kSpotsAsProcess = 0x80;

struct PostScriptOutput {
    enum Pass : int32_t { // as GetOutputMode answers
        kNone = 0,
        kPrinting = 1,
        kDrawingPicture = 4,
        kCollectingFonts = 5
    };

    Pass pass = kNone;
    FileWriter* file = nullptr;
    bool isInModulesPart = false;
    bool isInClip = false, clipIsNonZero = false; // the clip that is being made, and how its shapes wind
    std::set<std::string> fonts;                  // that the modules' own PostScript needs
    std::set<std::string> spotColors;             // of placed files, which stay what they are
    bool isPlateUsed = false;
    PathWriter paths;

    // Where objects have been drawn so far, and whether their colours are of inks or of light: a viewer shows
    // the two differently.
    struct Painted {
        PixelRect place;
        bool hasInks = false, hasOthers = false, isPlaced = false; // a file whose colours nobody knows
    };
    std::vector<Painted> painted;
    void NoteColor(bool isOfInks) {
        if (!painted.empty()) (isOfInks ? painted.back().hasInks : painted.back().hasOthers) = true;
    }
    // Of what a picture of something transparent should be, since it lies there.
    enum class Kind { kInks, kLight, kBoth };
    Kind KindOfColors(const PixelRect& place) const;

    // While it is printing.
    void Write(const std::string& text) const;
};

// With a blank after each, and no more digits than they need.
void AddNumber(std::string& text, double number);
std::string Numbers(std::initializer_list<double> numbers, int decimals = 2);

// The definitions that the procedures rely on, and the procedures.
extern const char* const kPostScriptProlog;
void UsePostScriptProcs(ViewDrawProcs& procs);
int32_t DrawPostScriptImage(const PSPixelMap* image, const PixelRect* bounds, int32_t top, int32_t left,
                            const uint8_t* colorTable, const PSPixelMap* mask, int16_t mode);

// White, and the black of light: they look alike whatever they are made of.
bool IsNeutral(const ColorSpec& color);

struct HostProcs;
void BuildPostScriptOutput(HostProcs& procs);
void BuildEpsfExport(HostProcs& procs);
