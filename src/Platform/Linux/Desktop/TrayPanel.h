#pragma once

#include <QObject>

/// The desktop's panel, which holds the icons of the tray. Qt asks it when the first icon appears, and would keep the
/// main thread waiting for one that hangs.
class TrayPanel : public QObject
{
    Q_OBJECT

public:
    explicit TrayPanel(QObject *parent);

Q_SIGNALS:
    /// It answers, or there is none. At login it may come later than we, so that is known only after a while.
    void ready();

private:
    void ask();

    bool m_isLate = false;
};
