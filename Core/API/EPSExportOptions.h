// Options that travel between modules whole. No module reads its fields, but each exports the assignment,
// which the host looks up by its name.
#pragma once

#include <cstdint>

struct [[gnu::visibility("default")]] EPSExportOptions {
    int32_t words[10];

    EPSExportOptions& operator=(const EPSExportOptions& source);
};
static_assert(sizeof(EPSExportOptions) == 40);
