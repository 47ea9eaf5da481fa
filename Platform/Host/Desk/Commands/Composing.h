#pragma once

#include <string>
#include <vector>

// What an input method does: each stage stands in place of the one before, and the last one stays. All are in
// one font. False when no text is edited.
bool ComposeText(const std::vector<std::u16string>& stages);
