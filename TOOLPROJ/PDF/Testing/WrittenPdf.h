// Documents that are saved as PDF and read by other programs.
#pragma once

#include "Core/API/TextRecords.h"
#include "Platform/Host/Document/Views/Pages.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Host/Output/Export/Formats.h"
#include "Program/Scenes/Testing/SceneTest.h"

#include <fstream>
#include <gmock/gmock.h>
#include <sstream>

inline std::string ReadBytes(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

inline size_t CountOf(const std::string& text, const std::string& part) {
    size_t count = 0;
    for (size_t at = text.find(part); at != std::string::npos; at = text.find(part, at + 1)) ++count;
    return count;
}

class WrittenPdf : public SceneTest {
protected:
    explicit WrittenPdf(const std::vector<std::string>& modules = {"pdfwriter"}) : SceneTest(modules) {}

    static const PageSuite& Pages() { return *hostGlobals->hostServices->pages; }
    template <class Table> static const Table* Suite(const char* name) {
        const void* table = nullptr;
        host->GetBasicSuite()->AcquireSuite(name, 1, &table);
        host->GetBasicSuite()->ReleaseSuite(name, 1); // the host's own stay
        return static_cast<const Table*>(table);
    }
    std::string Path() const { return Written("out.pdf"); }

    // What a command writes, which must succeed without a complaint. FILE stands for the PDF file.
    std::string Run(std::string command) const {
        command.replace(command.find("FILE"), 4, "'" + Path() + "'");
        EXPECT_EQ(
            std::system((command + " >'" + Written("said") + "' 2>'" + Written("complaints") + "'").c_str()),
            0)
            << command;
        EXPECT_EQ(ReadBytes(Written("complaints")), "") << command;
        return ReadBytes(Written("said"));
    }

    // Answers the file's bytes.
    std::string Save(bool forPrinter = false) const {
        EXPECT_TRUE(
            SaveFile(Path(), kExportPage, forPrinter ? "OutputRez,Printer" : "OutputRez,Screen").Succeeded());
        Run("qpdf --check FILE");
        return ReadBytes(Path());
    }

    // A text of one line or more. The function styles parts of it, with Style.
    static ObjectRef AddText(
        int top, const std::string& characters, const std::string& font, int size,
        const std::function<void()>& styleParts = [] {}) {
        const ObjectRef object = host->NewObject();
        host->SetObjectKind(kObjKindText, object);
        const FixedRect frame{top << 16, 50 << 16, (top + 100) << 16, 550 << 16};
        host->SetObjectFrame(object, &frame);
        host->InsertObject(object);
        host->InsertText(characters.data(), int32_t(characters.size()), nullptr);
        PascalString name;
        CopyName(font, name, sizeof name);
        Style(0, int32_t(characters.size()), kCharFont | kCharSize, [&](TextStyle& style) {
            style.font = host->GetFontNumber(name);
            style.size = int16_t(size);
            EXPECT_NE(style.font, 0) << font << " isn't installed";
        });
        styleParts();
        host->RelayoutText(nullptr);
        host->DrawActiveText();
        return object;
    }
    static void Style(int32_t start, int32_t end, uint32_t what,
                      const std::function<void(TextStyle&)>& change) {
        TextStyle style{};
        change(style);
        host->SetTextSelection(start, end, nullptr);
        host->SetTextStyle(what, &style, 0, nullptr);
    }
    static void Face(int32_t start, int32_t end, uint8_t face) {
        Style(start, end, kApplyFace, [&](TextStyle& style) { style.face = face; });
    }

    // The pixels, of two for a point, that have nothing like them within two pixels in the other picture: the
    // host's of the current page, and Poppler's of the file's first.
    int CountDifferentPixels() const {
        const Page& page = *CurrentDocument()->currentPage;
        const auto drawn = Picture(PageArea(page), 2, 0xffffff, [&] { DrawPage(page); });
        const int width = drawn->Width(), height = drawn->Height();
        const std::string file = Run("pdftoppm -r 144 -l 1 FILE");
        EXPECT_THAT(file.substr(0, 20),
                    testing::StartsWith("P6\n" + std::to_string(width) + " " + std::to_string(height)));
        const auto* read =
            reinterpret_cast<const uint8_t*>(file.data()) + file.size() - size_t(width) * size_t(height) * 3;
        std::vector<uint8_t> own;
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                for (const int shift : {16, 8, 0}) own.push_back(uint8_t(drawn->Row(y)[x] >> shift));

        const auto liesWithin = [&](const uint8_t* one, const uint8_t* other, int x, int y) {
            constexpr int kReach = 2, kTolerance = 48;
            const ptrdiff_t at = (ptrdiff_t(y) * width + x) * 3;
            for (int c = 0; c < 3; ++c) {
                int least = other[at + c], most = least;
                for (int v = std::max(y - kReach, 0);
                     one[at + c] != other[at + c] && v <= std::min(y + kReach, height - 1); ++v)
                    for (int h = std::max(x - kReach, 0); h <= std::min(x + kReach, width - 1); ++h) {
                        least = std::min<int>(least, other[(v * width + h) * 3 + c]);
                        most = std::max<int>(most, other[(v * width + h) * 3 + c]);
                    }
                if (one[at + c] < least - kTolerance || one[at + c] > most + kTolerance) return false;
            }
            return true;
        };
        int count = 0;
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                count += !liesWithin(own.data(), read, x, y) || !liesWithin(read, own.data(), x, y);
        return count;
    }
};
