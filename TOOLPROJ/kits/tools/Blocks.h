#pragma once

#include "Core/API/ZVTOOL.h"

template <class T> void DisposeAndClearHandle(Block<T>& block) {
    if (block) host->DisposeBlock(block);
    block = {};
}
