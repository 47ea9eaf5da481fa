#include "Platform/Host/Document/Text/Editor/Editor.h"
#include "Platform/Host/Document/Text/Paragraphs.h"
#include "Platform/Host/Document/Text/Storage.h"
#include "Platform/Host/Document/Text/TextUndo.h"
#include "Platform/Host/Ground/Tables.h"

void BuildText(HostProcs& procs) {
    BuildEditing(procs);
    BuildTextChanges(procs);
    BuildRelayout(procs);
    BuildTextUndo(procs);
    BuildTextPositions(procs);
    BuildTextObjects(procs);
    BuildTextFlow(procs);
    BuildTextBrackets(procs);
    BuildTextTool(procs);
    BuildTextDisplay(procs);
    BuildTextClipboard(procs);
    BuildTextStyles(procs);
    BuildNamedStyles(procs);
    BuildParagraphFormats(procs);
    BuildTabs(procs);
    BuildSavedTexts();
    BuildRepelling(procs);
    BuildFollowing();
}
