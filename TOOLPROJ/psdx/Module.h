// What all of the module shares: its code, its texts, and how its work fails.
#pragma once

#include "Core/API/ImageDocs.h"
#include "Core/API/PaintObjects.h"
#include "TOOLPROJ/kits/owners/Files.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"

#include <array>
#include <new>
#include <string>

constexpr OwnerCode kToolCodePsdx = FourCC("psdx");
constexpr OwnerCode kFileSignature = FourCC("8BPS"), kBlockSignature = FourCC("8BIM");
constexpr OwnerCode kFileCreator = FourCC("KTV7");

constexpr Status kPsdFailed = -1, kImageRefused = -30000, kNotPsdFile = -30998;

enum Text : int32_t {
    kTextNone = 0,
    kTextExportFilter = 5370,
    kTextAcquireFilter = 5371,
    kTextOK = 10004,
    kTextUntitled = 14385,
    kTextReadingFormat = 14386,
    kTextWritingFormat = 14394,
    kTextAcquireTitle = 26384,
    kTextExportTitle = 26385,
    kTextExportFailed = 26387,
    kTextExtensions = 26388,
    kTextAcquireHelp = 26389,
    kTextExportHelp = 26390,
    kTextOptionsTitle = 26392,
    kTextFilesTitle = 26393,
    kTextFilesFilter = 26394,
    kTextMenuItem = 26395,
    kTextReading = 26396,
    kTextUndoAcquire = 26397,
    kTextRedoAcquire = 26398,
    kTextDamaged = 26400,
    kTextTooDeep,
    kTextTooLarge,
    kTextUnknownCompression,
    kTextUnknownMode,
    kTextOddResolution,
    kTextOtherKind,
    kTextMaskLeftOut,
    kTextNothingToExport,
    kTextTooManyLayers,
    kTextHiddenLayer,
    kTextHiddenLayers,
};

// Image resources.
constexpr int16_t kOldResolutionResource = 1001, kResolutionResource = 1005, kAlphaNamesResource = 1006,
                  kDisplayResource = 1007, kWorkPathResource = 1025, kVersionResource = 1057,
                  kFirstPathResource = 2000, kClippingNameResource = 2999;
// Channels of a layer beside its colours.
constexpr int16_t kTransparencyChannel = -1, kMaskChannel = -2;
constexpr int16_t kRaw = 0, kRunLengths = 1;

constexpr Fixed kUsualResolution = 72 * kFixedOne;
using Palette = std::array<uint8_t, 768>;

// Thrown where reading or writing fails; Attempt makes a value of it again.
struct PsdFailure {
    Status status = kNoError;
    Text reason = kTextNone;
};
inline void Check(Status status, Text reason = kTextNone) {
    if (status != kNoError) throw PsdFailure{status, reason};
}
template <class Work> PsdFailure Attempt(Work work) {
    try {
        work();
        return {};
    } catch (const PsdFailure& failure) {
        return failure;
    } catch (const std::bad_alloc&) {
        return {kOutOfMemory};
    }
}

template <class Suite> struct NeededSuite : AcquiredSuite<Suite> {
    explicit NeededSuite(const char* name) : AcquiredSuite<Suite>(name) { Check(this->status); }
};
constexpr const char* kPaintObjectSuiteName = "KTR ZV Paint Object Suite";
constexpr const char* kTransparencySuiteName = "KTR ZV Object Transparency Suite";
constexpr const char* kProxySuiteName = "KTR ZV Paint Proxy Suite";

inline const ImageDocSuite& Images() {
    return *hostGlobals->hostServices->imageDocs;
}
inline const ChannelSuite& Channels() {
    return *hostGlobals->hostServices->channels;
}
inline const PageSuite& Pages() {
    return *hostGlobals->hostServices->pages;
}

struct ImageDisposer {
    void operator()(ImageDoc* image) const { Images().DisposeImageDoc(AnyBlock::At(image)); }
};
using OwnedImage = std::unique_ptr<ImageDoc, ImageDisposer>;
inline ImageRef RefOf(const OwnedImage& image) {
    return AnyBlock::At(image.get());
}

// The host keeps the colours of these modes laid over white by their transparency.
inline bool LiesOverWhite(ImageMode mode) {
    return mode != kBitmapMode && mode != kIndexedMode;
}

// Cleared while another module's request is served: the user isn't asked then whether to stop.
inline bool progressEnabled = true;

class Progress {
public:
    explicit Progress(const std::string& title) {
        suite->SetProgressTitle(title.c_str());
        suite->ShowProgress();
    }
    ~Progress() { suite->HideProgress(); }

    void StopIfCanceled() const {
        if (progressEnabled && suite->IsProgressCancelled()) Check(kUserCanceled);
    }
    void Update(int64_t done, int64_t total) const {
        const int64_t unit = total / INT32_MAX + 1;
        suite->UpdateProgress(int32_t(done / unit), int32_t(total / unit));
    }

private:
    NeededSuite<ProgressSuite> suite{"KT Progress Suite"};
};

// One of the host's titles, with the command's name in it.
std::string ProgressTitle(Text format);

// A text of several parts with zeros between them, as file dialogs take them.
std::string LoadTextParts(Text text);
