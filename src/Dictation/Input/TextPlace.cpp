#include "Dictation/Input/TextPlace.h"

#include "Dictation/Input/InsertTargetPolicy.h"
#include "Dictation/Text/DictationAppProfile.h"
#include "Platform/Facilities/ProcessSurroundings.h"
#include "Platform/Facilities/Terminals.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"

#include <QDeadlineTimer>
#include <QThread>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr unsigned long lookPause = 50;
constexpr auto shortWait = 150ms, longestWait = 1500ms;
constexpr std::chrono::milliseconds sendingTime = 500ms; // of a busy browser
constexpr std::chrono::milliseconds hearingTime = 100ms; // until we know of the key

/// The one that has the keys, else the front one: the user may have turned to a window of ours.
static WindowId windowOf(int pid)
{
    if (const auto active = FocusedField::activeWindow(pid))
        return active->id;
    const QList<DesktopWindow> shown = Platform::current().windows->onScreen();
    const auto front = std::ranges::find(shown, pid, &DesktopWindow::ownerPid);
    return front == shown.end() ? 0 : front->id;
}

QString TextPlace::textBehind(const AccessibleText &text)
{
    constexpr qsizetype enoughToKnow = 40;
    const TextRange caret = text.selection.value_or(TextRange());
    return text.value.mid(caret.location + caret.length, enoughToKnow);
}

static void read(TextPlace &place, const std::optional<FocusedField> &focused, TextAnchors &anchors)
{
    const std::scoped_lock turn(anchors.turn(place.app->pid));
    place = {place.app, place.window, focused ? std::optional(focused->atCaret()) : std::nullopt};
    if (const auto text = place.field && !place.isCell() ? place.field->text() : std::nullopt) {
        place.anchor = anchors.drop(place.field->element, *text);
        const TextRange selected = text->selection.value_or(TextRange());
        place.selectedText = text->value.mid(selected.location, selected.length);
        place.following = TextPlace::textBehind(*text);
        place.isSelectionWider = Platform::current().accessibility->isSelectionWider(place.field->element);
    }
}

static const ProcessSurroundings *surroundings()
{
    return dynamic_cast<const ProcessSurroundings *>(Platform::current().processes.get());
}

/// A Firefox that was asked only lately names the page, and not the remote desktop in it.
static bool tellsNoField(const TextPlace &place)
{
    return !place.field || (place.field->details.role == "AXWebArea"_L1 && !place.field->takesText());
}

/// The connections that may have sent a key on which the user has just pressed or let go.
static QSet<QString> connectionsOfKey(int pid, const QElapsedTimer &sinceKey)
{
    const auto passed = [&] { return std::chrono::milliseconds(sinceKey.elapsed()); };
    QThread::msleep(std::max(sendingTime - passed(), 0ms).count());
    return surroundings() ? surroundings()->connectionsUsedWithin(pid, passed() + hearingTime) : QSet<QString>();
}

/// An editor may have a terminal beside its text.
static bool holdsTerminal(const TextPlace &place)
{
    return !place.field && surroundings() && surroundings()->showsTerminal(place.app->pid)
        && DictationAppProfile::profile(place.app->bundleIdentifier).kind != DictationAppProfile::Kind::Code;
}

static bool mayBeOnOtherMachine(const TextPlace &place)
{
    const RunningApplication &app = *place.app;
    const QString role = place.field && !place.field->takesText() ? place.field->details.role : QString();
    if (InsertTargetPolicy::looksLikeBrowser(app.bundleIdentifier, app.name))
        return role == "AXCanvas"_L1 || !place.connectionsOfPress.isEmpty();
    // In a list or on a button letters would be orders; a paste does nothing there.
    const bool isCanvas =
        !place.field || Text::isAmong(role, {u"AXCanvas", u"AXUnknown", u"AXGroup", u"AXScrollArea", u"AXWindow"});
    if (!isCanvas || place.isTerminal() || InsertTargetPolicy::isKnownToPaste(app.bundleIdentifier, app.name))
        return false;
    return InsertTargetPolicy::showsOtherMachineByWeb(app.bundleIdentifier)
        || (surroundings() && surroundings()->mayShowOtherMachine(app.pid));
}

TextPlace TextPlace::of(const std::optional<RunningApplication> &app, TextAnchors &anchors)
{
    if (!app)
        return {};
    QElapsedTimer sincePress;
    sincePress.start();
    TextPlace place{app, windowOf(app->pid)};
    auto focused = FocusedField::of(app->pid);
    read(place, focused, anchors); // at once, as the user may type on
    // A program may need a moment: it is busy, its window has just come to the front, or nobody has asked it before. Until
    // then it tells of nothing, or of the field that the user has just left.
    const Accessibility &accessibility = *Platform::current().accessibility;
    const QDeadlineTimer end(anchors.silentProgram == app->pid ? shortWait : longestWait);
    bool isSure = false;
    while (!isSure && !end.hasExpired() && accessibility.application(app->pid)) {
        QThread::msleep(lookPause);
        const auto before = std::exchange(focused, FocusedField::of(app->pid));
        const bool isSame = before && focused && before->element == focused->element;
        if (!isSame || !place.anchor)
            read(place, focused, anchors);
        isSure = isSame && place.field && place.field->takesText();
    }
    anchors.silentProgram = isSure ? 0 : app->pid;
    place.isUnnamedTerminal = holdsTerminal(place);
    place.prompt = place.presentPrompt();
    if (tellsNoField(place) && InsertTargetPolicy::looksLikeBrowser(app->bundleIdentifier, app->name))
        place.connectionsOfPress = connectionsOfKey(app->pid, sincePress);
    place.takesOnlyLetters = mayBeOnOtherMachine(place);
    return place;
}

void TextPlace::noteRelease(const QElapsedTimer &sinceRelease)
{
    if (!connectionsOfPress.isEmpty())
        takesOnlyLetters = connectionsOfPress.intersects(connectionsOfKey(app->pid, sinceRelease));
}

PasswordPrompt TextPlace::presentPrompt() const
{
    const DesktopWindow itsWindow{.id = window, .ownerPid = app ? app->pid : 0};
    return isTerminal() ? Platform::current().terminals->passwordPrompt(itsWindow) : PasswordPrompt::None;
}

bool TextPlace::isNumber() const
{
    return field && field->details.role == "AXIncrementor"_L1;
}

bool TextPlace::isSecret() const
{
    return prompt >= PasswordPrompt::Perhaps || (field && field->details.isSecure);
}

bool TextPlace::mayBeSecret() const
{
    return takesOnlyLetters || prompt == PasswordPrompt::Untold;
}

bool TextPlace::isTerminal() const
{
    return isUnnamedTerminal || (field && field->details.isTerminal)
        || (app && InsertTargetPolicy::looksLikeTerminal(app->bundleIdentifier, app->name));
}
