#pragma once

#include "Platform/Facilities/Pasteboard.h"
#include "Platform/Platform.h"

#include <QQmlEngine>

/// For a paste that no key asks for.
class PasteboardForQml : public QObject
{
    Q_OBJECT
    QML_NAMED_ELEMENT(Pasteboard)
    QML_SINGLETON

public:
    Q_INVOKABLE static bool answers() { return Platform::current().pasteboard->answers(Pasteboard::Board::General); }
};
