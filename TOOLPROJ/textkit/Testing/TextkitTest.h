// The module's tests play scenes, and look at stories and lines.
#pragma once

#include "Core/API/TextFlow.h"
#include "Program/Scenes/Testing/SceneTest.h"

#include <string>

// The same words for the same count, some of them long.
inline std::string Words(int count) {
    constexpr const char* kWords[] = {"the", "harbour", "of",         "lanterns", "and",
                                      "a",   "quiet",   "tide",       "carries",  "letters",
                                      "to",  "island",  "lighthouses"};
    std::string text;
    for (int i = 0; i < count; i++)
        text += std::string(i ? " " : "") + kWords[(i * i + i / 3) % std::size(kWords)];
    return text;
}

class TextkitTest : public SceneTest {
protected:
    explicit TextkitTest(const std::vector<std::string>& modules = {"textkit", "rasterio"})
        : SceneTest(modules) {}

    static std::string Place(double x, double y) { return std::to_string(x) + "," + std::to_string(y); }

    // An empty frame of the Text Object tool.
    ObjectRef Frame(double left, double top, double right, double bottom) {
        Play("tool \"Text Object\"\ndrag " + Place(left, top) + " " + Place(right, bottom) +
             "\ntool ARRW\nselect none");
        return Objects().back();
    }

    // At the start of a text, all at once.
    static void Paste(ObjectRef frame, const std::string& text) {
        host->InsertObject(frame);
        host->InsertText(text.data(), int32_t(text.size()), nullptr);
        host->RelayoutText(nullptr);
        host->LeaveTextEditing();
    }

    static std::string Inside(ObjectRef frame) {
        const SceneBounds bounds = BoundsOf(frame);
        return Place((bounds.left + bounds.right) / 2, (bounds.top + bounds.bottom) / 2);
    }

    void Link(ObjectRef first, ObjectRef second) {
        Play("tool \"Text Link\"\nclick " + Inside(first) + "\nclick " + Inside(second) + "\ntool ARRW");
    }

    static TextObjectInfo InfoOf(ObjectRef frame) {
        TextObjectInfo info;
        host->GetTextObjectInfo(frame, &info);
        return info;
    }

    static std::string TextOf(ObjectRef frame) {
        const TextObjectInfo info = InfoOf(frame);
        return {info.characters, size_t(info.length)};
    }

    // With the overflow frame.
    static std::vector<ObjectRef> ChainFrom(ObjectRef frame) {
        std::vector<ObjectRef> chain;
        while (frame && chain.size() < 1000) {
            chain.push_back(frame);
            const TextFlowLinks* links = host->GetTextFlowRecord(InfoOf(frame).extension);
            frame = links ? links->next : ObjectRef{};
        }
        return chain;
    }

    static std::string StoryFrom(ObjectRef head) {
        std::string story;
        for (const ObjectRef frame : ChainFrom(head)) story += TextOf(frame);
        return story;
    }

    static std::vector<std::string> LinesOf(ObjectRef frame) {
        const TextObjectInfo info = InfoOf(frame);
        std::vector<std::string> lines;
        for (int i = 0; i < info.lineCount; i++)
            if (info.lineStarts[i] < info.lineStarts[i + 1])
                lines.emplace_back(info.characters + info.lineStarts[i],
                                   info.characters + info.lineStarts[i + 1]);
        return lines;
    }

    // How many pixels of the view are dark within a rectangle of the page.
    static int InkIn(int left, int top, int right, int bottom) {
        host->RefreshDocumentWindow();
        ShortRect view;
        host->GetViewRect(&view);
        const std::vector<uint32_t> pixels = ViewPixels();
        int count = 0;
        for (int y = top; y < bottom; y++)
            for (int x = left; x < right; x++)
                count += (pixels[size_t(y * view.right + x)] >> 16 & 0xff) < 0xc0;
        return count;
    }
};
