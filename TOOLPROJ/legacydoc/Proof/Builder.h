// Builds version 3.5 files record by record, in every form that the module reads.
#pragma once

#include "TOOLPROJ/legacydoc/Proof/Bytes.h"
#include "TOOLPROJ/legacydoc/Proof/Packing.h"

#include <array>
#include <optional>
#include <vector>

namespace proof {
struct Form {
    bool isMac;
    int version;
    bool isCompressed;
};

using Box = std::array<double, 4>; // left, top, right, bottom

constexpr int kSolid = 1, kBlank = 20; // patterns that show only the pen colour, and only the fill colour

struct Record {
    int type = 100;
    Box box{};
    std::string data{};
    std::string owner{};
    uint32_t pen = 0x000000, fill = 0xFFFFFF;
    double penWidth = 1;
    int penPattern = kSolid, fillPattern = kBlank;
    int flags = 0, first = 0, second = 0;
    int dash = 0; // in a Mac's image the pixels to a point
    int chain = 0, link = 0, secondLink = 0, colorPair = 0, angle = 0;
};

struct LayerPlan {
    std::string name;
    std::vector<int> objects{};
    std::optional<uint32_t> color{};
};

class Builder {
public:
    explicit Builder(Form form) : form(form) {}

    Bytes New() const { return {form.isMac}; }
    int Next() const { return int(records.size()); }

    // Add answers the number of a record that no layer lists; Put lists it on the last layer.
    int Add(const Record& record) {
        records.push_back(record);
        return Next() - 1;
    }
    int Put(const Record& record) { return layers.back().objects.emplace_back(Add(record)); }

    std::string File() const {
        const Objects objects = LaidOutObjects();
        Bytes file = New();
        file.Longs({SizeOf(objects.table), SizeOf(objects.sections[0]), 42 * int64_t(layers.size())});
        file.Longs({SizeOf(scales)});
        file.Longs({0, kStrangeSize}).At(52);
        if (form.isMac) {
            file.Shorts({form.version, form.isCompressed ? 2 : 0});
        } else {
            file.Chars({1, form.version}).Shorts({form.isCompressed});
            if (form.version > 105) file.Longs({kStrangeSize}).Raw(Strange()); // the preview
            file.Raw(New().Longs({0, 0, kStrangeSize}).At(128));
        }
        file.Raw(DocumentRecord(int(objects.sections.size()) - 1)).Raw(std::string(48, '\0'));

        const auto section = [&](const std::string& plain) {
            file.Raw(form.isCompressed ? Packed(plain, !form.isMac && form.version >= 107) : plain);
        };
        section(objects.table);
        for (const std::string& data : objects.sections) section(data);
        for (const std::string& data : LayerSections()) section(data);
        section(scales);
        section(New().Raw(std::string(8, '\xFF')).At(size_t(8) * kBlank));
        section(New().Color(0xFFFFFF).Color(kPaletteColor).At(1536));
        section(New().At(96));
        for (int i = 0; i < (form.isMac ? 2 : 3); ++i) section(Strange()); // one of each kind of extension
        section(New().At(486));
        section(New().At(350));
        Bytes sizes = New();
        for (const std::string& table : tables) sizes.Longs({SizeOf(table)});
        section(sizes.At(40));
        for (const std::string& table : tables) section(table);
        if (form.isMac) return file;
        for (const std::string& trailing : {resourceIndex, resourceData}) {
            file.Longs({SizeOf(trailing)});
            section(trailing);
        }
        return file;
    }

    static constexpr uint32_t kPaletteColor = 0x996633; // entry 1 of the colour table
    static constexpr int kPageWidth = 600, kPageHeight = 780;

    const Form form;
    std::vector<Record> records{3};
    std::vector<LayerPlan> layers;
    std::array<std::string, 6> tables; // dashes, colours, line ends, colour pairs, fonts, one more
    std::string scales, resourceIndex, resourceData;
    bool hasSmallPoints = false; // 75 to the inch, which only a Mac has
    int macroGroup = -1;
    std::string macroName;

private:
    static constexpr int kStrangeSize = 333;

    // For the blocks that a reader passes over: bytes that no compression shortens.
    static std::string Strange() {
        std::string bytes;
        for (int i = 0; i < kStrangeSize; ++i) bytes += char(i * 37);
        return bytes;
    }

    struct Objects {
        std::string table;
        std::vector<std::string> sections; // a Mac's one block, or the index and the blocks
    };

    Objects LaidOutObjects() const {
        constexpr size_t kRecordsInSegment = 762, kSegmentSize = 65536, kFullBlock = 1000;
        Bytes table = New();
        std::vector<std::string> blocks(1);
        for (size_t n = 0; n < records.size(); ++n) {
            if (!form.isMac && n % kRecordsInSegment == 0) table.At(n / kRecordsInSegment * kSegmentSize);
            if (!form.isMac && blocks.back().size() > kFullBlock) blocks.emplace_back();
            table.Raw(Stored(records[n], int(blocks.size() - 1) << 16 | SizeOf(blocks.back())));
            blocks.back() += records[n].data;
        }
        if (form.isMac) return {table, blocks};
        Bytes index = New();
        for (const std::string& block : blocks) index.Longs({0, 1, SizeOf(block), 0});
        blocks.insert(blocks.begin(), index);
        return {table, blocks};
    }

    std::string Stored(const Record& record, int dataPlace) const {
        const auto [left, top, right, bottom] = record.box;
        const int width = int(record.penWidth * 256);
        return New()
            .Corners(left, top, right, bottom, false)
            .Chars(
                {record.type, width >> 8, width >> 8, width, width, 8, record.penPattern, record.fillPattern})
            .Shorts({record.flags})
            .Longs({dataPlace, SizeOf(record.data)})
            .Shorts({record.first, record.second, record.dash, 0, 1})
            .Shorts({record.chain, record.link, record.secondLink, 0, record.colorPair})
            .Color(record.pen)
            .Color(record.fill)
            .Shorts({record.angle, 0})
            .Corners(left, top, right, bottom, true)
            .At(82)
            .Raw(record.owner)
            .At(86);
    }

    // The records, then each layer's list.
    std::vector<std::string> LayerSections() const {
        std::vector<std::string> sections(1);
        for (const LayerPlan& layer : layers) {
            Bytes list = New().Shorts({0});
            for (const int number : layer.objects) list.Shorts({number});
            Bytes record = New().Longs({SizeOf(list)}).Shorts({SizeOf(list) / 2});
            record.Chars({0, 1, 1, 0}).Shorts({layer.color.has_value(), 0, 0});
            sections[0] += record.Color(layer.color.value_or(0)).Counted(layer.name).At(42).data;
            sections.push_back(list);
        }
        return sections;
    }

    std::string DocumentRecord(int blockCount) const {
        std::string eighth("\x3F\xFC\x80\0\0\0\0\0\0\0", 10); // as an 80-bit real
        if (!form.isMac) std::reverse(eighth.begin(), eighth.end());
        Bytes record = New().Longs({blockCount}).At(74).Shorts({hasSmallPoints});
        record.At(86).Raw(eighth).At(112).Shorts({kBlank});
        record.At(144).Shorts({macroGroup});
        if (form.isMac) record.Shorts({kPageWidth, kPageHeight});
        record.At(170).Shorts({Next()}).At(208).Shorts({int64_t(layers.size())}).At(282).Name(macroName);
        record.At(1362 + 8).Fixeds({1, 72, 1, 1}).Counted("in");
        record.At(1686 + 4 * 7).Longs({kStrangeSize});
        record.At(1766).Fixeds({36.5}).At(1894).Fixeds({700});
        if (!form.isMac) record.At(2048).Fixeds({kPageWidth, kPageHeight});
        return record.At(2100);
    }
};
} // namespace proof
