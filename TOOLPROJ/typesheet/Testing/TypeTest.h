// Tests that set type as a person does, and read what the text has become.
#pragma once

#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User.h"
#include "Program/Scenes/Testing/SceneTest.h"

#include <string>
#include <vector>

class TypeTest : public SceneTest {
protected:
    explicit TypeTest(const std::vector<std::string>& modules = {"typesheet"}) : SceneTest(modules) {}

    // A text from 100 to 400 that is being edited, with the caret at its end.
    void Write(const std::string& text) { Play("tool TEXT\ndrag 100,100 400,200\ntype \"" + text + "\"\n"); }
    static void Select(int32_t start, int32_t end) {
        host->SetTextSelection(start, end, nullptr);
        host->SendNotification(kNotifySelectionChanged, nullptr);
    }

    static TextObjectInfo InfoOf(size_t object) {
        TextObjectInfo info{};
        host->GetTextObjectInfo(Objects()[object], &info);
        return info;
    }

    static TextStyle StyleAt(int32_t position, size_t object = 0) {
        const TextObjectInfo info = InfoOf(object);
        int run = 0;
        while (info.runs->runs[run + 1].start <= position) run++;
        TextStyle style = info.styles[info.runs->runs[run].style];
        style.useCount = style.paragraphFormat = style.applied = 0;
        return style;
    }

    static ParagraphFormat FormatAt(int32_t position, size_t object = 0) {
        const TextObjectInfo info = InfoOf(object);
        const ParagraphFormat* const format = host->FindParagraphFormat(&info, position);
        return format ? *format : ParagraphFormat{};
    }

    // As "36L 72D.": the points, the kind's first letter (M for comma) and the leader.
    static std::string TabsAt(int32_t position) {
        const ParagraphFormat format = FormatAt(position);
        const TextObjectInfo info = InfoOf(0);
        const TabSet* const tabs = host->GetFormatTabs(&info, &format);
        std::string text;
        for (int16_t i = 0; tabs && i < tabs->stopCount; i++) {
            const TabStop& stop = tabs->stops[i];
            text += (i ? " " : "") + std::to_string(stop.position / kFixedOne) + "LCRDM"[stop.kind];
            if (stop.leader[0]) text += char(stop.leader[0]);
        }
        return text;
    }

    // Of the Type palette, on any page.
    static std::string Shown(int item) {
        const HWND palette = host->FindPaletteWindow(FourCC("type"), 0);
        char text[4000] = {};
        for (HWND page = GetWindow(palette, GW_CHILD); page; page = GetWindow(page, GW_HWNDNEXT)) {
            const HWND control = GetDlgItem(page, item);
            if (!control) continue;
            const LRESULT row =
                SendMessageA(control, CB_GETCOUNT, 0, 0) > 0 ? SendMessageA(control, CB_GETCURSEL, 0, 0) : -1;
            GetWindowTextA(control, text, sizeof text);
            if (!text[0] && row >= 0)
                SendMessageA(control, CB_GETLBTEXT, WPARAM(row), reinterpret_cast<LPARAM>(text));
        }
        return text;
    }

    // A button of the ruler's bar.
    static bool IsPressed(int button) {
        const HWND bar = GetWindow(GetDlgItem(host->GetDocumentWindow(), 8), GW_CHILD);
        return SendMessageA(GetDlgItem(bar, 2300), TB_ISBUTTONCHECKED, WPARAM(button), 0) != 0;
    }

    // All that undo has to bring back: the texts' stored data and bounds, and the live styles.
    static std::string Snapshot() {
        std::string bytes;
        const auto add = [&](const void* data, size_t size) {
            bytes.append(static_cast<const char*>(data), size);
        };
        for (size_t i = 0; i < Objects().size(); i++) {
            FixedRect bounds;
            host->GetObjectLocalBounds(Objects()[i], &bounds);
            add(&bounds, sizeof bounds);
            add(&host->GetObjectHeader(Objects()[i])->fill, 3 * sizeof(AttributeRef));
            const TextObjectInfo info = InfoOf(i);
            add(&info.flags, sizeof info.flags);
            add(info.runs->runs, size_t(info.runs->runCount) * sizeof(TextRun));
            add(info.styles, size_t(info.runs->styleCount) * sizeof(TextStyle));
            add(info.paragraphs, size_t(host->GetBlockSize(AnyBlock::At(info.paragraphs))));
        }
        for (auto style = host->GetFirstStyle(); style; style = host->GetNextStyle(style))
            if (const auto* record = host->GetStyleRecord(style); !(record->flags & kNamedStyleDeleted))
                add(record, sizeof *record);
        for (auto style = host->GetFirstParagraphStyle(); style; style = host->GetNextParagraphStyle(style)) {
            const auto* record = host->GetParagraphStyleRecord(style);
            if (record->flags & kNamedStyleDeleted) continue;
            add(record, sizeof *record);
            if (record->format.tabSet)
                add(host->GetParagraphTabs(style), size_t(host->GetParagraphTabsSize(style)));
        }
        return bytes;
    }

    // The acts make one change, which is undone and redone exactly.
    void PlayUndoably(const std::string& acts) {
        SCOPED_TRACE(acts);
        const std::string before = Snapshot();
        Play(acts);
        const std::string after = Snapshot();
        EXPECT_TRUE(after != before);
        Play("undo");
        EXPECT_TRUE(Snapshot() == before);
        Play("redo");
        EXPECT_TRUE(Snapshot() == after);
    }
};
