// How English words are usually mistyped and misspelled.
#pragma once

#include <span>
#include <string>
#include <string_view>

// In the letter's own case; none for other characters. The followers come with the likeliest first.
std::string KeyboardNeighbours(char letter);
std::string LikelyFollowers(char letter);
// The smaller, the likelier the pair.
int FollowerRank(char letter, char follower);

struct Substitution {
    std::string_view pattern, replacement;
};
// In the collating order of their patterns.
std::span<const Substitution> Substitutions();
