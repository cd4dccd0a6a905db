#pragma once

#include "Platform/Facilities/KeyEvent.h"

#include <QList>
#include <QObject>
#include <QPoint>

#include <functional>
#include <memory>
#include <optional>

/// Held for a region screenshot. Control alone would not do: with a drag it selects and copies in every program.
inline constexpr KeyCode regionScreenshotKeys[] = {Key::leftControl, Key::leftCommand};

/// Keys and clicks in all programs, Brillhaven included. Main thread only.
class Keys : public QObject
{
    Q_OBJECT

public:
    bool isDown(KeyCode code) const { return m_down.contains(code); }
    bool isAnyDown() const { return !m_down.isEmpty(); }
    ModifierFlags modifiers() const;
    /// Listeners then hear of no press, but they still hear when a key that is held already comes up.
    void setIgnoresPresses(bool ignores) { m_ignoresPresses = ignores; }
    /// Until this is called with none, no other listener hears of a press. All still hear when a key that is held
    /// already comes up.
    void listenAlone(std::function<void(KeyEvent &)> listener);
    /// Tells listeners of every stroke up to now before it returns. After busy moments these would come late, and in a
    /// row.
    virtual void catchUp() {}

    /// Presses the keys in order and lets go in reverse, for the window that has the focus. Modifiers that the user
    /// holds are let go first. Listeners hear none of it. False if the desktop did not take them. Safe from any thread.
    [[nodiscard]] virtual bool postChord(const QList<KeyCode> &) { return false; }
    /// `postChord` for a window that may lie behind others: it has the focus only for these strokes. False if it can't
    /// get them.
    [[nodiscard]] virtual bool postChordTo(quint32 /*window*/, const QList<KeyCode> &) { return false; }
    /// Types a character with these modifiers, on any layout, also one that lacks the character. With a window, as
    /// `postChordTo` presses keys, else as `postChord` does.
    [[nodiscard]] virtual bool postCharacter(char32_t, const QList<KeyCode> & /*modifiers*/, quint32 /*window*/ = 0)
    {
        return false;
    }
    /// Keeps an ordinary key from all programs while just these modifiers are held; listeners hear it all the same.
    /// Each owner has one such key. With none, and for a key that types something, nothing is kept.
    virtual void reserve(const void * /*owner*/, std::optional<KeyCombination>) {}
    /// Keeps these keys from all programs for as long as Brillhaven uses them, as dictation uses Escape. Listeners hear
    /// them all the same. Together with Ctrl or Super they still reach programs, unless Ctrl or Super was held when
    /// this was called.
    virtual void keep(const void * /*owner*/, const QList<KeyCode> &) {}
    /// What the user types in these windows gets to where the focus was at the first call, or to `home` once that has
    /// closed: the focus goes back there before his key arrives. With no windows, that ends.
    virtual void leadBackFrom(const QList<quint32> & /*windows*/, quint32 /*home*/) {}
    /// From now on the user's keys for this window wait; if `everywhere`, so do those for the windows of `leadBackFrom`.
    virtual void hold(quint32 /*window*/, bool /*everywhere*/) {}
    virtual bool isAnyWaiting() { return false; }
    /// Types the first one that waits. False if there is none: then the window gets his keys again.
    virtual bool passOn(quint32 /*window*/) { return false; }
    /// Programs go to their menu bar when Alt comes up and no other key was pressed with it, and the desktop opens its
    /// menu after Super. Call this while one of them is held for something else, and the caret stays where it is.
    virtual void keepMenusClosed() {}
    /// A mouse button is held down, in whatever program.
    virtual bool isButtonHeld() const { return false; }
    /// In pixels from the desktop's top left.
    virtual std::optional<QPoint> pointer() const { return {}; }
    /// To such a place. False if the pointer is not there afterwards.
    [[nodiscard]] virtual bool movePointer(QPoint) { return false; }
    /// Presses the left mouse button, or lets go of it. Listeners don't hear that.
    [[nodiscard]] virtual bool postLeftButton(bool /*isDown*/) { return false; }

    /// Until it is called with false, a press with the modifiers that are held now, and the drag that follows, reach no
    /// window. Listeners hear them all the same.
    virtual void keepDragsFromWindows(bool /*keeps*/) {}

    /// Once for each event. Modifiers and Caps Lock come as `FlagsChanged` only, and never repeat.
    Q_SIGNAL void keyEvent(KeyEvent &event);
    /// The left or the right mouse button, in any program.
    Q_SIGNAL void buttonChanged(bool isDown);
    /// Anywhere on the desktop, over Brillhaven's own windows too.
    Q_SIGNAL void leftButtonPressed();
    /// Anywhere on the desktop, and up to a thousand times a second: stay connected only while it matters.
    Q_SIGNAL void pointerMoved();

protected:
    enum class Stroke { Down, Repeat, Up };
    /// Tells the listeners; true if one of them swallows the event.
    bool report(KeyCode code, Stroke stroke, double timestamp);

private:
    bool m_ignoresPresses = false;
    std::function<void(KeyEvent &)> m_loneListener;
    QList<KeyCode> m_downBefore; ///< when the lone listener came
    QList<KeyCode> m_down; ///< holds a code twice while two keys that count as one are down
};
