#include "Platform/UnsentText.h"

#include "Platform/Facilities/KeyEvent.h"
#include "Platform/Facilities/Keys.h"

#include <algorithm>

constexpr KeyCode letterC = 8, letterU = 32, space = 49;
constexpr int manyLetters = 1000; // of a text whose length isn't told: some Backspaces don't clear it away

void UnsentText::hear(const KeyEvent &event, WindowId window, const QDateTime &now)
{
    const ModifierFlags held = event.flags & Modifier::all;
    Draft &draft = m_drafts[window];
    const bool clearsLine = held == Modifier::control && (event.keyCode == letterC || event.keyCode == letterU);
    if (Key::isReturn(event.keyCode) || clearsLine)
        draft = {};
    else if (event.keyCode == Key::backspace && !held)
        draft.letters = std::max(draft.letters - 1, 0);
    else if (event.keyCode == space && draft.letters > 0) // or a Backspace for it would take a letter away
        ++draft.letters;
    else if (Key::isCharacter(event.keyCode) && !(held & ~Modifier::shift)) {
        if (draft.letters == 0)
            draft.begun = now;
        draft.letters += held ? 2 : 1; // a "!" alone matters: in an agent's prompt it begins a shell command
    }
}

void UnsentText::note(WindowId window, const QDateTime &now)
{
    m_drafts[window] = {manyLetters, now};
}

bool UnsentText::stands(WindowId window, const QDateTime &begunBy) const
{
    const Draft draft = m_drafts.value(window);
    // A single letter or digit answers a dialog, or chooses from a menu.
    return draft.letters > 1 && (!begunBy.isValid() || draft.begun <= begunBy);
}
