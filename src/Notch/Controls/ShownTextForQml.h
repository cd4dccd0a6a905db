/*
 * Marks edits of a message as pasted or typed. As an event filter it sees a paste before the field
 * does and raises a flag, which noteEdit passes on when the field reports its change. QML can call
 * beginPaste itself for a paste that comes without such an event.
 */
#pragma once

#include "Agent/Intent/ShownText.h"

#include <QKeyEvent>
#include <QQmlEngine>
#include <QTimer>

/// Tells apart what the user types into a message and what he pastes there.
class ShownTextForQml : public QObject
{
    Q_OBJECT
    QML_NAMED_ELEMENT(ShownText)
    QML_SINGLETON

public:
    Q_INVOKABLE void watch(QObject *field) { field->installEventFilter(this); }
    Q_INVOKABLE void noteEdit(const QString &before, const QString &after) const
    {
        ShownText::noteEdit(before, after, m_isPasting);
    }

    /// Until the field has handled it.
    Q_INVOKABLE void beginPaste()
    {
        m_isPasting = true;
        // Fires once control is back in the event loop, so an edit made while the event is handled
        // still counts as pasted.
        QTimer::singleShot(0, this, [this] { m_isPasting = false; });
    }

    bool eventFilter(QObject *, QEvent *event) override
    {
        if (pastes(*event))
            beginPaste();
        // The field must still get the event, or nothing would be pasted.
        return false;
    }

private:
    static bool pastes(const QEvent &event)
    {
        switch (event.type()) {
        case QEvent::KeyPress: return static_cast<const QKeyEvent &>(event).matches(QKeySequence::Paste);
        case QEvent::MouseButtonRelease: return static_cast<const QMouseEvent &>(event).button() == Qt::MiddleButton;
        case QEvent::Drop: return true;
        default: return false;
        }
    }

    bool m_isPasting = false;
};
