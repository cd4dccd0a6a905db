#include "Dictation/Input/TextPlace.h"

#include "Dictation/Input/InsertTargetPolicy.h"
#include "Platform/Platform.h"

/// The one that has the keys, else the front one: the user may have turned to a window of ours.
static WindowId windowOf(int pid)
{
    if (const auto active = FocusedField::activeWindow(pid))
        return active->id;
    const QList<DesktopWindow> shown = Platform::current().windows->onScreen();
    const auto front = std::ranges::find(shown, pid, &DesktopWindow::ownerPid);
    return front == shown.end() ? 0 : front->id;
}

TextPlace TextPlace::of(const std::optional<RunningApplication> &app, TextAnchors &anchors)
{
    if (!app)
        return {};
    const std::scoped_lock turn(anchors.turn);
    TextPlace place{app, windowOf(app->pid), FocusedField::of(app->pid)};
    // A program that has just been asked to show its controls, or is busy, may need another moment.
    const Accessibility &accessibility = *Platform::current().accessibility;
    for (int tries = 0; tries < 3 && !place.field && accessibility.application(app->pid); ++tries)
        place.field = FocusedField::of(app->pid);
    if (const auto text = place.field ? place.field->text() : std::nullopt) {
        place.anchor = anchors.drop(place.field->element, *text);
        const TextRange selected = text->selection.value_or(TextRange());
        place.selectedText = text->value.mid(selected.location, selected.length);
    }
    return place;
}

bool TextPlace::isTerminal() const
{
    return (field && field->details.isTerminal)
        || (app && InsertTargetPolicy::looksLikeTerminal(app->bundleIdentifier, app->name));
}
