#include "Program/Scenes/Player.h"

#include "Platform/Host/Desk/Commands/Coloring.h"
#include "Platform/Host/Desk/Commands/Desk.h"
#include "Platform/Host/Desk/Commands/Typing.h"
#include "Platform/Host/Desk/Dialogs/Script.h"
#include "Platform/Host/Desk/Frame/Frame.h"
#include "Platform/Host/Desk/Input/ViewInput.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Files/FileChoices.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/Kernel/Clock.h"
#include "Platform/Windows/User.h"
#include "Program/Scenes/Windows.h"

#include <algorithm>
#include <sstream>
#include <utility>

namespace {
bool IsEmpty(const std::string& line) {
    const size_t first = line.find_first_not_of(" \t\r");
    return first == std::string::npos || line[first] == '#';
}

std::string NameIn(const std::string& line) {
    std::string name;
    std::istringstream(line) >> name;
    return name;
}

bool IsColorAct(const std::string& name) {
    return name == "fill" || name == "pen" || name == "box";
}

const std::string kAnswerComes = ": `answer FILE` comes before this.";

std::string NeededFile() {
    const std::string& title = State<FileChoices>().title;
    return title.empty() ? "A file is asked for" : "A file is asked for by \"" + title + '"';
}

SeenPage LookAtPage() {
    SeenPage page;
    hostGlobals->hostServices->documents->GetDocumentSize(&page.size[0], &page.size[1]);
    RECT view;
    GetClientRect(DocumentView(), &view);
    MapWindowPoints(DocumentView(), host->GetDocumentWindow(), &page.corner, 1);
    page.isFitted = view.right == host->DocumentUnitsToPixels(page.size[0]) &&
                    view.bottom == host->DocumentHeightToPixels(page.size[1]);
    return page;
}
} // namespace

Player::Player(std::filesystem::path folder)
    : folder(std::move(folder)), alertsSeen(ShownAlerts().size()), keysBefore(CountKeys()) {
    for (const Acts& family :
         {DocumentActs(), LayerActs(), ShapeActs(), ColorActs(), CommandActs(), HandActs(), WindowActs()})
        acts.insert(acts.end(), family.begin(), family.end());
    kernel::HoldClock(true);
    person::SetMoreActs([this] { ServeLoop(); });
    TakeQuestions(true);
}

Player::~Player() {
    for (const int key : heldKeys) person::QueueKey(key, false);
    person::Work();
    TakeQuestions(false);
    person::SetMoreActs(nullptr);
    kernel::HoldClock(false);
}

void Player::Play(const std::string& text, const std::string& scenePath) {
    Read(text, scenePath);
    PlayOn();
}

void Player::Begin(const std::string& text, const std::string& scenePath) {
    Read(text, scenePath);
    isStarting = true;
    for (const Act* act = NextAct();
         failure.empty() && act && (act->name == std::string("answer") || act->name == std::string("hold"));
         act = NextAct())
        PlayLine();
    person::Work();
    keysBefore = CountKeys();
}

void Player::Read(const std::string& text, const std::string& scenePath) {
    scene = scenePath;
    lines.clear();
    line = 0;
    std::istringstream stream(text.starts_with("\xEF\xBB\xBF") ? text.substr(3) : text);
    for (std::string each; std::getline(stream, each);) lines.push_back(each);
}

void Player::PlayOn() {
    if (std::exchange(isStarting, false)) alertsSeen = ShownAlerts().size();
    if (std::exchange(lacksFile, false))
        Try(line, [this] {
            throw Failure(NeededFile() + (answers.empty()
                                              ? kAnswerComes
                                              : ", and " + answers.front().acts[0] + " is none."));
        });
    while (failure.empty() && line < lines.size()) {
        if (IsEmpty(lines[line])) {
            ++line;
            continue;
        }
        PlayLine();
        FinishLine();
    }
    if (person::IsPressed(VK_LBUTTON)) {
        person::QueueRelease(PointerInView());
        FinishLine();
    }
    if (!answers.empty()) Try(answers.front().line, [] { throw Failure("Nothing asked for this answer."); });
    answers.clear();
    if (!failure.empty()) throw Failure(std::exchange(failure, ""));
}

std::string Player::FileToRead(const std::string& name) const {
    std::error_code error;
    for (const std::filesystem::path& path :
         {folder / name, std::filesystem::path(name), scene.parent_path() / name})
        if (std::filesystem::exists(path, error)) return path;
    return name;
}

void Player::Try(size_t ofLine, const std::function<void()>& work) {
    std::string why;
    try {
        work();
    } catch (const Failure& error) {
        why = error.what();
    } catch (const ReportedFailure&) {
        why = ShownAlerts().empty() ? "It can't be done." : ShownAlerts().back().message;
    }
    for (; alertsSeen < ShownAlerts().size(); ++alertsSeen)
        if (why.empty() && !isStarting && ShownAlerts()[alertsSeen].isFailure) {
            why = WhyFocusIsRefused();
            if (why.empty()) why = ShownAlerts()[alertsSeen].message;
        }
    if (std::exchange(State<FileChoices>().areMissing, false) && why.empty())
        why = NeededFile() + kAnswerComes;
    if (!why.empty() && ofLine == line && lateAnswer)
        why += " The answer was that of line " + std::to_string(lateAnswer) + '.';
    if (failure.empty() && !why.empty())
        failure = scene.string() + ":" + std::to_string(ofLine) + ": " + FromHostText(why);
}

void Player::CheckSuccess() const {
    if (!failure.empty()) throw ReportedFailure();
}

// Null at the end of the scene, and for a line that begins with no act.
const Act* Player::NextAct() {
    const auto next = std::find_if_not(lines.begin() + ptrdiff_t(line), lines.end(), IsEmpty);
    if (next == lines.end()) return nullptr;
    const auto found = std::ranges::find(acts, NameIn(*next), &Act::name);
    return found == acts.end() ? nullptr : &*found;
}

void Player::PlayLine() {
    const Act* const act = NextAct();
    while (IsEmpty(lines[line++])) {
    }
    waits = 0;
    lateAnswer = 0;
    selects.reset();
    const bool standsApart = line > 1 && IsEmpty(lines[line - 2]);
    if (standsApart || !act || !IsColorAct(act->name)) colorsAreFor.reset();
    Try(line, [&] {
        StopIfAsked();
        Words words = SplitWords(lines[line - 1]);
        if (!act) {
            std::vector<std::string> names;
            for (const Act& each : acts) names.push_back(each.name);
            throw Failure("There is no act \"" + words[0] + "\"; there are: " + Listed(names) + ".");
        }
        words.erase(words.begin());
        if (words.size() < act->fewest || words.size() > act->most)
            throw Failure(std::string("It is: ") + act->name + (*act->words ? " " : "") + act->words);
        if (isFollowed && act->time != Act::kAnyTime)
            throw Failure(person::IsPressed(VK_LBUTTON) ? "The button is still down; `up` comes first."
                                                        : "The tool still waits for a click.");
        if (act->time != Act::kAtStart && !isStarting && !host->HasActiveDocument())
            host->NewDocumentOfKind(kDocumentIllustration);
        if (!isFollowed && !isStarting) {
            FitWindow();
            PlaceNewWindows();
        }
        act->play(*this, words);
    });
}

// Among the colours that stand together from this line on.
bool Player::HasColorHere(const char* act) const {
    size_t i = line - 1;
    while (i < lines.size() && NameIn(lines[i]) != act && IsColorAct(NameIn(lines[i]))) ++i;
    return i < lines.size() && NameIn(lines[i]) == act;
}

std::optional<ColorsFor> Player::ChooseColor(bool isPen, const std::optional<PickedColor>& color) {
    if (!colorsAreFor) colorsAreFor = colorTarget.Choose(HasColorHere("fill"), HasColorHere("pen"));
    const Outcome outcome = ChoosePaint(isPen, color, *colorsAreFor);
    outcome == Outcome::kTaken ? colorTarget.GiveToEdited() : colorTarget.Give(isPen, *colorsAreFor);
    return outcome == Outcome::kRefused ? std::nullopt : colorsAreFor;
}

// A module's ruler takes its room from the view, and gives it back.
void Player::FitWindow() {
    if (!host->HasActiveDocument()) return;
    SeenPage& before = seen[hostGlobals->hostServices->documents->GetCurrentDocument().value];
    const SeenPage now = LookAtPage();
    const bool hasLostFit = before.isFitted && !now.isFitted &&
                            (before.corner.x != now.corner.x || before.corner.y != now.corner.y);
    if (before.size != now.size || hasLostFit) ShowDocument();
    before = LookAtPage();
}

void Player::FinishLine() {
    person::Work();
    FitWindow();
    PlaceNewWindows();
    Idle();
    colorTarget.Follow(selects);
    Try(line, [this] {
        const KeyCounts before = std::exchange(keysBefore, CountKeys());
        if (keysBefore.inVain == before.inVain) return;
        if (keysBefore.taken > before.taken && HasTypingRunOut())
            throw Failure("There is no room for all that is typed: the frame or path ends before it.");
        if (keysBefore.taken == before.taken)
            throw Failure("Nothing takes that: no text is open, and no tool has such a key, nor a command "
                          "that can be chosen now.");
    });
}

// A loop with the button up may be long work that only looks for input: other acts than the hand's wait for
// its end, as long as there is hope.
void Player::ServeLoop() {
    constexpr int kMostWaits = 200;
    if (isAnswering) return;
    isFollowed = true;
    const bool isPressed = person::IsPressed(VK_LBUTTON);
    const bool isStuck = ++waits > kMostWaits;
    while (failure.empty() && !person::HasActsWaiting()) {
        const bool isAtEnd = std::all_of(lines.begin() + ptrdiff_t(line), lines.end(), IsEmpty);
        if (isAtEnd && isStuck)
            Try(line, [] { throw Failure("The scene ends while the tool waits for a click."); });
        const Act* const next = NextAct();
        if (isAtEnd || !(isPressed || isStuck || (next && next->time == Act::kAnyTime))) break;
        PlayLine();
    }
    if (!failure.empty() && !isPressed) EndLoop();
    isFollowed = false;
}

// After a failure: all that ends a tool's waiting.
void Player::EndLoop() {
    for (const int key : std::exchange(heldKeys, {})) person::QueueKey(key, false);
    person::Place place = PointerInView();
    place.x += 10;
    person::QueueMove(place, 0);
    person::QueuePress(place);
    person::QueueRelease(place);
}
