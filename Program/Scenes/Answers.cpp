// The answers of a scene go, in their order, to what asks next: a dialog, a pop-up, an alert, the choice of a
// file or of a colour.
#include "Platform/Host/Desk/Dialogs/Colors.h"
#include "Platform/Host/Desk/Dialogs/Labels.h"
#include "Platform/Host/Desk/Dialogs/Script.h"
#include "Platform/Host/Desk/Frame/Frame.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Alerts/Questions.h"
#include "Platform/Host/Ground/Files/EarlierFiles.h"
#include "Platform/Host/Ground/Files/FileChoices.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User.h"
#include "Program/Scenes/Windows.h"

#include <algorithm>
#include <utility>

namespace {
Words WithoutVerbs(Words words) {
    std::erase_if(words,
                  [](const std::string& word) { return word == kThen || word == "press" || word == "type"; });
    return words;
}

int ButtonOf(const Alert& alert, const std::string& word) {
    for (int i = 0; i < 3; ++i)
        if (!alert.buttons[i].empty() && Plain(alert.buttons[i]) == Plain(word)) return i + 1;
    return 0;
}

// "Degrees=90" answers the question for Degrees, too, as it does on the command line.
std::string TextIn(const Alert& alert, const std::string& word) {
    const std::string name = SettingOfQuestion(alert.message);
    const size_t end = word.find('=');
    return ToHostText(Plain(word.substr(0, end)) == Plain(name) ? word.substr(end + 1) : word);
}

AlertAnswer AnswerTo(const Alert& alert, const Words& words) {
    AlertAnswer answer;
    for (const std::string& word : WithoutVerbs(words)) {
        if (const int button = ButtonOf(alert, word)) {
            answer.button = button;
        } else if (alert.asksForText) {
            answer.text = TextIn(alert, word);
        } else if (Plain(word) == "don't show again") {
            answer.dontShowAgain = true;
        } else {
            Words buttons(std::begin(alert.buttons), std::end(alert.buttons));
            std::erase(buttons, "");
            throw Failure("There is no button \"" + word + "\" in the alert \"" +
                          FromHostText(alert.message) + "\"; there are: " + Listed(buttons) + ".");
        }
    }
    return answer;
}

bool HasOneButton(const Alert& alert) {
    return alert.buttons[1].empty() && alert.buttons[2].empty();
}

FileChoice FilesOf(const Player& player, const Words& words, bool isWritten) {
    FileChoice choice;
    for (const std::string& word : WithoutVerbs(words)) {
        if (word.starts_with("filter="))
            choice.filter = int16_t(NumberOf(word.substr(word.find('=') + 1), 1, 100));
        else if (word == "option=yes")
            choice.option = true;
        else if (const std::string offered = isWritten && Plain(word) == "yes" ? ReplaceEarlierFile() : "";
                 !offered.empty())
            choice.paths.push_back(offered);
        else if (Plain(word) != "cancel")
            choice.paths.push_back(isWritten ? player.FileToWrite(word) : player.FileToRead(word));
    }
    return choice;
}

void PickColor(const Words& words) {
    if (Plain(words[0]) == "cancel") return;
    PickedColor none;
    host->MakeColorFromRGB({}, &none.color);
    none.color.flags |= kColorTransparent;
    AnswerNextColor(ColorOf(words[0]).value_or(none));
}
} // namespace

// Who forgot what should have asked sees it by the line that did.
void Player::UseAnswer(const std::function<void(const Words&)>& use) {
    if (answers.empty()) return;
    const Answer answer = answers.front();
    answers.pop_front();
    const bool wasAnswering = std::exchange(isAnswering, true);
    const size_t asking = line;
    Try(answer.line, [&] {
        try {
            use(answer.acts);
        } catch (const Failure& error) {
            if (asking <= answer.line + 1) throw;
            throw Failure(error.what() + std::string(" Line ") + std::to_string(asking) +
                          " asked for this answer.");
        }
    });
    if (asking > answer.line + 1) lateAnswer = answer.line;
    isAnswering = wasAnswering;
}

// While the modules start, other answers than files and a refusal stay for who asks later.
bool Player::AnswersAtStart() const {
    const auto isFileOrNone = [this](const std::string& word) {
        std::error_code error;
        return Plain(word) == "cancel" || std::filesystem::is_regular_file(FileToRead(word), error);
    };
    return !answers.empty() && std::ranges::all_of(WithoutVerbs(answers.front().acts), isFileOrNone);
}

// A dialog that won't close when it is accepted is a failure. After a failure it is cancelled.
bool Player::AnswerWindow(HWND window) {
    const bool isNew = answeredWindows.insert(window.Number()).second;
    if (isNew) PlaceNewWindows();
    if (isNew && !answers.empty() && failure.empty()) {
        UseAnswer([&](const Words& acts) { DoInWindow(*this, window, acts); });
        return true;
    }
    if (isNew && formerReaction && formerReaction(window)) return true;
    if (person::ShownMenu(window)) return false;
    if (acceptedWindows.insert(window.Number()).second && failure.empty()) return false;
    Try(line, [] {}); // an alert may have told why
    Try(line, [=] {
        throw Failure("The dialog \"" + FromHostText(TextOf(window)) +
                      "\" doesn't take what it shows: `answer` comes before this.");
    });
    return CancelDialog(window);
}

void Player::TakeQuestions(bool takes) {
    if (!takes) {
        person::SetReaction(formerReaction);
        SetAlertAnswerer(nullptr);
        SetColorAnswerer(nullptr);
        State<FileChoices>().answerer = nullptr;
        return;
    }
    formerReaction = person::SetReaction([this](HWND window) { return AnswerWindow(window); });
    SetAlertAnswerer([this](const Alert& alert) {
        std::optional<AlertAnswer> answer;
        if (!failure.empty()) return std::optional<AlertAnswer>({CancelButtonOf(alert), "", false});
        // What only tells something leaves an answer that isn't its button to whoever asks next.
        if (answers.empty() || isStarting ||
            (HasOneButton(alert) && !ButtonOf(alert, answers.front().acts.back())))
            return answer;
        UseAnswer([&](const Words& words) { answer = AnswerTo(alert, words); });
        return answer;
    });
    SetColorAnswerer([this] { UseAnswer(PickColor); });
    State<FileChoices>().answerer = [this](bool isWritten) {
        std::optional<FileChoice> choice;
        if (isStarting && !AnswersAtStart()) {
            lacksFile = !heldKeys.empty();
            return choice;
        }
        UseAnswer([&](const Words& words) { choice = FilesOf(*this, words, isWritten); });
        return choice;
    };
}
