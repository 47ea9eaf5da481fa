// Options for file formats that a script or the command line gives beforehand.
#pragma once

#include "Core/API/HostProcs.h"

#include <string>

// Gives the options of a format, named by the extension of its files: SetScriptOptions("tif", "compres=LZW").
// Without an extension they are for all formats that have none of their own.
void SetScriptOptions(const std::string& extension, const std::string& options);

// Dialogs are shown again afterwards.
void ForgetScriptOptions();

// Those of a format; empty when there are none.
std::string ScriptOptionsOf(const std::string& extension);

// The value of a key in "reso=72, anti=yes"; empty when it isn't there.
std::string OptionValue(const std::string& options, const std::string& key);

bool HasBlanksBetweenOptions(const std::string& options);

void BuildScriptOptions(HostProcs& procs);
