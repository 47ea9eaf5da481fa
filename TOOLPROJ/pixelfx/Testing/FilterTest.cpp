#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

#include "Core/API/FilterParameters.h"
#include "Platform/Host/Desk/Paint/Selection.h"
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User/Person.h"

#include <algorithm>
#include <random>

constexpr OwnerCode kModule = FourCC("filt");

Picture Picture::Noise(ImageMode mode, int32_t height, int32_t width, bool withTransparency) {
    Picture picture{mode, height, width, {}};
    const size_t rowBytes = size_t(mode == kBitmapMode ? (width + 7) / 8 : width);
    std::mt19937 random(1);
    picture.planes.resize(size_t(host->GetModeChannelCount(mode) + withTransparency));
    for (Plane& plane : picture.planes) {
        plane.resize(rowBytes * size_t(height));
        for (uint8_t& byte : plane) byte = uint8_t(random());
    }
    return picture;
}

FilterTest::FilterTest() {
    application.LoadModules({MODULE_FOLDER "/pixelfx.ZVT"});
}

namespace {
ImageRef MakeImage(const Picture& picture) {
    const HostServices& services = *hostGlobals->hostServices;
    const int32_t ofPicture = int32_t(picture.planes.size()) - picture.keptSelections;
    const bool withMask = ofPicture > host->GetModeChannelCount(picture.mode);
    ImageRef image;
    EXPECT_EQ(services.imageDocs->NewImageDoc(picture.mode, picture.height, picture.width, withMask, &image),
              kNoError);
    for (int32_t i = 0; i < picture.keptSelections; ++i) {
        ImageChannel kept{.channel = {},
                          .flags = 1,
                          .name = "Kept",
                          .red = 0,
                          .green = 0,
                          .blue = 0,
                          .opacity = 0,
                          .id = 9 + i};
        EXPECT_EQ(services.channels->NewChannel(picture.height, picture.width, 8, &kept.channel), kNoError);
        image->channels[image->channelCount++] = kept;
    }
    return image;
}

// Moves the pixels of all planes from or to the image's channels.
template <class Bytes, class Picture, class Bits>
void MovePlanes(ImageRef image, Picture& picture, Bytes bytes, Bits bits) {
    const PixelRect all{0, 0, picture.height, picture.width};
    for (size_t i = 0; i < picture.planes.size(); ++i) {
        const ChannelRef channel = image->channels[i].channel;
        if (hostGlobals->hostServices->channels->GetChannelDepth(channel) == 1)
            EXPECT_EQ(bits(channel, &all, picture.planes[i].data(), (picture.width + 7) / 8, 0), kNoError);
        else
            EXPECT_EQ(bytes(channel, &all, picture.planes[i].data(), picture.width, 1), kNoError);
    }
}

// A picture as the document that is being edited.
struct EditedPicture {
    EditedPicture(const Picture& picture, const Plane& selection, const std::vector<int32_t>& editedChannels)
        : image(MakeImage(picture)) {
        const ChannelSuite& channels = *hostGlobals->hostServices->channels;
        MovePlanes(image, picture, channels.WriteChannelRect, channels.WriteChannelBits);
        document = OpenPaintDocument(image);
        EditPaintDocument(document);
        ImageDocInfo& info = *host->GetImageDocInfo(document);
        for (int32_t i = 0; i < image->channelCount && !editedChannels.empty(); ++i)
            info.channels[i].targeted = std::ranges::count(editedChannels, i) > 0;
        if (selection.empty()) return;
        const PixelRect all{0, 0, picture.height, picture.width};
        ChannelRef mask;
        EXPECT_EQ(channels.NewChannel(picture.height, picture.width, 8, &mask), kNoError);
        EXPECT_EQ(channels.WriteChannelRect(mask, &all, selection.data(), picture.width, 1), kNoError);
        SelectPixels(*FindPaintDocument(document), mask);
    }
    ~EditedPicture() {
        EditPaintDocument({});
        ClosePaintDocument(document);
        hostGlobals->hostServices->imageDocs->DisposeImageDoc(image);
    }
    ImageRef image;
    DocumentRef document;
};

// Does the work, in whose first dialog a person acts before it is accepted.
template <class Work> void ActInDialog(const std::function<void(HWND dialog)>& act, Work work) {
    bool hasActed = false;
    const person::Reaction before = person::SetReaction([&](HWND dialog) {
        if (hasActed || !act) return false;
        hasActed = true;
        act(dialog);
        return true;
    });
    work();
    person::SetReaction(before);
}

FilterEntry EntryOfFilter(Application& application, int32_t propertyListId) {
    PluginEntryRequest request{propertyListId, nullptr};
    application.Send(kModule, kMsgGetPluginEntry, &request);
    EXPECT_TRUE(request.entry) << "no filter " << propertyListId;
    return reinterpret_cast<FilterEntry>(request.entry);
}
} // namespace

Status FilterTest::Run(int32_t propertyListId, AnyBlock& parameters, bool withDialog, int32_t bands,
                       Picture& picture) {
    FilterSetup setup;
    setup.entry = EntryOfFilter(application, propertyListId);
    setup.parameters = &parameters;
    setup.withDialog = withDialog;
    setup.values = played;
    setup.progress = [this](int32_t newDone, int32_t newTotal) {
        done = newDone;
        total = newTotal;
        return true;
    };

    const EditedPicture edited(picture, selection, editedChannels);
    SetFilterBands(bands);
    FilterRun run(edited.document, setup);
    status = run.Run();
    recorded = run.Recorded();
    const ChannelSuite& channels = *hostGlobals->hostServices->channels;
    MovePlanes(edited.image, picture, channels.ReadChannelRect, channels.ReadChannelBits);
    return status;
}

Plane FilterTest::Select(int32_t command, const Picture& picture,
                         const std::function<void(HWND dialog)>& act) {
    return SelectAfter([&] { wasDimmed = !ChooseMenuCommand(kModule, command); }, picture, act);
}

Plane FilterTest::SelectByMessage(uint32_t message, const Picture& picture,
                                  const std::function<void(HWND dialog)>& act) {
    return SelectAfter([&] { application.Send(kModule, message); }, picture, act);
}

Plane FilterTest::SelectAfter(const std::function<void()>& command, const Picture& picture,
                              const std::function<void(HWND dialog)>& act) {
    const EditedPicture edited(picture, selection, editedChannels);
    ActInDialog(act, command);
    const ImageDocInfo& info = *host->GetImageDocInfo(edited.document);
    EXPECT_EQ(info.image->channelCount, int32_t(picture.planes.size()));
    if (info.selectionKind != kSelectionMask) return {};
    Plane selected(size_t(picture.height) * size_t(picture.width));
    const PixelRect all{0, 0, picture.height, picture.width};
    EXPECT_EQ(hostGlobals->hostServices->channels->ReadChannelRect(info.selectionChannel, &all,
                                                                   selected.data(), picture.width, 1),
              kNoError);
    return selected;
}

Picture FilterTest::Filter(int32_t propertyListId, const Picture& picture, const FilterSettings& settings) {
    AnyBlock parameters;
    for (const auto& [name, value] : settings) {
        FilterParameterChange change{propertyListId, parameters, name.c_str(), value.c_str(), kNoError};
        application.Send(kModule, kMsgSetFilterParameter, &change);
        EXPECT_EQ(change.status, kNoError) << name << '=' << value;
        parameters = change.parameters;
    }
    Picture inOneBand = picture;
    const Status oneBandStatus = Run(propertyListId, parameters, false, 1, inOneBand);
    Picture result = picture;
    EXPECT_EQ(Run(propertyListId, parameters, false, kMostBands, result), oneBandStatus);
    EXPECT_EQ(result.planes, inOneBand.planes) << "the bands show";
    host->DisposeBlock(parameters);
    return result;
}

Picture FilterTest::FilterWithDialog(int32_t propertyListId, const Picture& picture,
                                     const std::function<void(HWND dialog)>& act) {
    AnyBlock parameters;
    Picture result = picture;
    ActInDialog(act, [&] { Run(propertyListId, parameters, true, kMostBands, result); });
    host->DisposeBlock(parameters);
    return result;
}
