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

/// Keys and clicks in all programs, our own included. Main thread only.
class Keys : public QObject
{
    Q_OBJECT

public:
    bool isDown(KeyCode code) const { return m_down.contains(code); }
    ModifierFlags modifiers() const;
    /// Listeners then hear of no press, but what is held already still ends.
    void setIgnoresPresses(bool ignores) { m_ignoresPresses = ignores; }
    /// Until this is called with none, nobody else hears of a press. What is held already still ends for all.
    void listenAlone(std::function<void(KeyEvent &)> listener);
    /// Tells of every stroke up to now before it returns. A program that was busy hears of them late, and in a row.
    virtual void catchUp() {}

    /// Presses the keys in order and lets go in reverse, for the window that has the focus. Modifiers that the user
    /// holds are let go first. Listeners hear none of it. False if the desktop did not take them. Safe from any thread.
    [[nodiscard]] virtual bool postChord(const QList<KeyCode> &) { return false; }
    /// Likewise, on any layout, also one that lacks the character.
    [[nodiscard]] virtual bool postCharacter(char32_t, const QList<KeyCode> & /*modifiers*/) { return false; }
    /// For a window that may lie behind others: it has the focus only for these strokes. False if it can't get them.
    [[nodiscard]] virtual bool postChordTo(quint32 /*window*/, const QList<KeyCode> &) { return false; }
    /// Keeps an ordinary key from all programs while just these modifiers are held; listeners hear it all the same. It
    /// takes the place of the former one of that owner. With none, and for a key that types something, nothing is kept.
    virtual void reserve(const void * /*owner*/, std::optional<KeyCombination>) {}
    /// Keeps these keys from all programs for as long as they answer something of ours, such as Escape a dictation.
    /// Listeners hear them all the same. With Ctrl or Super they stay the programs', unless those are held already.
    virtual void keep(const void * /*owner*/, const QList<KeyCode> &) {}
    /// Programs go to their menu bar when Alt comes up and no other key was pressed with it. Call this while it is held
    /// for something else, and the caret stays where it is. The same goes for Super and the desktop's menu.
    virtual void keepMenusClosed() {}
    /// A mouse button is held down, in whatever program.
    virtual bool isButtonHeld() const { return false; }
    /// In pixels from the desktop's top left. False if the pointer is not there afterwards.
    [[nodiscard]] virtual bool movePointer(QPoint) { return false; }
    /// Listeners don't hear it.
    [[nodiscard]] virtual bool postLeftButton(bool /*isDown*/) { return false; }

    /// Until it is called with false, a press with the modifiers that are held now, and the drag that follows, reach no
    /// window. Listeners hear them all the same.
    virtual void keepDragsFromWindows(bool /*keeps*/) {}

    /// Once for each event. Modifiers and Caps Lock come as `FlagsChanged` only, and never repeat.
    Q_SIGNAL void keyEvent(KeyEvent &event);
    /// The left or the right one, in any program.
    Q_SIGNAL void buttonChanged(bool isDown);
    /// Anywhere on the desktop, over our own windows too.
    Q_SIGNAL void leftButtonPressed();
    /// Likewise, and up to a thousand times a second: stay connected only while it matters.
    Q_SIGNAL void pointerMoved();

protected:
    enum class Stroke { Down, Repeat, Up };
    /// Tells the listeners; true if one of them swallows the event.
    bool report(KeyCode code, Stroke stroke, double timestamp);

private:
    bool m_ignoresPresses = false;
    std::function<void(KeyEvent &)> m_loneListener;
    QList<KeyCode> m_downBefore; ///< when the lone listener came
    QList<KeyCode> m_down; ///< twice where two keys that stand for it are down
};
