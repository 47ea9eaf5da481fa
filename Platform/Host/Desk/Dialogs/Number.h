// Numbers as fields show them.
#pragma once

#include <string>

struct NumberRange {
    double minimum = 0, maximum = 0; // no limits when both are 0
    int decimals = -1;               // -1: as many as the number needs

    bool Contains(double number) const {
        return (minimum == 0 && maximum == 0) || (number >= minimum && number <= maximum);
    }
};

std::string FormatNumber(double number, int decimals);

// Tells the user between which numbers an entry must lie.
void TellRange(double minimum, double maximum);
