#pragma once

#include <QObject>

/// The end of the desktop's session, which may leave no time for an end of our own.
class Logout : public QObject
{
    Q_OBJECT

public:
    static Logout &shared();

    /// The time to save what otherwise waits. Somebody may still cancel it, so everything goes on.
    Q_SIGNAL void announced();
};
