// The current page as an EPSF file.
#include "Core/API/ImageDocs.h"
#include "Core/API/ObjectMessages.h"
#include "Platform/Host/Document/Images/LinkedPictures.h"
#include "Platform/Host/Document/Images/Pictures.h"
#include "Platform/Host/Document/Layers/Layers.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Outlines.h"
#include "Platform/Host/Document/Views/Device.h"
#include "Platform/Host/Document/Views/Exporting.h"
#include "Platform/Host/Document/Views/PagePicture.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Files/FileSpec.h"
#include "Platform/Host/Ground/Settings.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Output/PostScript/Looks.h"
#include "Platform/Host/Output/PostScript/Output.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <string_view>
#include <strings.h>

namespace {
constexpr int32_t kEpsfWriter = 7;
constexpr const char* kProcessPlates[] = {"Cyan", "Magenta", "Yellow", "Black"};

// The pictures and the modules' objects of the current page, also those in groups.
std::vector<ObjectRef> ToolObjects() {
    std::vector<ObjectRef> objects;
    const ObjectVisitor add = [](ObjectRef object, void* list) {
        if (ObjectPlace place; FindObjectPlace({}, object, &place))
            static_cast<std::vector<ObjectRef>*>(list)->push_back(object);
        return 0;
    };
    ForEachObject(add, &objects, kObjKindTool);
    return objects;
}

// Pixels a point, for pictures and what is transparent: those of the finest picture. One that was made
// smaller gets no more than a printer shows. Faded letters would be coarse in the pixels of a picture for the
// screen, so each of those is divided then.
double ScaleFor(const Page& page) {
    constexpr double kPrinter = 300.0 / 72, kMostPixels = 1 << 14; // on a side
    double scale = 0;
    for (const ObjectRef object : ToolObjects())
        if (const PaintContents* picture = PaintContentsOf(object)) {
            const Object& placed = *FindObject(object);
            const FixedRect frame = LocalBounds(placed);
            scale = std::max({scale, 1.0,
                              WidthOf(*picture) / std::max(ToPoints(frame.right) - ToPoints(frame.left), 1.0),
                              std::min(FinestResolutionOf({&placed}) / 72, kPrinter)});
        }
    if (scale > 0 && HasFadedShapes(*page.document)) scale *= std::max(std::round(kPrinter / scale), 1.0);
    const double longest = ToPoints(std::max({page.document->width, page.document->height, kFixedOne}));
    return std::min(scale > 0 ? scale : kPrinter, kMostPixels / longest);
}

// Placed files have these inks under the names of the host's attributes, such as "Process Cyan".
const char* const* FindProcessPlate(const char* ink) {
    constexpr std::string_view kPrefix = "Process ";
    if (std::string_view(ink).starts_with(kPrefix)) ink += kPrefix.size();
    return std::ranges::find_if(kProcessPlates, [&](const char* name) { return strcasecmp(name, ink) == 0; });
}

void ChoosePlate(ViewSettings& settings) {
    const std::string* plate =
        TakeSetting({"separation", 0, "Cyan, Magenta, Yellow, Black or a spot color", ""});
    const std::string* spots = TakeSetting({"spots", 0, "plates, process", "plates"});
    if (!plate) return;
    settings.outputFlags = kSeparations | (spots && *spots == "process" ? kSpotsAsProcess : 0);
    const auto process = FindProcessPlate(plate->c_str());
    const bool isProcess = State<PostScriptOutput>().isPlateUsed = process != std::end(kProcessPlates);
    std::snprintf(settings.plateName, sizeof settings.plateName, "%s", isProcess ? *process : plate->c_str());
    settings.plateColor = {isProcess ? 0 : kColorSpot, {}, 0xFFFF, {}, isProcess ? kModelSpot : kModelCMYK};
    settings.plateColor.components[isProcess ? process - kProcessPlates : 3] = 0xFFFF;
}

// Asks the objects of modules for their inks and fonts.
void CollectResources() {
    State<PostScriptOutput>().pass = PostScriptOutput::kCollectingFonts;
    const auto noteInk = [](void*, const ColorSpec*, const char* name) -> int16_t {
        if (!name) return 0;
        PostScriptOutput& output = State<PostScriptOutput>();
        output.isPlateUsed |= std::strcmp(name, CurrentView().settings.plateName) == 0;
        if (FindProcessPlate(name) == std::end(kProcessPlates)) output.spotColors.insert(name);
        return 0;
    };
    for (const ObjectRef object : ToolObjects()) {
        if (IsRasterObject(object)) continue;
        ListResourcesParams request{object, noteInk, [](void*, int16_t) -> int16_t { return 0; }, nullptr};
        if (SendObjectMessage(object, kMsgListObjectResources, &request))
            State<PlacedLooks>().objects.push_back(object);
        DrawObject(object);
    }
}

std::string Header(const Page& page, double scale) {
    const double width = ToPoints(page.document->width), height = ToPoints(page.document->height);
    std::string header =
        "%!PS-Adobe-3.0 EPSF-3.0\n%%Creator: Orvane\n%%BoundingBox: 0 0 " +
        Numbers({std::ceil(width), std::ceil(height)}) + "\n%%LanguageLevel: 3\n%%DocumentProcessColors: " +
        (CurrentView().settings.outputFlags & kSeparations ? "Black\n" : "Cyan Magenta Yellow Black\n");
    const auto list = [&](const char* keyword, const std::set<std::string>& names, const char* before,
                          const char* behind) {
        for (const std::string& name : names)
            header += std::exchange(keyword, "%%+") + (before + name) + behind + '\n';
    };
    list("%%DocumentNeededResources:", State<PostScriptOutput>().fonts, " font ", "");
    if (!(CurrentView().settings.outputFlags & kSeparations))
        list("%%DocumentCustomColors:", State<PostScriptOutput>().spotColors, " (", ")");
    return header + "%%EndComments\nsave 8 dict begin\n" + kPostScriptProlog + Numbers({0, height}, 4) +
           "translate " + Numbers({1 / scale, -1 / scale}, 8) + "scale\n";
}

// While it lives, the page shows the layers that are wanted, also hidden ones, and no others.
class WantedLayers {
public:
    WantedLayers(Page& page, const EpsfExportRecord& request) : page(page), former(page.layers) {
        if (request.scope != kExportLayers) return;
        const int32_t* const layers = request.layers;
        for (PageLayer& shown : page.layers)
            shown.isVisible =
                layers && std::count(layers + 1, layers + 1 + layers[0], shown.layer->number.value);
    }
    ~WantedLayers() { page.layers = former; }
    WantedLayers(const WantedLayers&) = delete;
    WantedLayers& operator=(const WantedLayers&) = delete;

private:
    Page& page;
    const std::vector<PageLayer> former;
};

Status WritePage(Page& page, const EpsfExportRecord& request) {
    const WantedLayers layers(page, request);
    View& view = CurrentView();
    PostScriptOutput& output = State<PostScriptOutput>();
    const Fixed scale = ToFixed(ScaleFor(page));
    view.drawProcs.SetViewScale(scale, scale);
    ChoosePlate(view.settings);
    CollectResources();

    Looks looks(page, ToPoints(scale),
                HasFadedShapes(*page.document) ? State<PlacedLooks>().objects : std::vector<ObjectRef>());
    State<PlacedLooks>().find = [&](ObjectRef object) { return looks.Find(object); };

    output.pass = PostScriptOutput::kPrinting;
    output.Write(Header(page, ToPoints(scale)));
    const auto objects =
        request.scope == kExportSelection ? ExportedObjects::Selected : ExportedObjects::Printed;
    DrawPageForExporter(page, objects, DrawObject, [&](ObjectRef object) {
        if (const Object* const found = FindObject(object))
            output.painted.push_back({PixelsOf(OuterBounds(*found), ToPoints(scale))});
    });
    output.Write("end restore showpage\n%%EOF\n");
    if (!(view.settings.outputFlags & kSeparations) || output.isPlateUsed) return output.file->Finish();
    ShowAlert(("Nothing on this page has the color " + std::string(view.settings.plateName) + '.').c_str(),
              "OK", "", "");
    return kBadParameter;
}

Status ExportEpsf(const EpsfExportRecord& request) {
    const Document* const document = CurrentDocument();
    if (!document) return kBadParameter;
    FileWriter file;
    if (const Status status = file.Open(request.file->path)) return status;
    View& view = CurrentView();
    if (!BeginCustomDrawing()) return kBadParameter;
    const HDC context = CreateCompatibleDC(nullptr); // for the measures of fonts
    PushDrawingPort(context, 0, 1);
    view.DrawFor(Purpose::Exporter());
    const auto end = [&](PostScriptOutput* output) {
        *output = {};
        State<PlacedLooks>() = {};
        PopDrawingPort(0);
        DeleteDC(context);
        EndCustomDrawing();
    };
    const std::unique_ptr<PostScriptOutput, decltype(end)> output(&State<PostScriptOutput>(), end);
    output->file = &file;
    UsePostScriptProcs(view.drawProcs);
    return WritePage(*document->currentPage, request);
}

void ExportDocumentAs(int32_t, int32_t kind, int32_t, EpsfExportRecord* request) {
    request->status = kind == kEpsfWriter ? ExportEpsf(*request) : kBadParameter;
}
} // namespace

void BuildEpsfExport(HostProcs& procs) {
    procs.ExportDocumentAs = ExportDocumentAs;
}
