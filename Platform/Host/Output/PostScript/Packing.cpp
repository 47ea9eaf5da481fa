#include "Platform/Host/Output/PostScript/Packing.h"

#include <new>
#include <utility>

PackedBytes::PackedBytes(Write write) : write(std::move(write)) {
    if (deflateInit(&stream, Z_BEST_SPEED) != Z_OK) throw std::bad_alloc();
}

void PackedBytes::Pack(uint8_t* bytes, size_t count, int flush) {
    uint8_t packed[1 << 14];
    stream.next_in = bytes;
    stream.avail_in = uInt(count);
    do {
        stream.next_out = packed;
        stream.avail_out = sizeof packed;
        deflate(&stream, flush);
        for (const uint8_t *byte = packed, *end = stream.next_out; byte != end; ++byte) {
            rest.push_back(*byte);
            if (rest.size() < 4) continue;
            AddLetters(rest.data(), 4);
            rest.clear();
        }
    } while (stream.avail_out == 0);
}

// Fewer bytes at the end make one letter more than they are.
void PackedBytes::AddLetters(const uint8_t* bytes, size_t count) {
    constexpr size_t kLettersInLine = 75;
    uint32_t number = 0;
    for (size_t i = 0; i < 4; i++) number = number << 8 | (i < count ? bytes[i] : 0);
    char letters[5];
    for (size_t i = 5; i-- > 0; number /= 85) letters[i] = char('!' + number % 85);
    if (line.empty() && letters[0] == '%') line += ' '; // or it might look like a comment
    line.append(letters, count + 1);
    if (line.size() >= kLettersInLine) EndLine();
}

void PackedBytes::EndLine() {
    line += '\n';
    write(line);
    line.clear();
}

void PackedBytes::End() {
    Pack(nullptr, 0, Z_FINISH);
    if (!rest.empty()) AddLetters(rest.data(), rest.size());
    line += "~>";
    EndLine();
}
