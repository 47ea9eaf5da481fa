// Resizes the lines of drawings that are resized as a whole, like a picture: the host leaves them as they
// are.
//
//     drafting::LineScaler(*host, 0.5).Scale(group);
#pragma once

#include "Core/API/CurveText.h"
#include "Core/API/HostProcs.h"

#include <algorithm>
#include <map>

namespace drafting {

// Takes the host's table, since the program itself has it by another name than modules.
class LineScaler {
public:
    LineScaler(const HostProcs& host, double factor) : host(host), factor(factor) {}
    LineScaler(const LineScaler&) = delete;
    LineScaler& operator=(const LineScaler&) = delete;
    ~LineScaler() {
        for (const auto& [before, after] : scaled) host.ReleaseAttribute(after);
    }

    // Lines become thicker or thinner, and their dashes longer or shorter, in all that a group or the
    // selection holds.
    void Scale(ObjectRef object) {
        if (host.GetObjectKind(object) == kObjKindGroup) {
            const int32_t count = host.CountMembers(object);
            for (int32_t i = 0; i < count; ++i) Scale(host.GetMember(object, i));
            return;
        }
        const AttributeRef before = LineStyleOf(object);
        if (host.GetLineStyleKind(before) != kFillColor) return; // none, or its owner's
        const auto [style, isNew] = scaled.try_emplace(before.value);
        if (isNew) style->second = Scaled(before);
        if (style->second) host.AssignObjectLineStyle(object, style->second);
    }

private:
    // A text on a path gives the line to all of its letters: so it is theirs that counts, if they agree.
    AttributeRef LineStyleOf(ObjectRef object) const {
        if (OwnerCode(host.GetObjectInfo(object, kInfoOwner)) != kToolCodePathtext)
            return host.GetObjectLineStyle(object);
        const auto* const text = static_cast<const CurveTextData*>(host.GetObjectData(object));
        if (!text || text->numOfCharacters == 0) return {};
        const auto lineAt = [text](int i) {
            return text->Styles()[text->Characters()[i].styleIndex].style.frameLineStyle;
        };
        for (int i = 1; i < text->numOfCharacters; ++i)
            if (lineAt(i) != lineAt(0)) return {};
        return lineAt(0);
    }

    // 0 when it can't be had.
    AttributeRef Scaled(AttributeRef lineStyle) const {
        LineStyleDescription line;
        if (host.GetLineStyleDescription(lineStyle, &line) != kNoError) return {};
        auto* const pen = static_cast<PenRecord*>(static_cast<void*>(line.data));
        pen->width = Scaled(pen->width);
        pen->height = Scaled(pen->height);
        for (Fixed& length : line.dash.lengths) length = Scaled(length);
        const AttributeRef style = host.NewLineStyle(&line);
        host.DisposeLineStyleDescription(&line);
        return style;
    }

    // What isn't 0 doesn't become so.
    Fixed Scaled(Fixed length) const {
        return length > 0 ? Fixed(std::clamp<double>(length * factor, 1, INT32_MAX)) : length;
    }

    const HostProcs& host;
    const double factor;
    std::map<int32_t, AttributeRef> scaled; // by the line style before
};

} // namespace drafting
