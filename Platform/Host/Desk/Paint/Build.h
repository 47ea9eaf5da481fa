// The parts that BuildPaint puts together.
#pragma once

#include "Core/API/Paint.h"

void BuildPaintCommands(PaintProcs& procs);
void BuildPaintSession();
void BuildPaintUtils();
void BuildFreeform(PaintProcs& procs);
void BuildChannelsPalette();
void BuildBrushes();
void BuildFilterMenu();
void BuildPaintMarks();
