// A page whose objects the module writes, and the groups of the file.
#pragma once

#include "Platform/Host/Application.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Output/Export/Formats.h"

#include <cstdio>
#include <fstream>
#include <gmock/gmock.h>
#include <sstream>
#include <unistd.h>

constexpr RGBColor kWhite{0xffff, 0xffff, 0xffff}, kRed{0xffff, 0, 0}, kBlue{0, 0, 0xffff};

// In whole points.
constexpr FixedRect Rect(int top, int left, int bottom, int right) {
    return {top * kFixedOne, left * kFixedOne, bottom * kFixedOne, right * kFixedOne};
}

class WrittenDrawing : public testing::Test {
protected:
    using Groups = std::vector<std::string>; // "10=1.5"

    WrittenDrawing() {
        application.LoadModules({MODULE_FOLDER "/DXF.ZVT"});
        host->NewDocumentOfKind(kDocumentIllustration);
        hostGlobals->hostServices->documents->SetDocumentSize(612 * kFixedOne, 792 * kFixedOne);
    }

    static ObjectRef Add(int16_t kind, const FixedRect& frame, const RGBColor* fill, const RGBColor* pen,
                         Fixed width = kFixedOne) {
        const ObjectRef object = host->NewObject();
        host->SetObjectKind(kind, object);
        host->SetObjectFrame(object, &frame);
        host->InsertObject(object);
        ColorSpec color;
        if (fill) host->MakeColorFromRGB(*fill, &color);
        host->SetObjectFill(object, fill ? kFillColor : kFillNone, &color, fill ? sizeof color : 0, nullptr);
        if (pen) host->MakeColorFromRGB(*pen, &color);
        host->SetObjectPen(object, pen ? kFillColor : kFillNone, &color, pen ? sizeof color : 0, nullptr);
        PenRecord nib{};
        nib.width = nib.height = width;
        host->SetObjectLineStyle(object, 1, &nib, sizeof nib);
        return object;
    }

    ~WrittenDrawing() override { std::remove(Path().c_str()); }

    // Several test programs run at a time.
    static std::string Path() { return testing::TempDir() + "written-" + std::to_string(getpid()) + ".dxf"; }

    static std::string Bytes() {
        std::stringstream bytes;
        bytes << std::ifstream(Path(), std::ios::binary).rdbuf();
        return bytes.str();
    }

    static Groups FileGroups() {
        std::istringstream file(Bytes());
        Groups groups;
        std::string code, value;
        while (std::getline(file, code) && std::getline(file, value)) {
            if (!value.empty() && value.back() == '\r') value.pop_back();
            const size_t start = value.find_first_not_of(' ');
            groups.push_back(std::to_string(std::stoi(code)) + '=' +
                             (start == std::string::npos ? "" : value.substr(start)));
        }
        return groups;
    }

    // What the file has between two groups, the last of them left out.
    static Groups Between(const char* first, const char* last) {
        const Groups all = FileGroups();
        const auto start = std::ranges::find(all, first);
        return {start, std::find(start, all.end(), last)};
    }

    // Writes the page and answers its entities.
    static Groups Entities(const std::string& options = "", int32_t scope = kExportPage) {
        EXPECT_TRUE(SaveFile(Path(), scope, options).Succeeded());
        Groups groups = Between("2=ENTITIES", "0=ENDSEC");
        if (!groups.empty()) groups.erase(groups.begin());
        return groups;
    }

    Application application;
};
