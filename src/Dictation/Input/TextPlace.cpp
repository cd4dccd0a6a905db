#include "Dictation/Input/TextPlace.h"

#include "Dictation/Input/InsertTargetPolicy.h"
#include "Platform/Facilities/Pasteboard.h"
#include "Platform/Platform.h"

#include <QDeadlineTimer>
#include <QThread>

using namespace std::chrono_literals;

constexpr unsigned long lookPause = 50;
constexpr auto shortWait = 150ms, longestWait = 1500ms;

/// The one that has the keys, else the front one: the user may have turned to a window of ours.
static WindowId windowOf(int pid)
{
    if (const auto active = FocusedField::activeWindow(pid))
        return active->id;
    const QList<DesktopWindow> shown = Platform::current().windows->onScreen();
    const auto front = std::ranges::find(shown, pid, &DesktopWindow::ownerPid);
    return front == shown.end() ? 0 : front->id;
}

/// Whoever selects text gives it to the desktop, whole.
static bool isPartOfSelection(const QString &text)
{
    const auto items = Platform::current().pasteboard->items(Pasteboard::Board::Selection);
    for (const auto &[type, data] : items.value_or(QList<Pasteboard::Item>()).value(0).representations) {
        const QString whole = type == u"text/plain" ? QString::fromUtf8(data).simplified() : QString();
        if (whole.size() > text.simplified().size() && whole.contains(text.simplified()))
            return true;
    }
    return false;
}

TextPlace TextPlace::of(const std::optional<RunningApplication> &app, TextAnchors &anchors)
{
    if (!app)
        return {};
    TextPlace place{app, windowOf(app->pid), FocusedField::of(app->pid)};
    // A program may need a moment: it is busy, its window has just come to the front, or nobody has asked it before. Until
    // then it tells of nothing, or of the field that the user has just left.
    const Accessibility &accessibility = *Platform::current().accessibility;
    const auto isKnown = [&place] { return place.field && place.field->takesText(); };
    const QDeadlineTimer end(anchors.silentProgram == app->pid ? shortWait : longestWait);
    for (bool isSure = false; !isSure && !end.hasExpired() && accessibility.application(app->pid);) {
        const auto before = place.field;
        QThread::msleep(lookPause);
        place.field = FocusedField::of(app->pid);
        isSure = isKnown() && before && before->element == place.field->element;
    }
    anchors.silentProgram = isKnown() ? 0 : app->pid;

    const std::scoped_lock turn(anchors.turn);
    if (place.field)
        place.field = place.field->atCaret();
    if (const auto text = place.field ? place.field->text() : std::nullopt) {
        place.anchor = anchors.drop(place.field->element, *text);
        const TextRange selected = text->selection.value_or(TextRange());
        place.selectedText = text->value.mid(selected.location, selected.length);
        place.isSelectionWider = !place.selectedText.isEmpty() && isPartOfSelection(place.selectedText);
    }
    return place;
}

bool TextPlace::isTerminal() const
{
    return (field && field->details.isTerminal)
        || (app && InsertTargetPolicy::looksLikeTerminal(app->bundleIdentifier, app->name));
}
