// What the person at the screen does, written down by a test or the command line.
#pragma once

#include <string>
#include <vector>

// For the next dialog or menu that opens and has no answer yet. The acts are separated by commas:
//
//     101=2.5         types, checks or chooses so that item 101 has this value; a pop-up also takes an
//     entry's text press 1000      clicks on an item menu 12         chooses a command from the menu picture
//     a.png   saves a picture of the dialog cancel
//
// Afterwards what is still open is accepted as it is.
void AnswerNextWindow(const std::string& acts);

// One sentence for each act that the person couldn't do.
const std::vector<std::string>& ScriptProblems();

// Lets the script act from now on.
void StartScript();
