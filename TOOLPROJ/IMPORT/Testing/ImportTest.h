// The Import module with an open document, and streams of records to give it.
#pragma once

#include "Platform/GraphicsFilters/Support/RecordBuilder.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Program/Scenes/Testing/SceneTest.h"
#include "TOOLPROJ/IMPORT/Testing/ReplayedFilters.h"

#include <gmock/gmock.h>

constexpr OwnerCode kImport = FourCC("ioft");

inline SceneBounds BoundsIn(const ReportedObject& object) {
    return {object.bounds[0], object.bounds[1], object.bounds[2], object.bounds[3]};
}

// What lies on a page, with the group that an import makes of everything taken apart.
inline std::vector<ReportedObject> Imported(size_t page = 0) {
    const std::vector<ReportedObject> objects = MakeReport().pages.at(page).objects;
    return objects.size() == 1 && objects[0].kind == "group" ? objects[0].members : objects;
}

// "group(rectangle text:words)".
inline std::string Kinds(const std::vector<ReportedObject>& objects) {
    std::string kinds;
    for (const ReportedObject& object : objects) {
        kinds += (kinds.empty() ? "" : " ") + object.kind + (object.text ? ":" + *object.text : "");
        if (object.kind == "group") kinds += "(" + Kinds(object.members) + ")";
    }
    return kinds;
}

using R = RecordBuilder;

struct Records {
    Records(std::initializer_list<RecordBuilder> records) {
        for (const RecordBuilder& record : records)
            bytes.append(record.Finished().begin(), record.Finished().end());
    }
    Records operator+(const Records& more) const {
        Records all = *this;
        all.bytes += more.bytes;
        return all;
    }

    std::string bytes;
};

// A picture of 200 x 100 points, whose y axis runs upwards unless it is told otherwise.
inline Records PictureStart(const char* name = "", bool runsDown = false) {
    return {R(kBeginPicture).At(20).Name(name),
            R(kVdcExtent).Point(0, runsDown ? 100 : 0).Point(200, runsDown ? 0 : 100),
            R(kViewportSpecMode).Int16(kViewportMetric).At(24).Double(25.4 / 72), R(kBeginPictureBody)};
}

inline Records Drawing(const Records& body, bool runsDown = false) {
    return Records{R(kBeginMetafile)} + PictureStart("", runsDown) + body +
           Records{R(kEndPicture), R(kEndMetafile)};
}

inline StreamColour Colour(uint32_t rgb) {
    return {kColourRgb, {}, {uint8_t(rgb >> 16), uint8_t(rgb >> 8), uint8_t(rgb), 0}};
}

inline Records SolidFill(uint32_t rgb) {
    return {R(kInteriorStyle).Int16(kInteriorSolid), R(kFillColour).Put(Colour(rgb))};
}

inline RecordBuilder Box(double left, double bottom, double right, double top) {
    return R(kRectangle).Point(left, bottom).Point(right, top);
}

inline RecordBuilder Words(int32_t code, std::string_view characters, bool isFinal = true) {
    return (code == kText ? R(code).Point(100, 50) : R(code)).Int16(isFinal).Int16(0).Counted(characters);
}

struct RecordsTest : SceneTest {
    explicit RecordsTest(const std::vector<std::string>& modules = {"Import"}) : SceneTest(modules) {}

    // Into a new document.
    void Open(const Records& records, int32_t row = kRowOfCgm) {
        Play("new");
        const ImportFileParams request = ReplayedFilters::Import(records.bytes, row);
        ASSERT_EQ(request.result, kFileDone) << request.message;
        host->UpdateDocumentAfterImport();
        host->RefreshDocumentWindow();
    }

    ReplayedFilters filters;
};
