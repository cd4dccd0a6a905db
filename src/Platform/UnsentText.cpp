#include "Platform/UnsentText.h"

#include "Platform/Facilities/KeyEvent.h"
#include "Platform/Facilities/Keys.h"

#include <algorithm>

using namespace std::chrono_literals;

constexpr KeyCode lastCharacter = 50;
constexpr KeyCode letterS = 1, letterC = 8, letterV = 9, letterU = 32;
constexpr int unknownLength = 1'000'000;
constexpr auto typingPause = 1200ms;

/// Those that write nothing, whatever program has the keys. The upper arrow recalls what was written before.
static bool onlyMoves(const KeyEvent &event)
{
    constexpr KeyCode moving[] = {Key::escape, 48, 115, 116, 119, 121, 123, 124, 125}; // Tab, Home, Page Up, End…
    return KeyCombination{event.keyCode, event.flags}.isSpare()
        || std::ranges::find(moving, event.keyCode) != std::end(moving);
}

static bool isReturn(const KeyEvent &event)
{
    return Key::isReturn(event.keyCode);
}

void UnsentText::hear(const KeyEvent &event, WindowId window, const QDateTime &now)
{
    Written &written = m_written[window];
    const ModifierFlags held = event.flags & Modifier::all;
    const bool isAfterPause = now > written.lastKey.addDuration(typingPause);
    written.lastKey = now;
    if (!held && isReturn(event))
        written.putAside.set(false, now);
    if (held == Modifier::control && event.keyCode == letterS) {
        if (!event.isRepeat)
            written.putAside.set(!written.putAside.holds({}), now); // the second time brings it back
        return;
    }
    for (const SentBy sentBy : {SentBy::Return, SentBy::AltReturnToo}) {
        auto &[stands, length] = written.drafts[size_t(sentBy)];
        length = lengthAfter(event, length, isAfterPause, sentBy);
        stands.set(length > 1, now); // a single letter or digit answers a dialog, or chooses from a menu
    }
}

int UnsentText::lengthAfter(const KeyEvent &event, int length, bool isAfterPause, SentBy sentBy)
{
    const ModifierFlags held = event.flags & Modifier::all;
    if (isReturn(event) && (!held || (held == Modifier::option && sentBy == SentBy::AltReturnToo)))
        return 0;
    if (held == Modifier::control && event.keyCode == letterC)
        return 0;
    if (held == Modifier::control && event.keyCode == letterU)
        return length < unknownLength ? 0 : length; // it clears one line
    if (held & Modifier::control && event.keyCode == letterV)
        return unknownLength;
    if (onlyMoves(event))
        return length > 1 ? unknownLength : length; // what is erased now may not be its end
    if (event.keyCode == Key::backspace)
        return std::max(length - 1, 0);
    if (event.keyCode > lastCharacter || isReturn(event))
        return unknownLength;
    const bool wasAnswer = length == 1 && isAfterPause;
    return (wasAnswer ? 0 : length) + (held ? 2 : 1);
}

void UnsentText::note(WindowId window, const QDateTime &now)
{
    for (Draft &draft : m_written[window].drafts) {
        draft.length = unknownLength;
        draft.stands.set(true, now);
    }
}

bool UnsentText::stands(WindowId window, SentBy sentBy, const QDateTime &at) const
{
    return m_written.value(window).drafts[size_t(sentBy)].stands.holds(at);
}

bool UnsentText::Fact::holds(const QDateTime &at) const
{
    const auto isPast = [&at](const QDateTime &change) { return !at.isValid() || change <= at; };
    return std::ranges::count_if(m_changes, isPast) % 2;
}

void UnsentText::Fact::set(bool holds, const QDateTime &now)
{
    constexpr qsizetype mostChanges = 200;
    if (holds != m_changes.size() % 2)
        m_changes << now;
    if (m_changes.size() > mostChanges)
        m_changes.remove(0, 2);
}
