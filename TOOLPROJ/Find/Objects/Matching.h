// Finding objects by their attributes.
#pragma once

#include "TOOLPROJ/Find/Records.h"

// The cells of the type pop-up count from 1. -1 for what isn't there.
constexpr int32_t kTypeCells = 10;
int16_t KindOfTypeCell(int32_t cell);
int32_t TypeCellOfKind(int16_t kind);

bool MatchesCriteria(ObjectRef object, const ObjectCriteria& set);
// Selects what any set matches on the current page.
void SelectMatches();
// Makes the current set describe the selected object, or nothing unless one alone is selected.
void TakeSelectedAttributes();
void NextPageCommand();
