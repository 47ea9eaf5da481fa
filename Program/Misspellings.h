#pragma once

#include "Platform/Windows/User/Person.h"

// Goes through the dialog of a spelling check while this lives: prints each wrong word with its suggestions,
// and leaves it as it is.
class Misspellings {
public:
    Misspellings();
    ~Misspellings();
    Misspellings(const Misspellings&) = delete;
    Misspellings& operator=(const Misspellings&) = delete;

    bool HasFound() const { return hasFound; }

private:
    bool hasFound = false;
    person::Reaction user;
};
