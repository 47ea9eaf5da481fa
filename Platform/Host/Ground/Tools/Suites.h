// The suite broker: tables of operations by name and version, the host's own and those of modules.
#pragma once

#include "Core/API/Tools.h"
#include "Platform/Host/Ground/Unbuilt.h"

#include <cstdint>

// Offers a table of the host's own; AcquireSuite gives out this very table. Called while the tables are
// built:
//
//     auto& pages = HostSuite<PageSuite>("KTR ZV Page Suite", 1);
//     pages.GetCurrentPage = GetCurrentPage;
//     hostGlobals->hostServices->pages = &pages;
void OfferHostSuite(const char* name, int32_t version, void* table);

// For who stands above and adds an operation.
template <class Suite> Suite& TableOfHostSuite() {
    static Suite table;
    return table;
}

// The same for a table that this makes, its operations not built yet.
template <class Suite> Suite& HostSuite(const char* name, int32_t version) {
    Suite& table = TableOfHostSuite<Suite>();
    FillUnbuilt(table);
    OfferHostSuite(name, version, &table);
    return table;
}

// Takes back all suites that a module published; who still holds one finds no operations in it.
void DropSuitesOf(uint32_t owner);

// Operations that modules get too: Core/API/Tools.h tells what they do.
const BasicSuite* GetBasicSuite();
