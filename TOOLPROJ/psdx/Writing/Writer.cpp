#include "TOOLPROJ/psdx/Writing/Writer.h"

#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/raster/Matte.h"

#include <algorithm>
#include <cstdlib>

namespace {
// A piece of the file, put together in its byte order.
struct Bytes : std::string {
    Bytes& Byte(int32_t value) {
        push_back(char(value));
        return *this;
    }
    Bytes& Short(int32_t value) { return Byte(value >> 8).Byte(value); }
    Bytes& Long(int64_t value) { return Short(int32_t(value >> 16)).Short(int32_t(value & 0xffff)); }
    Bytes& Add(const std::string& bytes) {
        append(bytes);
        return *this;
    }
    Bytes& Sized(const std::string& bytes) { return Long(int64_t(bytes.size())).Add(bytes); }
    Bytes& Name(const std::string& name) { return Byte(int32_t(name.size())).Add(name); }
    Bytes& FillUpTo(size_t multiple) {
        return Add(std::string((multiple - size() % multiple) % multiple, '\0'));
    }

    void WriteTo(StreamRef stream) const { Check(host->WriteStreamBytes(stream, data(), uint32_t(size()))); }
};

struct WriteImageDescription {
    ImageRef image, mask; // the mask is null when none is written
    ImageMode mode;
    int32_t rows, columns, depth;
    int32_t colorChannels, firstAlpha, lastAlpha;
    bool hasTransparency, writeLayer;
    PsdPath path;

    int32_t RowBytes() const { return (columns * depth + 7) / 8; }
    int32_t AlphaCount() const { return lastAlpha - firstAlpha + 1; }
    ChannelRef Channel(int32_t index) const { return Images().GetImageDocChannel(image, index); }
    ChannelRef Transparency() const { return hasTransparency ? Channel(colorChannels) : ChannelRef{}; }
    ChannelRef Mask() const { return mask ? Images().GetImageDocChannel(mask, 0) : ChannelRef{}; }
};

WriteImageDescription DescribeWriteImage(const WriteWorkRecord& work) {
    WriteImageDescription description{};
    const ImageDoc& image = *work.image;
    description.image = work.image;
    description.mode = image.mode;
    description.rows = image.height;
    description.columns = image.width;
    description.depth = image.mode == kBitmapMode ? 1 : image.depth;
    description.colorChannels = host->GetModeChannelCount(image.mode);
    description.hasTransparency = image.flags & kImageHasMask && image.mode != kBitmapMode;
    const bool canHaveLayers = image.mode != kBitmapMode && image.mode != kMultichannelMode;
    if (canHaveLayers) description.mask = work.mask;
    description.firstAlpha = description.colorChannels + description.hasTransparency;
    // The channels of a bitmap file all have one bit, which the image's further ones don't.
    description.lastAlpha = image.mode == kBitmapMode ? 0 : image.channelCount - 1;
    description.writeLayer = canHaveLayers && (description.hasTransparency || description.mask);
    ConvertHostPath(description.path, work.pathObject, work.rectangle);
    return description;
}

void WritePsdHeader(StreamRef stream, const WriteImageDescription& description) {
    Bytes header;
    header.Long(kFileSignature).Short(1).Add(std::string(6, '\0'));
    header.Short(description.colorChannels + description.AlphaCount())
        .Long(description.rows)
        .Long(description.columns);
    header.Short(description.depth).Short(description.mode == kDuotoneMode ? kGrayMode : description.mode);
    header.WriteTo(stream);
}

void WritePsdColorModeData(StreamRef stream, const WriteImageDescription& description) {
    std::string colors;
    if (description.mode == kIndexedMode) {
        const uint8_t* const palette = Images().GetImageDocPalette(description.image);
        if (!palette) Check(kOutOfMemory);
        colors.assign(palette, palette + sizeof(Palette));
    }
    Bytes().Sized(colors).WriteTo(stream);
}

bool IsLinked(const PsdKnot& knot) {
    const int64_t inV = knot.before.v - knot.anchor.v, inH = knot.before.h - knot.anchor.h;
    const int64_t outV = knot.anchor.v - knot.after.v, outH = knot.anchor.h - knot.after.h;
    return std::abs(inV * outH - inH * outV) <= 2;
}

Bytes PathRecords(const PsdPath& path) {
    Bytes records;
    records.reserve((CountPathKnotPoints(path) / 3 + path.subpaths.size() + 1) * kPathRecordSize);
    records.Short(kFillRuleRecord).FillUpTo(kPathRecordSize);
    for (const PsdSubpath& subpath : path.subpaths) {
        const int16_t selector = subpath.closed ? kClosedSubpath : kOpenSubpath;
        records.Short(selector).Short(int32_t(subpath.knots.size())).FillUpTo(kPathRecordSize);
        for (const PsdKnot& knot : subpath.knots) {
            records.Short(selector + (IsLinked(knot) ? 1 : 2));
            for (const ZVFixedPoint& point : {knot.before, knot.anchor, knot.after})
                records.Long(point.v).Long(point.h);
        }
    }
    return records;
}

void WritePsdResources(StreamRef stream, const WriteImageDescription& description) {
    Bytes resources, resolutions, names, displays;
    const auto add = [&](int16_t id, const std::string& data, const char* name = "") {
        resources.Long(kBlockSignature).Short(id).Name(name).FillUpTo(2).Sized(data);
    };
    const ImageDoc& image = *description.image;
    for (const Fixed resolution : {image.hResolution, image.vResolution})
        resolutions.Long(image.hResolution || image.vResolution ? resolution : kUsualResolution)
            .Short(1)
            .Short(1);
    add(kResolutionResource, resolutions);

    for (int32_t i = description.firstAlpha; i <= description.lastAlpha; ++i) {
        char name[256];
        Images().GetImageDocChannelName(description.image, i, name);
        names.Name(name);
        ChannelDisplay display;
        Images().GetImageDocChannelDisplay(description.image, i, &display);
        displays.Short(display.space);
        for (const int16_t component : display.components) displays.Short(component);
        displays.Short(display.opacity).Short(0);
    }
    if (description.AlphaCount() > 0) {
        add(kAlphaNamesResource, names.FillUpTo(2));
        add(kDisplayResource, displays);
    }
    if (!description.path.subpaths.empty()) {
        add(kFirstPathResource, PathRecords(description.path), "Clipping Path");
        add(kClippingNameResource, Bytes().Name("Clipping Path"));
    }
    Bytes().Sized(resources).WriteTo(stream);
}

// What lies outside the channel is 255, and so is all of one that isn't there.
void FetchWriteStrip(ChannelRef channel, const PixelRect& strip, std::vector<uint8_t>& row) {
    const bool isBits = channel && Channels().GetChannelDepth(channel) == 1;
    std::ranges::fill(row, isBits ? 0 : 255);
    if (!channel) return;
    Check(isBits ? Channels().ReadChannelBits(channel, &strip, row.data(), int32_t(row.size()), strip.left)
                 : Channels().ReadChannelRect(channel, &strip, row.data(), int32_t(row.size()), 1));
}

struct WrittenChannel {
    int32_t id;
    ChannelRef channel;
};

// A layer has the colours of its own, which the image keeps laid over white by its transparency. The merged
// image is what shows, so there the mask has its effect too.
void WritePsdChannelData(StreamRef stream, const WriteImageDescription& description,
                         const std::vector<WrittenChannel>& channels, const Progress& progress,
                         bool perLayer) {
    const ChannelRef cover = perLayer ? description.Transparency() : description.Mask();
    const auto changeRow = perLayer ? UnmatteRows : MatteRows;
    std::vector<uint8_t> row(size_t(description.RowBytes())), coverRow(row.size());
    int64_t done = 0;
    for (const WrittenChannel& each : channels) {
        const bool isColor = each.id >= 0 && each.id < description.colorChannels;
        if (perLayer || done == 0) Check(host->WriteStreamShort(stream, kRaw));
        for (int32_t top = 0; top < description.rows; ++top) {
            progress.StopIfCanceled();
            progress.Update(done++, std::ssize(channels) * description.rows);
            const PixelRect strip{top, 0, top + 1, description.columns};
            FetchWriteStrip(each.channel, strip, row);
            if (isColor && cover && LiesOverWhite(description.mode)) {
                FetchWriteStrip(cover, strip, coverRow);
                changeRow(1, description.columns, 1, row.data(), 0, coverRow.data(), 0, row.data(), 0);
            }
            Check(host->WriteStreamBytes(stream, row.data(), uint32_t(row.size())));
        }
    }
}

std::vector<WrittenChannel> ColorChannels(const WriteImageDescription& description) {
    std::vector<WrittenChannel> channels;
    channels.reserve(kMostImageChannels);
    for (int32_t i = 0; i < description.colorChannels; ++i) channels.push_back({i, description.Channel(i)});
    return channels;
}

void WritePsdLayerSection(StreamRef stream, const WriteImageDescription& description,
                          const Progress& progress) {
    if (!description.writeLayer) return Bytes().Long(0).WriteTo(stream);
    std::vector<WrittenChannel> channels = ColorChannels(description);
    // Other programs know no mask beside a palette, and pass over one without a transparency channel.
    const bool isTransparency = description.mode == kIndexedMode && !description.hasTransparency;
    const bool hasMask = description.mask && !isTransparency;
    channels.push_back(
        {kTransparencyChannel, isTransparency ? description.Mask() : description.Transparency()});
    if (hasMask) channels.push_back({kMaskChannel, description.Mask()});
    const int64_t channelLength = int64_t(description.rows) * description.RowBytes() + 2;

    Bytes whole, mask, ranges, layer;
    whole.Long(0).Long(0).Long(description.rows).Long(description.columns);
    if (hasMask) mask.Add(whole).Byte(255).Byte(0).Short(0);
    for (size_t i = 0; i <= channels.size(); ++i) ranges.Long(0xffff).Long(0xffff);
    layer.Short(1).Add(whole).Short(int32_t(channels.size()));
    for (const WrittenChannel& each : channels) layer.Short(each.id).Long(channelLength);
    layer.Long(kBlockSignature).Long(FourCC("norm")).Byte(255).Byte(0).Byte(0).Byte(0);
    layer.Sized(Bytes().Sized(mask).Sized(ranges).Name("Layer 1"));

    const int64_t length = std::ssize(layer) + std::ssize(channels) * channelLength, filler = length % 2;
    if (length + filler + 8 > UINT32_MAX) Check(kImageRefused);
    Bytes().Long(length + filler + 8).Long(length + filler).Add(layer).WriteTo(stream);
    WritePsdChannelData(stream, description, channels, progress, true);
    Bytes().Add(std::string(size_t(filler), '\0')).Long(0).WriteTo(stream); // no global mask
}

void WritePhotoshopFile(const WriteImageDescription& description, const Progress& progress,
                        const ExportTarget& target) {
    FileSystem().SetFileTypeCreator(target.exportFileSpec, kFileCreator, kFileSignature);
    StreamRef stream;
    Check(host->CreateOutputFile(target.exportFileSpec, &stream, target.exportFileValue));
    const OnExit dispose([&] { host->DisposeFileReference(stream); });
    host->SetOutputByteOrder(stream, kBigEndian);
    const PsdFailure failure = Attempt([&] {
        WritePsdHeader(stream, description);
        WritePsdColorModeData(stream, description);
        WritePsdResources(stream, description);
        WritePsdLayerSection(stream, description, progress);
        std::vector<WrittenChannel> merged = ColorChannels(description);
        for (int32_t i = description.firstAlpha; i <= description.lastAlpha; ++i)
            merged.push_back({i, description.Channel(i)});
        WritePsdChannelData(stream, description, merged, progress, false);
    });
    Check(host->CloseOutputFile(stream, failure.status));
}

FileSpecOwner ChooseExportFile(ImageRef image, int32_t& value) {
    char own[256];
    std::string name =
        Images().GetImageDocName(image, own) ? own : LoadResString(kTextUntitled).GetResString();
    name.erase(0, name.find_last_of("/\\") + 1);
    if (name.size() >= 4 && name[name.size() - 4] == '.') name.resize(name.size() - 4);
    const std::string extensions = LoadResString(kTextExtensions).GetResString();
    const std::string extension = extensions.substr(0, extensions.find(';')),
                      parts = LoadTextParts(kTextExportFilter);
    name += extension;
    SaveFileDialogRecord dialog{hostGlobals->mainWindow,
                                extension.c_str(),
                                &parts[parts.find('\0') + 1],
                                LoadResString(kTextExportTitle),
                                name.c_str(),
                                kFileSignature,
                                kFileCreator,
                                0,
                                1};
    FileSpec* chosen = nullptr;
    if (FileSystem().RunSaveFileDialog(&dialog, &chosen) != kNoError) Check(kNothingWritten);
    value = dialog.creation;
    return FileSpecOwner(chosen);
}
} // namespace

Status WritePhotoshopImage(const WriteWorkRecord& work, const ExportTarget& target) {
    const bool writingForHost = target.exportFileSpec;
    const PsdFailure failure = Attempt([&] {
        const Progress progress(ProgressTitle(kTextWritingFormat));
        ExportTarget output = target;
        const FileSpecOwner chosen =
            writingForHost ? nullptr : ChooseExportFile(work.image, output.exportFileValue);
        if (chosen) output.exportFileSpec = chosen.get();
        const WriteImageDescription description = DescribeWriteImage(work);
        WritePhotoshopFile(description, progress, output);
        if (work.mask && !description.mask)
            host->ShowNotice(LoadResString(kTextMaskLeftOut), LoadResString(kTextOK));
        char name[256];
        if (FileSystem().GetFileSpecName(output.exportFileSpec, name, sizeof name) == kNoError)
            Images().SetImageDocName(work.image, name);
    });
    if (writingForHost || failure.status >= kNoError || failure.status == kUserCanceled)
        return failure.status;
    if (failure.status == kPsdFailed)
        host->ShowAlert(LoadResString(kTextExportFailed), LoadResString(kTextOK), "", "");
    else
        host->ReportError(failure.status, "write the file", nullptr);
    return kNothingWritten;
}
