#include "Platform/GraphicsFilters/Support/Writing/Output.h"

#include <charconv>
#include <cmath>
#include <utility>

namespace filters::writing {
namespace {
constexpr size_t kBufferSize = 1 << 16;
}

void AppendNumber(std::string& text, double number) {
    constexpr long long kParts = 10000;
    const long long parts = std::isfinite(number) ? std::llround(std::abs(number) * kParts) : 0;
    if (number < 0 && parts) text += '-';
    char digits[24];
    text.append(digits, std::to_chars(digits, std::end(digits), parts / kParts).ptr);
    long long rest = parts % kParts;
    if (rest) text += '.';
    for (long long place = kParts / 10; rest; rest %= place, place /= 10) text += char('0' + rest / place);
}

Output& Output::operator<<(std::string_view bytes) {
    buffer += bytes;
    if (buffer.size() >= kBufferSize) Flush();
    return *this;
}

Output& Output::operator<<(double number) {
    AppendNumber(buffer, number);
    return *this;
}

void Output::Flush() {
    hasFailed |= !file || std::fwrite(buffer.data(), 1, buffer.size(), file) != buffer.size();
    buffer.clear();
}

void Output::Append(Output& temporary) {
    temporary.Flush();
    hasFailed |= temporary.hasFailed || std::fseek(temporary.file, 0, SEEK_SET) != 0;
    if (hasFailed) return;
    std::string piece(kBufferSize, 0);
    while (const size_t count = std::fread(piece.data(), 1, piece.size(), temporary.file))
        *this << std::string_view(piece.data(), count);
    hasFailed |= std::ferror(temporary.file) != 0;
}

bool Output::Close() {
    if (!file) return false;
    Flush();
    return std::fclose(std::exchange(file, nullptr)) == 0 && !hasFailed;
}

} // namespace filters::writing
