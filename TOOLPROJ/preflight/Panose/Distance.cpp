#include "TOOLPROJ/preflight/Panose/Panose.h"

#include <algorithm>

namespace {
constexpr int kAny = 0, kNoFit = 1, kFirstClass = 2;
constexpr int kText = 2, kHandWritten = 3, kLastFamily = 6;
constexpr int kWorst = 10;

// The penalties of two classes: the row of the larger one, from the second on, has the smaller ones.
constexpr uint8_t kSerifStyles[][13] = {{1},
                                        {3, 4},
                                        {4, 3, 1},
                                        {6, 6, 2, 3},
                                        {5, 5, 3, 3, 2},
                                        {7, 7, 5, 5, 6, 6},
                                        {6, 6, 6, 6, 7, 7, 5},
                                        {5, 5, 6, 6, 7, 7, 5, 4},
                                        {10, 10, 10, 10, 10, 10, 10, 10, 10},
                                        {10, 10, 10, 10, 10, 10, 10, 10, 10, 1},
                                        {10, 10, 10, 10, 10, 10, 10, 10, 10, 2, 2},
                                        {8, 8, 8, 8, 9, 9, 9, 8, 8, 5, 5, 5},
                                        {10, 10, 10, 10, 10, 10, 10, 10, 10, 7, 7, 7, 8}};
constexpr uint8_t kWeights[][13] = {{1},
                                    {2, 1},
                                    {3, 2, 1},
                                    {4, 3, 2, 1},
                                    {6, 5, 4, 3, 1},
                                    {7, 6, 5, 4, 3, 1},
                                    {8, 7, 6, 5, 4, 2, 1},
                                    {9, 8, 7, 6, 5, 3, 2, 1},
                                    {10, 9, 8, 7, 6, 4, 3, 2, 1}};
// Old style, modern, even, extended, condensed, very extended, very condensed, monospaced.
constexpr uint8_t kProportions[][13] = {{1},
                                        {2, 1},
                                        {4, 3, 2},
                                        {4, 4, 5, 8},
                                        {7, 6, 5, 2, 10},
                                        {7, 7, 8, 10, 2, 10},
                                        {10, 10, 10, 10, 10, 10, 10}};

constexpr int kDifference = 0; // in place of a number of classes

struct Digit {
    int classes, weight;
    // Without one, the classes are taken to go from one extreme to the other in even steps.
    const uint8_t (*table)[13] = nullptr;
};
constexpr Digit kNotCompared{kDifference, 0};

constexpr Digit kDigits[][9] = {
    {{14, 7, kSerifStyles},
     {10, 8, kWeights},
     {8, 9, kProportions},
     {kDifference, 5},
     {8, 2},
     {10, 2},
     {14, 6},
     {12, 2},
     {6, 2}},
    {{8, 5}, {kDifference, 4}, {2, 6}, {5, 3}, {8, 4}, {9, 3}, {12, 2}, {12, 1}, {kDifference, 2}},
    {{11, 5}, {kDifference, 4}, {8, 4}, {12, 3}, {15, 4}, {6, 4}, {7, 2}, {14, 2}, {4, 1}},
    {{11, 5}, kNotCompared, {2, 4}, kNotCompared, {8, 4}, {8, 1}, {8, 1}, {8, 1}, {8, 1}},
    {{11, 9}, {kDifference, 8}, {10, 5}, {2, 7}, {kDifference, 5}, {11, 4}, {8, 4}, {5, 5}, {4, 4}},
};

int Penalty(const Digit& digit, int first, int second, int ofNoFit) {
    const auto [smaller, larger] = std::minmax(first, second);
    if (first == kNoFit || second == kNoFit) return ofNoFit;
    if (smaller == kAny) return 0;
    if (digit.classes == kDifference) return larger - smaller;
    if (larger >= kFirstClass + digit.classes) return kPanoseUnknownClass;
    if (larger == smaller) return 0;
    if (digit.table) return digit.table[larger - kFirstClass - 1][smaller - kFirstClass];
    return ((larger - smaller) * kWorst + digit.classes - 2) / (digit.classes - 1);
}
} // namespace

int32_t PanoseDistance(const PanoseNumber& first, const PanoseNumber& second) {
    const int family = first[0];
    if (family > kLastFamily || second[0] > kLastFamily) return kPanoseUnknownFamily;
    if (family == kAny || second[0] == kAny) return kPanoseTooVague;
    if (family != second[0]) return kPanoseOtherFamily;
    if (family == kNoFit) return kPanoseUnknownFamily;
    if (family == kText && first[1] < kFirstClass && second[1] < kFirstClass) return kPanoseTooVague;
    int32_t distance = 0;
    for (size_t i = 1; const Digit& digit : kDigits[family - kText]) {
        const int ofNoFit = family == kHandWritten && i == 9 ? kWorst / 2 : kWorst;
        distance += Penalty(digit, first[i], second[i], ofNoFit) * digit.weight;
        ++i;
    }
    return distance;
}
