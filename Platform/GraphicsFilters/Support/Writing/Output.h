// A file that is written through a buffer. A failure is kept until the file is closed.
#pragma once

#include <cstdio>
#include <string>
#include <string_view>

namespace filters::writing {

// With four decimals at most, whatever the locale.
void AppendNumber(std::string& text, double number);

class Output {
public:
    explicit Output(FILE* file) : file(file) {} // takes it over
    Output(const Output&) = delete;
    ~Output() { Close(); }

    Output& operator<<(std::string_view bytes);
    Output& operator<<(double number);

    // Adds all that was written to a temporary file.
    void Append(Output& temporary);

    // Whether all was written.
    bool Close();

private:
    void Flush();

    FILE* file;
    std::string buffer;
    bool hasFailed = false;
};

} // namespace filters::writing
