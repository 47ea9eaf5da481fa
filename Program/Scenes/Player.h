// Plays scenes: lines that say what a person does. Samples/Scenes/README.md explains them.
//
// A tool may follow the mouse over several lines, in a loop of its own. The player then plays the next line
// from inside that loop, whenever the tool has seen all that the hand did so far.
#pragma once

#include "Platform/Host/Desk/Input/ViewInput.h"
#include "Platform/Windows/User/Person.h"
#include "Program/Scenes/ColorTarget.h"
#include "Program/Scenes/Words.h"

#include <array>
#include <deque>
#include <filesystem>
#include <functional>
#include <map>
#include <set>

class Player;

struct Act {
    enum Time {
        kAtStart, // needs no document; the others begin one when there is none
        kAtRest,
        kAnyTime, // also while a tool follows the mouse
    };

    const char* name;
    const char* words; // as an error shows them
    size_t fewest, most;
    Time time;
    std::function<void(Player& player, const Words& words)> play;
};
using Acts = std::vector<Act>;
constexpr size_t kAnyNumber = SIZE_MAX;

// The families, one file each.
Acts DocumentActs();
Acts LayerActs();
Acts ShapeActs();
Acts ColorActs();
Acts CommandActs();
Acts HandActs();
Acts WindowActs();

// What an `answer` said, until something asks.
struct Answer {
    Words acts;
    size_t line;
};

// How a document's window shows its page.
struct SeenPage {
    std::array<int32_t, 2> size{};
    POINT corner{};        // of the view in the window
    bool isFitted = false; // the view has the page's size
};

class Player {
public:
    // While it lives, the clock is held and it answers all that the application asks. Files are written into
    // the folder, and looked for there first.
    explicit Player(std::filesystem::path folder = {});
    ~Player();
    Player(const Player&) = delete;

    // The first act that can't be done is a Failure, "FILE:LINE: why". Files are looked for beside the scene
    // too.
    void Play(const std::string& text, const std::string& scenePath);

    // The same in two steps, of which the first comes before the modules are loaded. They hear of the keys
    // that the scene holds at its top, and get the files and refusals that it answers there.
    void Begin(const std::string& text, const std::string& scenePath);
    void PlayOn();

    void AddAct(const Act& act) { acts.push_back(act); }

    // ---- For acts

    std::string FileToRead(const std::string& name) const;
    std::string FileToWrite(const std::string& name) const { return folder / name; }
    bool IsFollowed() const { return isFollowed; }      // by a tool's loop, which takes the acts of the hand
    bool HasAnswer() const { return !answers.empty(); } // for who asks next
    void CheckSuccess() const;                          // throws when something has failed already
    void Expect(const Words& answer) { answers.push_back({answer, line}); }
    void ExpectFirst(const Words& answer) { answers.push_front({answer, line}); }

    void Selects(ColorTarget::Selecting how) { selects = how; } // the act

    // Gives it to whom the colours that stand together here are for, unless an editor takes it. Nobody's when
    // it was refused.
    std::optional<ColorsFor> ChooseColor(bool isPen, const std::optional<PickedColor>& color);

    std::set<int> heldKeys;

private:
    void Read(const std::string& text, const std::string& scenePath);
    void PlayLine();
    void FinishLine();
    void FitWindow();
    const Act* NextAct();
    bool HasColorHere(const char* act) const;
    void ServeLoop();
    void EndLoop();

    // For what is called by the application, through which nothing may be thrown: the first failure is kept.
    void Try(size_t ofLine, const std::function<void()>& work);

    // Answers.cpp
    void TakeQuestions(bool takes);
    bool AnswerWindow(HWND window);
    void UseAnswer(const std::function<void(const Words&)>& use);
    bool AnswersAtStart() const;

    const std::filesystem::path folder;
    Acts acts;
    std::filesystem::path scene;
    std::vector<std::string> lines;
    size_t line = 0; // the one that was played last, from 1
    std::string failure;
    size_t alertsSeen;
    bool isFollowed = false, isAnswering = false, isStarting = false;
    bool lacksFile = false;           // which held keys had a module ask for at the start
    KeyCounts keysBefore;             // the line
    int waits = 0;                    // of a loop, since the last line
    size_t lateAnswer = 0;            // the line of one that this line took from further up
    std::map<int32_t, SeenPage> seen; // by document, after the line before

    ColorTarget colorTarget;
    std::optional<ColorTarget::Selecting> selects; // how the act does it
    std::optional<ColorsFor> colorsAreFor;         // while colours stand together

    std::deque<Answer> answers;
    std::set<uint32_t> answeredWindows, acceptedWindows;
    person::Reaction formerReaction;
};
