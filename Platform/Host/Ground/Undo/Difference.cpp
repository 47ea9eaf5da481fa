#include "Platform/Host/Ground/Undo/Difference.h"

#include <algorithm>
#include <cstring>

static size_t CommonLength(std::string_view first, std::string_view second) {
    constexpr size_t kStep = 64;
    const size_t most = std::min(first.size(), second.size());
    size_t count = 0;
    while (count + kStep <= most && std::memcmp(&first[count], &second[count], kStep) == 0) count += kStep;
    while (count < most && first[count] == second[count]) ++count;
    return count;
}

// What lies behind a change has moved by as much as the whole has grown, or by a byte less or more where the
// form keeps even places.
Difference::Difference(std::string_view own, std::string_view other) : pieces(1) {
    constexpr size_t kWorthwhile = 32;
    const size_t growth = other.size() - own.size(); // modulo the range, as the places are
    for (size_t at = 0; at < own.size();) {
        Piece like;
        for (const size_t moved : {size_t(0), growth, growth - 1, growth + 1}) {
            const size_t from = at + moved;
            const size_t count =
                from < other.size() ? CommonLength(own.substr(at), other.substr(from)) : size_t(0);
            if (count > like.count) like = {from, count, {}};
        }
        if (like.count < kWorthwhile) {
            pieces.back().own += own[at++];
        } else {
            at += like.count;
            pieces.push_back(like);
        }
    }
}

std::string Difference::Apply(std::string_view other) const {
    std::string own;
    for (const Piece& piece : pieces) (own += other.substr(piece.from, piece.count)) += piece.own;
    return own;
}
