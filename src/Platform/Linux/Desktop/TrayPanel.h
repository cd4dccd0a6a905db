#pragma once

#include <QObject>

/// The desktop's panel, which holds the icons of the tray. Qt asks it when the first icon appears, and if the panel
/// hung, the main thread would wait. So this asks first.
class TrayPanel : public QObject
{
    Q_OBJECT

public:
    explicit TrayPanel(QObject *parent);

Q_SIGNALS:
    /// The panel answers, or there is none. The latter is known only after a while, as at login the panel may start
    /// later than Brillhaven.
    void ready();

private:
    void ask();

    bool m_isLate = false;
};
