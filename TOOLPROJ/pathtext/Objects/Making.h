// Making path texts from texts and on paths, and plain texts from them.
#pragma once

#include "TOOLPROJ/pathtext/Objects/State.h"

namespace pathtext {

// An object on top of the current layer with a copy of the record, neither linked nor laid out. -1 on
// failure.
ObjectRef CreateCurveTextObject(OwnedCurveText& record);

// An empty text on a path, anchored near a point of the page. -1 on failure.
ObjectRef CreatePathTextAt(ZVFixedPoint point, ObjectRef path);

// The command: whether two objects are selected that suit it, and running it. The user then clicks on the
// path.
bool CanBindText();
void BindTextCommand();

// For other modules: at once, and from the path's first point.
void BindTextToPath(BindTextParams& params);

// A plain text for it, which lies nowhere. -1 when there can be none.
bool CanConvertPathText(ObjectRef object);
ObjectRef ConvertPathText(ObjectRef object);

// Between records and the host's texts. Both add at the end.
bool AppendHostText(CurveText text, const TextRecord& source);
void AppendToHostText(TextRecord& target, CurveText text, int32_t first, int32_t end);

using ScratchText = Owned<TextRecord*, &HostProcs::DisposeTextRecord>;

} // namespace pathtext
