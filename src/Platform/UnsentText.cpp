#include "Platform/UnsentText.h"

#include "Platform/Facilities/KeyEvent.h"
#include "Platform/Facilities/Keys.h"

constexpr KeyCode letterC = 8;

void UnsentText::hear(const KeyEvent &event, WindowId window, const QDateTime &now)
{
    const ModifierFlags held = event.flags & Modifier::all;
    Draft &draft = m_drafts[window];
    if (Key::isReturn(event.keyCode) || (held == Modifier::control && event.keyCode == letterC))
        draft = {};
    else if (Key::isCharacter(event.keyCode) && !(held & ~Modifier::shift)) {
        if (draft.letters == 0)
            draft.begun = now;
        draft.letters += held ? 2 : 1; // a "!" alone matters: in an agent's prompt it begins a shell command
    }
}

void UnsentText::note(WindowId window, const QDateTime &now)
{
    m_drafts[window] = {2, now};
}

bool UnsentText::stands(WindowId window, const QDateTime &begunBy) const
{
    const Draft draft = m_drafts.value(window);
    // A single letter or digit answers a dialog, or chooses from a menu.
    return draft.letters > 1 && (!begunBy.isValid() || draft.begun <= begunBy);
}
