// Freeform: the floating selection is stretched, skewed and turned about its middle.
#include "Core/API/Alerts.h"
#include "Platform/Host/Desk/Dialogs/DialogWindow.h"
#include "Platform/Host/Desk/Dialogs/Dialogs.h"
#include "Platform/Host/Desk/Paint/Build.h"
#include "Platform/Host/Desk/Paint/Selection.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Ground/Tables.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {
constexpr int16_t kFreeformDialog = 18100;

struct Freeform {
    double width = 100, height = 100; // percent
    double skew = 0, angle = 0;       // degrees; the angle counter-clockwise
};
constexpr struct {
    int16_t item;
    double Freeform::*value;
    int32_t minimum, maximum;
} kFields[] = {{10, &Freeform::width, 1, 1000},
               {11, &Freeform::height, 1, 1000},
               {12, &Freeform::skew, -80, 80},
               {13, &Freeform::angle, -360, 360}};

uint8_t FreeformProcedure(HWND dialog, int32_t hit, uint32_t message, void*) {
    Freeform& freeform = *static_cast<Freeform*>(GetDialogUserData(dialog));
    for (const auto& [item, value, minimum, maximum] : kFields) {
        if (message == kMsgDialogInit) {
            const DialogItemSpec spec{
                .item = item, .minimum = minimum * kFixedOne, .maximum = maximum * kFixedOne, .decimals = 1};
            AddNumberItem(dialog, &spec);
            SetDialogItemValue(dialog, item, freeform.*value);
        }
        if (message == kMsgDialogItemHit && hit == kOKItem)
            freeform.*value = std::clamp<double>(GetDialogItemValue(dialog, item), minimum, maximum);
    }
    return message == kMsgDialogInit;
}

// From the pixels of the float to those of the image.
Affine ToImage(const Freeform& freeform, const ImageDocInfo& info) {
    constexpr double kDegree = std::numbers::pi / 180;
    const double cosine = std::cos(freeform.angle * kDegree), sine = std::sin(freeform.angle * kDegree);
    const double h = info.floatWidth / 2.0, v = info.floatHeight / 2.0;
    Affine whole{1, 0, 0, 1, -h, -v};
    for (const Affine& next :
         {Affine{freeform.width / 100, 0, 0, freeform.height / 100, 0, 0},
          Affine{1, 0, -std::tan(freeform.skew * kDegree), 1, 0, 0},
          Affine{cosine, -sine, sine, cosine, info.floatPosition.h + h, info.floatPosition.v + v}})
        whole = Compose(next, whole);
    return whole;
}

// What is more than an image's size away from the image is cut off.
PixelRect PlaceOf(const Affine& toImage, const ImageDocInfo& info) {
    constexpr double kSlack = 1e-6, kFarthest = INT16_MAX / 2;
    const double width = info.floatWidth, height = info.floatHeight;
    double top = kFarthest, left = kFarthest, bottom = -kFarthest, right = -kFarthest;
    for (const PathPoint corner : {PathPoint{0, 0}, {width, 0}, {0, height}, {width, height}}) {
        const PathPoint point = toImage(corner);
        top = std::min(top, point.y), bottom = std::max(bottom, point.y);
        left = std::min(left, point.x), right = std::max(right, point.x);
    }
    const PixelRect place{int32_t(std::floor(top + kSlack)), int32_t(std::floor(left + kSlack)),
                          int32_t(std::ceil(bottom - kSlack)), int32_t(std::ceil(right - kSlack))};
    const int32_t down = std::min(info.height, (INT16_MAX - info.height) / 2),
                  across = std::min(info.width, (INT16_MAX - info.width) / 2);
    return Intersect(place, {-down, -across, info.height + down, info.width + across});
}

// Adds up pixels of the float, each by its weight and by how much of it there is.
class Mixture {
public:
    explicit Mixture(const PaintDocument& document)
        : bounds(FindChannel(document.floatMask)->Bounds()), mask(Pixels(ShapeToTurn(document), bounds)),
          planes(size_t(document.info.image->channelCount)), sums(planes.size()) {
        for (size_t i = 0; i < planes.size(); ++i)
            if (const Channel* floating = FindChannel(document.info.channels[i].floatChannel))
                planes[i] = Pixels(*floating, bounds);
    }

    void AddPixel(double row, double column, double weight) {
        if (row < 0 || column < 0 || row >= bounds.bottom || column >= bounds.right) return;
        const size_t place = size_t(row) * size_t(bounds.right) + size_t(column);
        weight *= mask[place];
        coverage += weight;
        for (size_t i = 0; i < sums.size(); ++i)
            if (!planes[i].empty()) sums[i] += weight * planes[i][place];
    }

    void AddAround(PathPoint point, double weight) {
        const double row = std::floor(point.y - 0.5), column = std::floor(point.x - 0.5);
        const double down = point.y - 0.5 - row, right = point.x - 0.5 - column;
        for (const int v : {0, 1})
            for (const int h : {0, 1})
                AddPixel(row + v, column + h, weight * (v ? down : 1 - down) * (h ? right : 1 - right));
    }

    void AppendTo(Planes& turned, std::vector<uint8_t>& shape) {
        for (size_t i = 0; i < sums.size(); ++i)
            if (!planes[i].empty())
                turned[i].push_back(coverage > 0 ? uint8_t(std::lround(sums[i] / coverage)) : 255);
        shape.push_back(uint8_t(std::lround(coverage)));
        std::ranges::fill(sums, coverage = 0);
    }

private:
    // A kept selection is there whatever is seen of the picture.
    static Channel ShapeToTurn(const PaintDocument& document) {
        const bool isKeptSelection = LiftedFrom(document).planes[0].index >= document.info.colorChannelCount;
        return isKeptSelection ? *SelectedShape(document) : *FindChannel(document.floatMask);
    }

    PixelRect bounds;
    std::vector<uint8_t> mask;
    Planes planes;
    std::vector<double> sums;
    double coverage = 0;
};

Status Transform(DocumentRef reference, const Freeform& freeform, AnyBlock* step) {
    PaintDocument& document = *FindPaintDocument(reference);
    const Affine toImage = ToImage(freeform, document.info), toFloat = Inverse(toImage).value_or(Affine{});
    const PixelRect place = PlaceOf(toImage, document.info);
    if (IsEmpty(place)) return kBadParameter;

    // Where pixels shrink, several points of each are looked at.
    const int across = int(std::ceil(100 / std::min(freeform.width, freeform.height)));
    const bool mixes = document.info.mode != kIndexedMode;
    Mixture mixture(document);
    Planes planes(size_t(document.info.image->channelCount));
    std::vector<uint8_t> mask;
    for (int32_t row = place.top; row < place.bottom; ++row)
        for (int32_t column = place.left; column < place.right; ++column) {
            const PathPoint middle = toFloat({column + 0.5, row + 0.5});
            if (!mixes) mixture.AddPixel(middle.y, middle.x, 1);
            for (int v = 0; mixes && v < across; ++v)
                for (int h = 0; h < across; ++h)
                    mixture.AddAround(toFloat({column + (h + 0.5) / across, row + (v + 0.5) / across}),
                                      1.0 / across / across);
            mixture.AppendTo(planes, mask);
        }
    const Status status = NewSelectionStep(reference, step);
    if (status == kNoError) FloatPlanes(document, place, planes, mask);
    return status;
}

Status RunFreeformTransform() {
    const DocumentRef document = GetPaintEditDocument();
    const ImageDocInfo* info = GetImageDocInfo(document);
    if (!info || info->selectionKind != kSelectionFloating) return kBadParameter;
    Freeform freeform;
    const DialogRecord record{hostGlobals->hostInstance, kFreeformDialog, FreeformProcedure, &freeform,
                              "Freeform"};
    if (!RunModalDialog(&record)) return kUserCanceled;
    return ChangePaint("Freeform", [&](AnyBlock* step) { return Transform(document, freeform, step); });
}
} // namespace

void BuildFreeform(PaintProcs& procs) {
    procs.RunFreeformTransform = RunFreeformTransform;
}
