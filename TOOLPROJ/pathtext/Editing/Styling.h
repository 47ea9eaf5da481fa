// Fonts, faces, sizes, colours and alignment: of the edited selection, and of whole objects.
#pragma once

#include "TOOLPROJ/pathtext/Objects/State.h"

namespace pathtext {

void ApplyTextStyleMessage(const ApplyTextStyleParams& params);
void ApplyFillMessage(EditorFillParams& params);
void ApplyLineStyleMessage(EditorLineStyleParams& params);
void ReportSelectionStyle(TextSelectionStyleParams& report);

void ApplyCurveTextAttributes(const ApplyTextStyleParams& params);

// The object has got another fill, pen or line style: kMsgAttribute...
void TakeObjectAttribute(ObjectRef object, uint32_t message, AttributeRef attribute);
void ReportObjectStyle(TextSelectionStyleParams& report);

} // namespace pathtext
