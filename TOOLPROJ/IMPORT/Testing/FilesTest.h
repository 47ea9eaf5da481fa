// Opens files through the filters that come with the program.
#pragma once

#include "Platform/Host/Output/Export/Formats.h"
#include "TOOLPROJ/IMPORT/Testing/ImportTest.h"

constexpr uint32_t kWhite = 0xFFFFFF, kRed = 0xFF0000, kBlue = 0x0000FF;

// Pages of 200 x 100 points, each with its content, and with Helvetica as /F. Further objects have the
// numbers from 3 on.
inline std::string Pdf(const std::vector<std::string>& pages, const std::string& resources = "",
                       const std::string& trailer = "", const std::string& catalog = "",
                       const std::vector<std::string>& further = {}) {
    std::vector<std::string> objects{"<</Type/Catalog/Pages 2 0 R" + catalog + ">>",
                                     "<</Type/Pages/Count " + std::to_string(pages.size()) + "/Kids["};
    objects.insert(objects.end(), further.begin(), further.end());
    for (const std::string& content : pages) {
        objects[1] += std::to_string(objects.size() + 1) + " 0 R ";
        objects.push_back("<</Type/Page/Parent 2 0 R/MediaBox[0 0 200 100]/Contents " +
                          std::to_string(objects.size() + 2) +
                          " 0 "
                          "R/Resources<</Font<</F<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/"
                          "WinAnsiEncoding>>>>" +
                          resources + ">>>>");
        objects.push_back("<</Length " + std::to_string(content.size()) + ">>stream\n" + content +
                          "\nendstream");
    }
    objects[1] += "]>>";
    std::string file = "%PDF-1.4\n",
                table = "xref\n0 " + std::to_string(objects.size() + 1) + "\n0000000000 65535 f \n";
    for (size_t i = 0; i < objects.size(); ++i) {
        table += std::to_string(10'000'000'000 + file.size()).substr(1) + " 00000 n \n";
        file += std::to_string(i + 1) + " 0 obj\n" + objects[i] + "\nendobj\n";
    }
    return file + table + "trailer<</Root 1 0 R/Size " + std::to_string(objects.size() + 1) + trailer +
           ">>\nstartxref\n" + std::to_string(file.size()) + "\n%%EOF\n";
}

struct FilesTest : SceneTest {
    FilesTest() : SceneTest({"Import", "Gradient"}) {}

    FileOutcome TryToOpen(const std::string& name, const std::string& content) const {
        std::ofstream(Written(name), std::ios::binary) << content;
        return OpenFile(Written(name));
    }
    void Open(const std::string& name, const std::string& content) const {
        const FileOutcome outcome = TryToOpen(name, content);
        ASSERT_TRUE(outcome.Succeeded()) << outcome.message;
    }
};
