// The menus Font, Size, Style and Align: for the selected letters or objects, those in groups too, for what
// is typed next, or else for new texts.
#pragma once

void AddTextMenus();
