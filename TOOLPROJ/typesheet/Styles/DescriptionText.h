// A long text in segments of at most 1000 characters, each of which ends with a blank of its own.
#pragma once

#include <string>
#include <string_view>

class DescriptionText {
public:
    void AppendText(std::string_view part);
    void AppendSpace();
    void AppendLineBreak() { AppendText("\r\n"); }
    void AppendResource(int number);
    void AppendFixedNumber(double number);
    void AppendInteger(int number) { AppendText(std::to_string(number)); }

    const std::string& Text() const { return text; }

private:
    void AppendRaw(std::string_view part);

    std::string text;
    size_t segmentStart = 0;
};
