#include "Dictation/Input/TextPlace.h"

#include "Dictation/Input/InsertTargetPolicy.h"
#include "Platform/Facilities/ProcessSurroundings.h"
#include "Platform/Facilities/Terminals.h"
#include "Platform/Platform.h"

#include <QDeadlineTimer>
#include <QThread>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr unsigned long lookPause = 50;
constexpr auto shortWait = 150ms, longestWait = 1500ms;

/// The window that has the keys, else the process's front one: the user may have turned to a window of this program.
static WindowId windowOf(int pid)
{
    if (const auto active = FocusedField::activeWindow(pid))
        return active->id;
    const QList<DesktopWindow> shown = Platform::current().windows->onScreen();
    const auto front = std::ranges::find(shown, pid, &DesktopWindow::ownerPid);
    return front == shown.end() ? 0 : front->id;
}

/// Whether a program that names no field is a terminal. An editor is none, though it may have one beside its text.
static bool holdsTerminal(const TextPlace &place)
{
    const auto *surroundings = dynamic_cast<const ProcessSurroundings *>(Platform::current().processes.get());
    return !place.field && surroundings && surroundings->showsTerminal(place.app->pid)
        && !InsertTargetPolicy::looksLikeCodeEditor(place.app->bundleIdentifier);
}

static void readSelection(TextPlace &place, ProgramTurns &turns)
{
    ProgramTurns::Program &program = turns.of(place.app->pid);
    const std::scoped_lock turn(program.turn);
    const FocusedField field = place.field->atCaret();
    const auto text = field.text();
    std::erase_if(program.awaited, [](const auto &each) { return each.expired(); });
    if (text && text->selection) {
        place.selectedText = text->value.mid(text->selection->location, text->selection->length);
        place.spoken = std::make_shared<SpokenBetween>(SpokenBetween::at(field, text->value, *text->selection));
        program.awaited.push_back(place.spoken);
    }
    place.isSelectionWider = text && Platform::current().accessibility->isSelectionWider(field.element);
}

TextPlace TextPlace::of(const std::optional<RunningApplication> &app, ProgramTurns &turns)
{
    if (!app)
        return {};
    TextPlace place{app, windowOf(app->pid)};
    place.field = FocusedField::of(app->pid);
    // A program may need a moment: it is busy, its window has just come to the front, or nobody has asked it before. Until
    // then it tells of nothing, or of the field that the user has just left.
    const QDeadlineTimer end(turns.silentProgram == app->pid ? shortWait : longestWait);
    bool isSure = false;
    while (!isSure && !end.hasExpired() && Platform::current().accessibility->application(app->pid)) {
        QThread::msleep(lookPause);
        const auto before = std::exchange(place.field, FocusedField::of(app->pid));
        isSure = before && place.field && before->element == place.field->element && place.field->takesText();
    }
    turns.silentProgram = isSure ? 0 : app->pid;
    place.isUnnamedTerminal = holdsTerminal(place);
    if (place.isTerminal())
        place.isPrompt = Platform::current().terminals->readsUnseen({.id = place.window, .ownerPid = app->pid});
    else if (place.field && !place.isCell())
        readSelection(place, turns);
    return place;
}

bool TextPlace::isTerminal() const
{
    return isUnnamedTerminal || (field && field->details.isTerminal)
        || (app && InsertTargetPolicy::looksLikeTerminal(app->bundleIdentifier, app->name));
}

bool TextPlace::isOnOtherMachine() const
{
    return app && InsertTargetPolicy::showsOtherMachine(app->bundleIdentifier, app->name);
}
