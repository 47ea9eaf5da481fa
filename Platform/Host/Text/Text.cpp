#include "Platform/Host/Tables.h"
#include "Platform/Host/Text/Editing.h"
#include "Platform/Host/Text/Paragraphs.h"
#include "Platform/Host/Text/Storage.h"

void BuildText(HostProcs& procs) {
    BuildEditing(procs);
    BuildTextChanges(procs);
    BuildTextPositions(procs);
    BuildTextObjects(procs);
    BuildTextFlow(procs);
    BuildTextBrackets(procs);
    BuildStyleBrackets(procs);
    BuildTextTool(procs);
    BuildTextDisplay(procs);
    BuildTextStyles(procs);
    BuildNamedStyles(procs);
    BuildParagraphFormats(procs);
    BuildTabs(procs);
    BuildSavedTexts();
}
