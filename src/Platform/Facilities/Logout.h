#pragma once

#include <QObject>

/// The end of the desktop's session, which may leave the program no time to end in order.
class Logout : public QObject
{
    Q_OBJECT

public:
    static Logout &shared();

    /// Save now what is usually saved later. Another program may still cancel the logout, so everything goes on.
    Q_SIGNAL void announced();
};
