#include "TOOLPROJ/psdx/Reading/Reader.h"

#include <cstring>

namespace {
void ReadHeader(PsdInput& input, PsdReadState& state) {
    constexpr int16_t kLargeDocumentVersion = 2;
    if (input.Get<uint32_t>() != kFileSignature) Check(kNotPsdFile, kTextOtherKind);
    if (const int16_t version = input.Get<int16_t>(); version != 1)
        Check(kBadParameter, version == kLargeDocumentVersion ? kTextTooLarge : kTextDamaged);
    input.Read(nullptr, 6);
    state.channels = input.InRange<int16_t>(1, kMostChannels, kTextUnknownMode);
    for (int32_t* side : {&state.rows, &state.columns}) {
        *side = input.InRange(1, INT32_MAX, kTextDamaged);
        if (*side > kLongestSide) Check(kBadParameter, kTextTooLarge);
    }
    state.depth = input.Get<int16_t>();
    if (state.depth != 1 && state.depth != 8 && state.depth != 16)
        Check(kNotPsdFile, state.depth == 32 ? kTextTooDeep : kTextDamaged);
    state.mode = input.Get<int16_t>();
    if (state.mode < kBitmapMode || state.mode > kLabMode || state.mode == kHslMode || state.mode == kHsbMode)
        Check(kNotPsdFile, kTextUnknownMode);
}

void ReadColorModeData(PsdInput& input, PsdReadState& state) {
    const int64_t end = input.End();
    if (state.mode == kIndexedMode)
        input.Read(state.palette.data(),
                   uint32_t(std::min<int64_t>(sizeof(Palette), end - input.Position())));
    input.SkipTo(end);
}

Fixed ReadResolution(PsdInput& input) {
    Fixed resolution = input.Get<Fixed>();
    if (resolution == 0 || resolution == 1)
        resolution = kUsualResolution; // how some programs write "unknown"
    if (resolution < kLeastResolution || resolution > kMostResolution)
        Check(kBadParameter, kTextOddResolution);
    input.Read(nullptr, 4); // the units in which it and the size are shown
    return resolution;
}

void ReadOldResolution(PsdInput& input, PsdReadState& state) {
    const auto isOdd = [](Fixed value) { return value < kLeastResolution || value > kMostResolution; };
    state.hResolution = input.Get<Fixed>();
    input.Read(nullptr, 4);
    state.vResolution = input.Get<Fixed>();
    if (isOdd(state.hResolution) && isOdd(state.vResolution))
        state.hResolution = state.vResolution = kUsualResolution;
}

void ReadPathResource(int16_t id, const std::string& name, const std::vector<uint8_t>& data,
                      const PsdReadState& state, PsdPathList& paths) {
    const FixedRect image = PsdRectToPoints({0, 0, state.rows, state.columns}, state);
    if (id != kClippingNameResource)
        ParsePsdPathResource(data, id == kWorkPathResource ? "\x01" : name, {image.bottom, image.right},
                             paths);
    else if (!data.empty())
        paths.clippingPathName.assign(data.begin() + 1,
                                      data.begin() + 1 + std::min<ptrdiff_t>(data[0], std::ssize(data) - 1));
}

void ReadResources(PsdInput& input, PsdReadState& state, PsdPathList* paths) {
    constexpr int64_t kSmallestResource = 12, kVersionSize = 5;
    const int64_t sectionEnd = input.End();
    while (input.Position() + kSmallestResource <= sectionEnd) {
        const bool isKnown = input.Get<uint32_t>() == kBlockSignature;
        const int16_t number = input.Get<int16_t>(), id = isKnown ? number : int16_t(0);
        const std::string name = input.Name(2);
        const int64_t end = std::min(input.End(), sectionEnd), size = end - input.Position();
        if (size < 0) break;
        if (id == kResolutionResource && size >= 16) {
            state.hResolution = ReadResolution(input);
            state.vResolution = ReadResolution(input);
        } else if (id == kOldResolutionResource && size >= 12) {
            ReadOldResolution(input, state);
        } else if (id == kVersionResource && size >= kVersionSize) {
            input.Read(nullptr, 4);
            state.hasMergedImage = input.Get<uint8_t>();
        } else if (paths &&
                   (id == kWorkPathResource || (id >= kFirstPathResource && id <= kClippingNameResource))) {
            ReadPathResource(id, name, input.Bytes(size_t(size)), state, *paths);
        }
        input.SkipTo(std::min(end + size % 2, sectionEnd));
    }
    input.SkipTo(sectionEnd);
}

void ReadFirstSections(PsdInput& input, PsdReadState& state, PsdPathList* paths) {
    ReadHeader(input, state);
    ReadColorModeData(input, state);
    ReadResources(input, state, paths);
}

void ReadPsdLayerSection(PsdInput& input, PsdContents& contents, const Progress& progress) {
    const int64_t end = input.End();
    PsdImportOptions& options = contents.options;
    options.layersEnabled = end > input.Position();
    options.pathsEnabled = !contents.paths.paths.empty();
    options.hasClippingPath = contents.paths.FindClippingPath();
    if (options.layersEnabled) options.layerChoice = kSeparateObjects;
    if (options.pathsEnabled) options.pathChoice = options.hasClippingPath ? kClippingPathOnly : kAllPaths;
    if ((options.layersEnabled || options.pathsEnabled) && !RunOptionsDialog(options)) Check(kUserCanceled);
    if (options.layersEnabled)
        contents.records = ReadPsdLayerInfo(input, contents.state, options.layerChoice, progress);
    if (contents.records.empty()) input.SkipTo(end);
}

OwnedImage ReadMergedImage(PsdInput& input, const PsdReadState& state, const Progress& progress) {
    OwnedImage image = MakeReadImage(state, state.rows, state.columns, state.channels);
    const int32_t planes = std::min(state.channels, image->channelCount);
    StripReader strips(input, progress, int64_t(state.rows) * planes);
    const std::vector<uint8_t> lengths = strips.ReadRowLengths(state.rows * state.channels);
    for (int32_t plane = 0; plane < planes; ++plane)
        strips.ReadPsdChannel(image->channels[plane].channel, {0, 0, state.rows, state.columns},
                              lengths.empty() ? nullptr : &lengths[size_t(plane) * size_t(state.rows) * 2]);
    return image;
}

void TellHiddenLayers(const PsdContents& contents) {
    const int32_t count = contents.state.hiddenLayers;
    if (count == 0 || contents.options.layerChoice != kSeparateObjects) return;
    const std::string text = count == 1
                                 ? LoadResString(kTextHiddenLayer).GetResString()
                                 : std::to_string(count) + LoadResString(kTextHiddenLayers).GetResString();
    host->ShowNotice(text.c_str(), LoadResString(kTextOK));
}

std::string NameOf(const FileSpec* file) {
    char name[260];
    return FileSystem().GetFileSpecName(file, name, sizeof name) == kNoError ? name : "";
}

void ReadPsdLayers(const FileSpec* file, PsdContents& contents, const Progress& progress) {
    PsdInput input(file);
    const PsdReadState& state = contents.state;
    ReadFirstSections(input, contents.state, &contents.paths);
    ReadPsdLayerSection(input, contents, progress);
    if (!contents.records.empty()) return;
    PsdLayerRecord& merged = contents.records.emplace_back();
    merged.image = ReadMergedImage(input, state, progress);
    merged.image->displayResolution = state.vResolution;
    if (state.isMergedTransparent &&
        merged.image->channelCount > host->GetModeChannelCount(merged.image->mode)) {
        merged.image->flags |= kImageHasMask;
        // Some programs write the merged colours as those of a layer. Saved selections stay as they are.
        if (!ShowsWhiteThrough(*merged.image))
            MatteOverWhite(*merged.image, host->GetModeChannelCount(merged.image->mode));
    }
    merged.rectangle = {0, 0, state.rows, state.columns};
    merged.name = state.fileName;
}

OwnedImage ReadPsdMerged(const FileSpec* file, const Progress& progress) {
    PsdInput input(file);
    PsdReadState state;
    state.fileName = NameOf(file);
    ReadFirstSections(input, state, nullptr);
    input.SkipTo(input.End());
    return ReadMergedImage(input, state, progress);
}

FileSpecOwner ChoosePsdFile() {
    const std::string parts = LoadTextParts(kTextAcquireFilter);
    OpenFileDialogRecord dialog{host->GetActiveHostWindow(),
                                parts.c_str(),
                                &parts[parts.find('\0') + 1],
                                {kFileSignature, 0, 0},
                                LoadResString(kTextAcquireTitle),
                                nullptr,
                                1,
                                0};
    FileSpec* chosen = nullptr;
    Check(FileSystem().RunOpenFileDialog(&dialog, &chosen));
    return FileSpecOwner(chosen);
}
} // namespace

PsdContents ReadPhotoshopLayers(const FileSpec* file) {
    PsdContents contents;
    const std::string& name = contents.state.fileName = NameOf(file);
    const Progress progress(LoadResString(kTextReading).GetResString() +
                            (name.empty() ? LoadResString(kTextMenuItem).GetResString() : '"' + name + '"'));
    ReadPsdLayers(file, contents, progress);
    TellHiddenLayers(contents);
    return contents;
}

Status ReadImageForModule(ImageRef& image, const FileSpec* file) {
    image = nullptr;
    const PsdFailure failure = Attempt([&] {
        const Progress progress(ProgressTitle(kTextReadingFormat));
        const FileSpecOwner chosen = file ? nullptr : ChoosePsdFile();
        image = AnyBlock::At(ReadPsdMerged(file ? file : chosen.get(), progress).release());
    });
    return failure.status;
}
