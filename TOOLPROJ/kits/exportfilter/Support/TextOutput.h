// Text that is written line by line, into memory or on its way to a file.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

class TextOutput {
public:
    virtual ~TextOutput() = default;

    // Lines end with CR LF.
    void Write(std::string_view bytes) {
        for (; bytes.size() > drainsAt; bytes.remove_prefix(drainsAt)) {
            buffer.append(bytes.substr(0, drainsAt));
            Drain();
        }
        buffer.append(bytes);
        if (buffer.size() >= drainsAt) Drain();
    }
    void WriteLineEnd() {
        Write("\r\n");
        lineStart = GetPosition();
    }
    void WriteTextItem(std::string_view text, bool endsLine) {
        Write(text);
        if (endsLine) WriteLineEnd();
    }
    void StartLine() {
        if (GetColumn() != 0) WriteLineEnd();
    }

    // The formats are those of printf for a long and a double. Reals lose the zeros at their end.
    void WriteFormattedInt(long value, const char* format, bool endsLine = false);
    void WriteFormattedReal(double value, const char* format, bool endsLine = false);

    int64_t GetPosition() const { return drained + int64_t(buffer.size()); }
    int64_t GetColumn() const { return GetPosition() - lineStart; }

    // What was written to memory; the output is empty afterwards.
    std::string TakeBytes();

protected:
    // Takes the buffer's bytes elsewhere, when there are `drainsAt` of them.
    virtual void Drain() {}

    std::string buffer;
    size_t drainsAt = SIZE_MAX;
    int64_t drained = 0;

private:
    int64_t lineStart = 0;
};
