// Reading a file: its sections (Sections.cpp), layers (Layers.cpp), pixels (Pixels.cpp), and the question of
// what is wanted of it (Options.cpp).
#pragma once

#include "TOOLPROJ/psdx/Paths.h"
#include "TOOLPROJ/psdx/Reading/Input.h"

constexpr int32_t kLongestSide = 30000;
constexpr int32_t kMostChannels = 24;
constexpr Fixed kLeastResolution = kFixedOne, kMostResolution = 2400 * kFixedOne;
constexpr int32_t kBlendNormal = 1;

enum LayerChoice : int32_t { kSeparateObjects, kMergedResult, kSeparateLayers };
enum PathChoice : int32_t { kClippingPathOnly, kAllPaths, kIgnorePaths };

struct PsdImportOptions {
    bool layersEnabled = false;
    int32_t layerChoice = kMergedResult;
    bool pathsEnabled = false;
    bool hasClippingPath = false;
    int32_t pathChoice = kIgnorePaths;
};

// What the file says of its whole image.
struct PsdReadState {
    ImageMode mode = 0;
    int32_t rows = 0, columns = 0;
    int16_t depth = 0, channels = 0;
    Fixed hResolution = kUsualResolution, vResolution = kUsualResolution;
    Palette palette{};
    bool hasMergedImage = true;       // else a placeholder stands there
    bool isMergedTransparent = false; // its first further channel says where
    int32_t hiddenLayers = 0;         // those that were left out
    std::string fileName;
};

struct PsdLayerRecord {
    bool skip = false;
    OwnedImage image;
    PixelRect rectangle{};
    int32_t opacity = 255;
    int32_t blendMode = kBlendNormal;
    bool transparencyProtected = false;
    OwnedImage maskImage; // of the same size; null for none
    bool visible = true;
    std::string name;
};

struct PsdContents {
    PsdReadState state;
    PsdImportOptions options;
    std::vector<PsdLayerRecord> records;
    PsdPathList paths;
};

// Asks the user what is wanted of a file with layers or paths. Throws.
PsdContents ReadPhotoshopLayers(const FileSpec* file);

// The merged image alone. Without a file the user chooses one.
Status ReadImageForModule(ImageRef& image, const FileSpec* file);

// For the reader's own files.

bool RunOptionsDialog(PsdImportOptions& options);

// The layers of the section that the input stands in; none when the merged image is wanted and shows as much,
// or when all are hidden.
std::vector<PsdLayerRecord> ReadPsdLayerInfo(PsdInput& input, PsdReadState& state, int32_t layerChoice,
                                             const Progress& progress);

// Lays so many channels of an image over white, where its mask channel says, as the host keeps them; and
// whether its colours could be laid so already.
void MatteOverWhite(const ImageDoc& image, int32_t channels);
bool ShowsWhiteThrough(const ImageDoc& image);

// Where pixels of the file lie.
FixedRect PsdRectToPoints(const PixelRect& pixels, const PsdReadState& state);

// An empty image of the file's mode; and a grey one for a mask.
OwnedImage MakeReadImage(const PsdReadState& state, int32_t rows, int32_t columns, int32_t channels);
OwnedImage MakeMaskImage(const PsdReadState& state, int32_t rows, int32_t columns);

// Decodes channels strip by strip, through one buffer.
class StripReader {
public:
    // The total is that of the decoded rows of all channels to come.
    StripReader(PsdInput& input, const Progress& progress, int64_t total)
        : input(input), progress(progress), total(total) {}

    // The compression, and the lengths of that many rows: none when they are raw.
    std::vector<uint8_t> ReadRowLengths(int32_t rows);
    // What the file holds lies at a place of the channel, and is cut to it. The lengths may be null.
    void ReadPsdChannel(ChannelRef channel, const PixelRect& place, const uint8_t* rowLengths);

private:
    PsdInput& input;
    const Progress& progress;
    int64_t done = 0, total;
    std::vector<uint8_t> buffer = std::vector<uint8_t>(131072);
};
