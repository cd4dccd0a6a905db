#pragma once

#include <QObject>

/// The machine's sleep.
class Power : public QObject
{
    Q_OBJECT

public:
    Q_SIGNAL void didWake();
};
