// Of letters, objects and pixels the clipboard has what was copied last: who copies others forgets these
// letters. CanPasteClipboard tells whether there are any.
#pragma once

void ForgetCopiedText();
