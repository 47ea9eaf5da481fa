// Checking and suggesting beside Hunspell, and how well the suggestions fit the misspellings that codespell
// lists.
#include "TOOLPROJ/kits/dictionary/Letters.h"
#include "TOOLPROJ/kits/dictionary/Making/Making.h"
#include "TOOLPROJ/kits/dictionary/Testing/InMemory.h"

#include <benchmark/benchmark.h>
#include <fstream>
#include <hunspell.hxx>
#include <random>

namespace {
using Words = std::vector<std::string>;

struct Ours {
    Ours() { engine->main.LoadMainWordArea(); }
    bool Check(const std::string& word) const { return engine->LookupWord(word) >= 0; }
    Words Suggest(const std::string& word) const { return engine->SuggestSpellings(word); }
    std::unique_ptr<DictionaryEngine> engine = EngineOn(MakeMainDictionary(ReadWordList(WORD_LIST)));
};

struct Theirs {
    bool Check(const std::string& word) { return speller.spell(word); }
    Words Suggest(const std::string& word) { return speller.suggest(word); }
    Hunspell speller{"/usr/share/hunspell/en_US.aff", "/usr/share/hunspell/en_US.dic"};
};

// Those with one correction, both of small letters.
std::vector<std::pair<std::string, std::string>> Misspellings() {
    std::vector<std::pair<std::string, std::string>> pairs;
    std::ifstream file("/usr/lib/python3/dist-packages/codespell_lib/data/dictionary.txt");
    for (std::string line; std::getline(file, line);) {
        const std::string wrong = line.substr(0, line.find("->")), right = line.substr(wrong.size() + 2);
        if (std::ranges::all_of(wrong + right, IsSmall)) pairs.emplace_back(wrong, right);
    }
    return pairs;
}

Words Prose() {
    Words words;
    std::ifstream file("/usr/share/common-licenses/GPL-3");
    for (std::string word; file >> word;) {
        std::erase_if(word, [](char c) { return !IsLetter(c); });
        words.push_back(word);
    }
    return words;
}

Words EveryWordOnce() {
    Words words = ReadWordList(WORD_LIST);
    std::shuffle(words.begin(), words.end(), std::mt19937(1));
    return words;
}

Words Misspelled() {
    Words words;
    for (const auto& [wrong, right] : Misspellings()) words.push_back(wrong);
    return words;
}

template <class Speller, Words (*source)()> void Check(benchmark::State& state) {
    Speller speller;
    const Words words = source();
    for (auto _ : state)
        for (const std::string& word : words) benchmark::DoNotOptimize(speller.Check(word));
    state.SetItemsProcessed(state.iterations() * int64_t(words.size()));
}
BENCHMARK(Check<Ours, Prose>);
BENCHMARK(Check<Theirs, Prose>);
BENCHMARK(Check<Ours, EveryWordOnce>);
BENCHMARK(Check<Theirs, EveryWordOnce>);
BENCHMARK(Check<Ours, Misspelled>);
BENCHMARK(Check<Theirs, Misspelled>);

template <class Speller> void Suggest(benchmark::State& state) {
    Speller speller;
    const Words words = Misspelled();
    for (auto _ : state)
        for (size_t i = 0; i < 100; ++i)
            benchmark::DoNotOptimize(speller.Suggest(words[i * words.size() / 100]));
    state.SetItemsProcessed(state.iterations() * 100);
}
BENCHMARK(Suggest<Ours>);
BENCHMARK(Suggest<Theirs>);

void Quality(benchmark::State& state) {
    const Ours speller;
    const auto pairs = Misspellings();
    double flagged = 0, corrected = 0, known = 0;
    for (auto _ : state)
        for (const auto& [wrong, right] : pairs) {
            flagged += !speller.Check(wrong);
            known += speller.Check(right);
            Words first = speller.Suggest(wrong);
            first.resize(5);
            corrected += std::ranges::count(first, right) > 0;
        }
    state.counters["misspellings"] = double(pairs.size());
    state.counters["flagged %"] = 100 * flagged / double(pairs.size());
    state.counters["among five %"] = 100 * corrected / double(pairs.size());
    state.counters["of known words %"] = 100 * corrected / known;
}
BENCHMARK(Quality)->Iterations(1);
} // namespace
