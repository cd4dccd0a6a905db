#pragma once

#include "Agent/Intent/ShownText.h"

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
};
