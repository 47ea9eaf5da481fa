// The PostScript that a view writes instead of drawing. Its units are the view's pixels, from the top left.
#pragma once

#include "Core/API/Drawing.h"
#include "Platform/Host/Ground/Files/FileWriter.h"
#include "Platform/Host/Output/PostScript/PathWriter.h"

#include <array>
#include <map>
#include <set>
#include <string>
#include <vector>

// ViewSettings.outputFlags
constexpr uint32_t kSeparations = 0x1, kOverprint = 0x8, kSpotsAsProcess = 0x80;

struct PostScriptOutput {
    enum Pass : int32_t { kNone = 0, kPrinting = 1, kCollectingFonts = 5 }; // as GetOutputMode answers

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
        std::vector<CMYKColor> inks{};                             // of its shapes, each once
    };
    std::vector<Painted> painted;
    void NoteColor(bool isOfInks) {
        if (!painted.empty()) (isOfInks ? painted.back().hasInks : painted.back().hasOthers) = true;
    }
    void NoteInks(const CMYKColor& inks);
    // Whether a picture of what is transparent should be of inks, since only such lie there.
    bool LiesOnInks(const PixelRect& place) const;

    // What pictures of something transparent have left on the page, by rows of the view's pixels: the next
    // one may fade over it.
    struct BlendedPixel {
        std::array<uint8_t, 3> light{};
        std::array<uint8_t, 4> inks{};
        bool isKnown = false;
    };
    std::map<int32_t, std::vector<BlendedPixel>> blended;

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
