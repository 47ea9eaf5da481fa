#pragma once

#include "TOOLPROJ/typesheet/Ruler/Paragraphs.h"

// Lets the user change or delete a stop, within a RulerTextEdit.
void RunTabsDialog(std::vector<Tabs> tabs, StopNumber which);
