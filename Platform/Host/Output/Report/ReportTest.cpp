#include "Platform/Host/Output/Report/Report.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Testing/OpenDocument.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"

using Reports = OpenDocument;

TEST_F(Reports, TellWhatLiesWhereOnEachPage) {
    const ObjectRef line = MakeShape(kObjKindLine, Rect(10, 20, 10, 50));
    const ObjectRef group = GroupOf({line, MakeShape(kObjKindRect, Rect(0, 0, 10, 20))});
    InsertObject(group);
    const ZVFixedPoint origin{0, 0};
    RotateObject(group, 90 * kFixedOne, &origin);
    host->ChangeObjectKind(InsertShape(kObjKindOval, Rect(0, 0, 9, 9)), kObjKindOval + kObjKindHidden);
    pages().SetCurrentPage(pages().InsertPage(1));
    pages().SetLayerName({2}, "Words");
    pages().SetLayerLocked({2}, true);
    InsertShape(kObjKindText, Rect(5, 5, 20, 100));
    InsertText("\"caf\xe9\"\rb\3\\", 10, nullptr);
    ShowAlert("Sure?", "Yes", "No", "");

    EXPECT_EQ(WholeReport(), R"({"pages": [
  {"layers": [
    {"layer": 1, "name": "", "locked": false, "visible": true}
  ], "objects": [
    {"kind": "group", "layer": 1, "bounds": [0, -50, 10, 0], "members": [
      {"kind": "line", "layer": 1, "bounds": [10, -50, 10, -20], "outline": "M10,-20 L10,-50"},
      {"kind": "rectangle", "layer": 1, "bounds": [0, -20, 10, 0], "outline": "M0,0 L0,-20 L10,-20 L10,0 L0,0 Z"}
    ]}
  ]},
  {"layers": [
    {"layer": 2, "name": "Words", "locked": true, "visible": true}
  ], "objects": [
    {"kind": "text", "layer": 2, "bounds": [5, 5, 100, 20], "text": "\"café\"\nb\u000b\\"}
  ]}
], "alerts": [
  "Sure?"
],
"undo": "", "redo": "",
"status": ["Arrow tool", "", ""], "tip": "", "beeps": 0}
)");
}
