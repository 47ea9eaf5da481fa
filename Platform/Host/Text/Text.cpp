#include "Platform/Host/Tables.h"
#include "Platform/Host/Text/Editor/Editor.h"
#include "Platform/Host/Text/Paragraphs.h"
#include "Platform/Host/Text/Storage.h"
#include "Platform/Host/Text/TextUndo.h"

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
    BuildTextStyles(procs);
    BuildNamedStyles(procs);
    BuildParagraphFormats(procs);
    BuildTabs(procs);
    BuildSavedTexts();
}
