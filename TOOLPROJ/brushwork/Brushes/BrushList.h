// The user's brushes, numbered from 1, and their record among the application's settings.
#pragma once

#include "TOOLPROJ/brushwork/Module.h"

#include <vector>

constexpr int16_t kMostDiameter = 1000;

// Brushes on their way into the list; those that don't get there are disposed of.
class NewBrushes {
public:
    NewBrushes() = default;
    NewBrushes(const NewBrushes&) = delete;
    NewBrushes& operator=(const NewBrushes&) = delete;
    ~NewBrushes();

    // Where an operation is to put one more.
    BrushRef* Receive() { return &all.emplace_back(); }

    std::vector<BrushRef> all;
};

// The nearest one that there is. A list that is empty or damaged gives way to the default brushes first.
BrushRef GetBrush(int32_t number);

Status MakeDefaultBrushes(NewBrushes& brushes);
// After a failure the list is as it was. An open palette follows.
Status ReplaceBrushList(NewBrushes& brushes);
Status AppendBrushList(NewBrushes& brushes);
void RemoveBrush(int32_t number);

// Stops at the first that can't be read; those before it stay in `brushes`.
Status ReadBrushes(StreamRef stream, int32_t count, NewBrushes& brushes);
Status WriteBrushes(StreamRef stream);

void InstallBrushes(); // makes the module's data block
void DisposeBrushList();
void GetBrushSettingsSize(PrefDataSize& request);
void WriteBrushSettings(PrefData& request);
void ReadBrushSettings(PrefData& request);
