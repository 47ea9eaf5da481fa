// The toolbox tools and their runs: from choosing a tool, through its clicks, to the change that keeps what
// it made.
#pragma once

namespace measure {

// False when the toolbox has no place for them.
bool InstallTools();

} // namespace measure
