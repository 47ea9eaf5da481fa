#pragma once

#include "Core/API/HostServices.h"
#include "Platform/Host/Output/Export/Formats.h"
#include "Program/Scenes/Testing/SceneTest.h"

#include <fstream>
#include <gmock/gmock.h>

struct LegacyTest : SceneTest {
    explicit LegacyTest(const std::vector<std::string>& modules = {"legacydoc", "Gradient", "measure"})
        : SceneTest(modules) {}

    void GoOutAndIn() { Play("save out.zvs\n open \"" + Written("out.zvs") + "\""); }

    static std::vector<uint8_t> BytesOfFile(const std::string& path) {
        std::ifstream file(path, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    FileOutcome Open(const std::vector<uint8_t>& bytes) {
        const std::string path = Written("changed.zvs");
        std::ofstream(path, std::ios::binary)
            .write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
        return OpenFile(path);
    }

    static std::vector<std::string> Kinds() {
        std::vector<std::string> kinds;
        const Report report = MakeReport();
        for (const ReportedObject& object : report.pages[0].objects)
            kinds.push_back(object.owner.empty() ? object.kind : object.owner);
        return kinds;
    }
    static void Redraw() {
        host->RefreshDocumentDisplay();
        host->RefreshDocumentViews(1);
    }
    template <class Suite> static const Suite* SuiteOf(const char* name) {
        const void* suite = nullptr;
        host->GetBasicSuite()->AcquireSuite(name, 1, &suite);
        return static_cast<const Suite*>(suite);
    }
    static const PageSuite& Pages() { return *hostGlobals->hostServices->pages; }
};
