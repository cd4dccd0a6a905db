/*
 * Turns strokes into events for listeners. `report` first updates `m_down`, then takes the flags
 * from it, so that they show the state after the stroke.
 */
#include "Platform/Facilities/Keys.h"

ModifierFlags Keys::modifiers() const
{
    ModifierFlags flags = 0;
    for (const KeyCode code : m_down)
        if (const ModifierKey *key = ModifierKey::of(code))
            flags |= key->family | key->deviceMask;
    return flags;
}

void Keys::listenAlone(std::function<void(KeyEvent &)> listener)
{
    m_loneListener = std::move(listener);
    m_downBefore = m_down;
}

bool Keys::report(KeyCode code, Stroke stroke, double timestamp)
{
    using enum KeyEvent::Kind;
    // Recorded even while presses are ignored, or `isDown` and later flags would be wrong.
    if (stroke == Stroke::Down)
        m_down << code;
    else if (stroke == Stroke::Up)
        m_down.removeOne(code);
    if (stroke != Stroke::Up && m_ignoresPresses)
        return false;

    KeyEvent event{stroke == Stroke::Up ? KeyUp : KeyDown, code, modifiers(), stroke == Stroke::Repeat, timestamp};
    if (ModifierKey::of(code) || code == Key::capsLock) {
        if (event.isRepeat)
            return false;
        event.kind = FlagsChanged;
    }
    const auto loneListener = m_loneListener; // a copy: the listener may stop listening alone at this event
    if (loneListener)
        loneListener(event);
    // If Shift was held when the lone listener came, its release reaches everyone, once; keys
    // pressed later stay with the lone listener.
    if (!loneListener || (stroke == Stroke::Up && m_downBefore.removeOne(code)))
        Q_EMIT keyEvent(event);
    return event.isSwallowed;
}

#include "moc_Keys.cpp"
