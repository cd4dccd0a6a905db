#pragma once

#include "Agent/Intent/ShownText.h"

#include <QInputMethodEvent>
#include <QQmlEngine>

/// Tells apart what the user types into a message and what he pastes there.
class ShownTextForQml : public QObject
{
    Q_OBJECT
    QML_NAMED_ELEMENT(ShownText)
    QML_SINGLETON

public:
    Q_INVOKABLE static void noteEdit(const QString &before, const QString &after)
    {
        ShownText::noteEdit(before, after);
    }
    /// What is dictated into the field comes by an input method, too.
    Q_INVOKABLE void hearInputMethod(QObject *field) { field->installEventFilter(this); }

    bool eventFilter(QObject *, QEvent *event) override
    {
        if (event->type() == QEvent::InputMethod)
            ShownText::noteOwnWords(static_cast<QInputMethodEvent *>(event)->commitString().trimmed());
        return false;
    }
};
