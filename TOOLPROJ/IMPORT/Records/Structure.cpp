// Records that begin and end pictures, segments, figures, regions, groups and layers.
#include "TOOLPROJ/IMPORT/Records/StdMap.h"

#include "TOOLPROJ/IMPORT/Suites.h"

namespace import {
namespace {
constexpr double kLargestPage = 32767; // points

DoublePoint SizeOfDocument(DocumentRef target) {
    const DocumentSuite& documents = *suites.documentSuite;
    const DocumentRef current = documents.GetCurrentDocument();
    if (target) documents.SetCurrentDocument(target);
    ZVFixedPoint size;
    documents.GetDocumentSize(&size.h, &size.v);
    if (target) documents.SetCurrentDocument(current);
    return InitDoublePointFromFixed(size);
}

// Between pictures the corners are taken as they are.
void HandleBeginSegment(CImport& importer, const Record& record) {
    const DoubleRect corners = record.Corners(24);
    importer.BeginSegment(record.Int32(), record.Name(72),
                          importer.HasPicture() ? importer.MapImportRect(corners) : corners);
}

void HandleEndSegment(CImport& importer, const Record&) {
    importer.EndSegment();
}

void HandleBeginFigure(CImport& importer, const Record&) {
    importer.BeginFigure();
}

void HandleEndFigure(CImport& importer, const Record&) {
    importer.EndFigure();
}

void HandleBeginProtectionRegion(CImport& importer, const Record& record) {
    importer.Picture().regions.BeginRegion(record.Int32());
}

void HandleEndProtectionRegion(CImport& importer, const Record&) {
    importer.Picture().regions.EndRegion();
}

void HandleObjectTransparency(CImport& importer, const Record& record) {
    importer.Picture().groupTransparency = {uint8_t(std::clamp<int>(record.Int16(), 1, 255)),
                                            record.Int16(18)};
}

// The rectangle in the record isn't needed: a group's bounds are those of its members.
void HandleBeginGroup(CImport& importer, const Record&) {
    importer.Picture().BeginGroup();
}

void HandleEndGroup(CImport& importer, const Record&) {
    importer.AddObject(importer.Picture().EndGroup(), AttributeKind::kNone);
}

void HandleCollectedObjects(CImport& importer, const Record& record) {
    importer.Picture().ApplyPictureLayerFlags(uint32_t(record.Int16(20)));
}

void HandleApplicationData(CImport& importer, const Record& record) {
    constexpr int32_t kGuideLayerId = -2;
    const int32_t identifier = record.Int32();
    if (identifier == kDataBeginGuides) {
        importer.Picture().PlacePictureLayer(kGuideLayerId, "", true);
        importer.Picture().guideMode = true;
    } else if (identifier == kDataEndGuides) {
        importer.Picture().PopPictureLayer();
        importer.Picture().guideMode = false;
    }
    importer.DispatchRecord(identifier, record, kApplicationDataTable);
}

constexpr RecordEntry kEntries[] = {
    {kEndMetafile, Replaceable<&CImport::HandleEndMetafile>},
    {kBeginPicture, Replaceable<&CImport::HandleBeginPicture>},
    {kBeginPictureBody, Replaceable<&CImport::SetUpPageFromExtent>},
    {kEndPicture, Replaceable<&CImport::HandleEndPicture>},
    {kBeginSegment, HandleBeginSegment},
    {kEndSegment, HandleEndSegment},
    {kBeginFigure, HandleBeginFigure},
    {kEndFigure, HandleEndFigure},
    {kBeginProtectionRegion, HandleBeginProtectionRegion},
    {kEndProtectionRegion, HandleEndProtectionRegion},
    {kBeginGroup, HandleBeginGroup},
    {kEndGroup, HandleEndGroup},
    {kLayerBegin, Replaceable<&CImport::HandleLayerBegin>},
    {kLayerEnd, Replaceable<&CImport::HandleLayerEnd>},
    {kCollectedObjects, HandleCollectedObjects},
    {kObjectTransparency, HandleObjectTransparency},
    {kApplicationData, HandleApplicationData},
    {kDataOfPresentations[0], Replaceable<&CImport::HandleApplicationDataCode>, kApplicationDataTable},
    {kDataOfPresentations[1], Replaceable<&CImport::HandleApplicationDataCode>, kApplicationDataTable},
    {kDataOfPresentations[2], Replaceable<&CImport::HandleApplicationDataCode>, kApplicationDataTable},
};
} // namespace

const RecordEntries kStructureRecords = kEntries;

void CImport::HandleBeginPicture(const Record& record) {
    BeginPicture(record.Name(20));
}

void CImport::SetUpPageFromExtent(const Record&) {
    CPicture& current = Picture();
    const double width = std::abs(current.vdcExtent.Width()), height = std::abs(current.vdcExtent.Height());
    const int32_t mode = current.viewportSpecMode;
    double scale = 1;
    if (mode == kViewportMetric) {
        scale = PointsInUnit(current.metricScaleFactor);
    } else if ((mode == 0 || mode == 2) && width > 0 && height > 0) {
        const DoublePoint page = SizeOfDocument(targetDocument);
        scale = std::min(page.x / width, page.y / height);
    }
    if (!(scale > 0 && scale * std::max(width, height) <= kLargestPage)) scale = 1;
    current.mapping.scaleX = current.mapping.scaleY = scale;
    if (mode != kViewportMetric || targetDocument) return;
    // All pages have one size, which is to have room for each.
    const DoublePoint earlier = HasInsertedPages() ? SizeOfDocument(targetDocument) : DoublePoint();
    suites.documentSuite->SetDocumentSize(DoubleToFixed(std::clamp(scale * width, earlier.x, kLargestPage)),
                                          DoubleToFixed(std::clamp(scale * height, earlier.y, kLargestPage)));
}

void CImport::HandleLayerBegin(const Record& record) {
    constexpr int32_t kLayerOfDocument = -3;
    // The picture's first layer is one that the page has; but a document that a file is placed in keeps the
    // names of its own.
    if (targetDocument && !HasInsertedPages() && Picture().layerCount == 0)
        Picture().PlacePictureLayer(kLayerOfDocument, "", false);
    Picture().PlacePictureLayer(record.Int32(), record.Name(24), false);
}

} // namespace import
