// The line types of the file: the patterns that the host offers, and those that objects have besides.
#include "Core/API/Layers.h"
#include "Core/API/Objects.h"
#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DXF/Export/Writer.h"

#include <algorithm>
#include <cstdlib>
#include <unordered_set>

namespace {
bool IsSameDash(const DashRecord& a, const DashRecord& b) {
    return a.count == b.count && std::equal(a.lengths, a.lengths + a.count, b.lengths, [](Fixed x, Fixed y) {
               return std::abs(x - y) <= kDxfPrecision;
           });
}

auto FindDash(const DashRecord& dash) {
    return std::ranges::find_if(dxfWriter.dashes,
                                [&](const DashRecord& known) { return IsSameDash(known, dash); });
}

void TakeHostPatterns() {
    int32_t count = 0;
    const Block<DashRecord> patterns = host->GetDashPatterns(&count);
    if (!patterns) return;
    dxfWriter.dashes.assign(&patterns[0], &patterns[0] + count);
    host->DisposeBlock(patterns);
}

class DashCollector {
public:
    void TakeObject(ObjectRef object) {
        if (host->GetObjectKind(object) == kObjKindGroup || object == kSelection) {
            const int32_t count = host->CountMembers(object);
            for (int32_t i = 0; i < count; ++i) TakeObject(host->GetMember(object, i));
            return;
        }
        const AttributeRef style = host->GetObjectLineStyle(object);
        if (style && seen.insert(style.value).second) TakeLineStyle(style);
    }

private:
    static void TakeLineStyle(AttributeRef style) {
        LineStyleDescription description;
        if (host->GetLineStyleDescription(style, &description) != kNoError) return;
        if (description.hasDash && FindDash(description.dash) == dxfWriter.dashes.end())
            dxfWriter.dashes.push_back(description.dash);
        host->DisposeLineStyleDescription(&description);
    }

    std::unordered_set<int32_t> seen; // objects share their line styles
};
} // namespace

void CollectDxfDashes() {
    TakeHostPatterns();
    DashCollector collector;
    if (dxfWriter.requestParams->scope == kExportSelection) {
        collector.TakeObject(kSelection);
        return;
    }
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    for (const LayerRef layer : DxfExportLayers())
        for (int32_t i = 1; i <= pages.CountLayerObjects(layer); ++i)
            collector.TakeObject(pages.GetNthLayerObject(layer, i));
}

std::string DxfDashName(const DashRecord& dash) {
    const auto found = FindDash(dash);
    return found == dxfWriter.dashes.end() ? kDxfContinuous
                                           : "DASH" + std::to_string(found - dxfWriter.dashes.begin() + 1);
}

std::string GetDxfLineTypeName() {
    const ViewSettings& settings = *hostGlobals->currentView->settings;
    return settings.hasDash ? DxfDashName(settings.dash) : kDxfContinuous;
}
