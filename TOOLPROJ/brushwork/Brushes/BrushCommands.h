// The commands of the Brushes palette's menu. Each tells the user when it fails.
#pragma once

#include "Core/API/Types.h"

void NewBrushCommand();
void DeleteBrush(int32_t number); // unless it is the only one
void EditBrushAt(int32_t number);
void DefineBrush();
void ResetBrushes();

void LoadBrushes();
void AppendBrushes();
void SaveBrushes();
