// Units, grids, guides and drawing scales.
#include "TOOLPROJ/legacydoc/Read/Reader.h"

#include <cstring>

namespace {
const GuideSuite& Guides() {
    return *hostGlobals->hostServices->guides;
}

// A unit that has no length can't be worked with: the document keeps its own.
void ConvertGridRecord(const GridRecord& stored, GridRecord& grid) {
    if (stored.unit <= 0) return;
    grid = stored;
    if (grid.unitName[0] >= sizeof grid.unitName) std::memcpy(grid.unitName, "\1 ", 3);
}

void ApplyGridRecords(const LegacyDocRecord& record, DocumentRecord& document) {
    for (size_t i = 0; i < std::size(record.grids); ++i)
        ConvertGridRecord(record.grids[i], document.grids[i]);
    document.gridIndex = size_t(record.gridIndex) < std::size(record.grids) ? record.gridIndex : int16_t(0);
    ConvertGridRecord(record.grids[document.gridIndex], document.grid);
    document.measuringUnit = document.grid.unit;
    document.rulersVisible = record.rulersVisible;
    std::ranges::copy(document.grid.unitName, document.unitName);
    document.unitName[sizeof document.unitName - 1] = 0;
}

void ApplyLegacyDocumentValues(const Reader& reader, DocumentRecord& document) {
    const LegacyDocRecord& record = reader.state.docRecord;
    const bool isMacFile = reader.state.isMacFile;
    document.gridFraction = ExtendedToDouble(record.gridFraction, isMacFile);
    if (document.gridFraction == 0) document.gridFraction = 0.5;
    document.gridSpacing = host->ConvertFixedToDouble(document.measuringUnit) * document.gridFraction;
    document.gridSecondSpacing =
        ExtendedToDouble(record.gridSecondSpacing, isMacFile) != 0 ? document.gridSpacing : 0;
    document.gridVisible = record.gridVisible;
    document.axisVisible = record.axisVisible;
    document.gridSwitches[0] = 1;
    if (record.axisDivisions > 0) document.axisDivisions = record.axisDivisions;
    document.gridSetting = record.gridSetting;
    const Fixed factor = host->MakeFixedRatio(72, reader.guideUnitFlag ? 75 : 72);
    for (size_t list = 0; list < std::size(record.guides); ++list)
        std::ranges::transform(record.guides[list], document.guides[list],
                               [&](Fixed position) { return host->MultiplyFixed(position, factor); });
    document.guideSettingCopy = document.guideSetting;
    document.anglesCounterClockwise = record.anglesCounterClockwise;
    std::ranges::fill(document.unitLabel, 0);
    CountedText(record.unitLabel).copy(document.unitLabel, sizeof document.unitLabel - 1);
    document.precision = record.precision;
}

// A Mac file has one whole number: a reduction, or an enlargement when it is negative.
void ReadScale(FieldReader entry, bool isMacFile, DrawingScale& scale) {
    if (isMacFile) {
        const auto ratio = entry.Get<int16_t>(4);
        scale.horizontal = scale.vertical = host->ConvertDoubleToFixed(ratio <= 0 ? -ratio : 1.0 / ratio);
        FixedRect page;
        Pages().GetPageFrame({}, &page);
        scale.originH = page.left;
        scale.originV = page.top;
    } else {
        entry(scale.originV, scale.originH, scale.horizontal, scale.vertical).Skip(16);
    }
    CountedText(entry.Take(entry.Left())).copy(scale.name, sizeof scale.name - 1);
}

void ApplyDrawingScales(const LegacyDocState& state) {
    const int32_t entrySize = state.isMacFile ? 26 : 52;
    for (FieldReader table = state.Fields(Contents(state.scaleTable)); table.Left() >= entrySize;) {
        DrawingScale scale{};
        ReadScale(table.Part(entrySize), state.isMacFile, scale);
        if (scale.horizontal && scale.vertical) host->AddDrawingScale(&scale);
    }
    host->DrawingScalesChanged();
}

// Grids and guides are made on the current page, so each is that in turn.
template <class Work> void ForEachPage(Work work) {
    const PageRef before = Pages().GetCurrentPage();
    const LayerRef layer = Pages().GetCurrentLayer();
    for (int32_t i = 1, count = Pages().CountPages(); i <= count; ++i) {
        const PageRef page = Pages().GetNthPage(i);
        Pages().SetCurrentPage(page);
        work(page);
    }
    Pages().SetCurrentPage(before);
    Pages().SetCurrentLayer(layer);
}
} // namespace

void ApplyLegacyDocumentSettings(const Reader& reader) {
    DocumentRecord& document = *hostGlobals->currentDocument;
    ApplyGridRecords(reader.state.docRecord, document);
    ApplyLegacyDocumentValues(reader, document);
    host->SetDocumentGrid(&document.grid);
    host->SendNotification(kNotifyDocumentSetupChanged, nullptr);
    ApplyDrawingScales(reader.state);
}

void ApplyGuidesToPages() {
    constexpr int32_t kKindOfList[] = {2, 1};
    DocumentRecord& document = *hostGlobals->currentDocument;
    ForEachPage([&](PageRef page) {
        if (!Guides().HasPageGuides(page) && !Guides().NewPageGuides(page)) return;
        for (size_t list = 0; list < std::size(kKindOfList); ++list)
            for (const Fixed position : document.guides[list])
                if (!position || !Guides().AddPageGuide(page, kKindOfList[list], position)) break;
        Guides().SetGuidesSnap(page, document.guideSetting);
        Guides().SetGuidesLocked(page, document.guideSettingCopy);
    });
    std::memset(document.guides, 0, sizeof document.guides);
}

void ApplyGridToPages() {
    const DocumentRecord& document = *hostGlobals->currentDocument;
    PageGrid grid{};
    grid.isVisible = document.gridVisible;
    grid.divisionsH = grid.divisionsV = 2 * document.gridFraction;
    if (grid.divisionsH != 0)
        grid.spacingH = grid.spacingV = host->ConvertDoubleToFixed(document.gridSpacing / grid.divisionsH);
    grid.style = document.gridSecondSpacing != 0;
    // Its two switches for snapping stay off: they are on in every file, and nothing here could change them.
    ForEachPage([&](PageRef page) {
        if (Guides().HasPageGrid(page) || Guides().NewPageGrid(page)) Guides().SetPageGrid(page, &grid);
    });
}
