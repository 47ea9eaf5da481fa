#pragma once

#include "Platform/Windows/User/Person.h"
#include "Program/StagedFile.h"

#include <optional>
#include <string>
#include <vector>

// Saves the first window that opens while this lives as a PNG picture, after the settings of the command line
// have reached it. Then the window is cancelled. A palette asks nobody, so it is looked for afterwards.
class WindowPicture {
public:
    explicit WindowPicture(const std::string& target);
    ~WindowPicture();
    WindowPicture(const WindowPicture&) = delete;
    WindowPicture& operator=(const WindowPicture&) = delete;

    void TakePalette();
    bool WasOpen() const { return isOpen; }
    void PutInPlace(const std::string& name); // the picture of this command's window
    void PrintFigures() const;                // that the window showed, each behind its name

private:
    void Save(HWND window);
    bool Take(HWND window);

    const std::string target;
    std::optional<StagedFile> file; // so that a refused setting leaves no picture
    const std::vector<HWND> before; // those that stood open
    person::Reaction user;
    std::string figures;
    bool isOpen = false, isSaved = false;
};
