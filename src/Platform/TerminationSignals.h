#pragma once

#include <QObject>

/// Tells when the user or the system asks this process to end (Ctrl+C, `kill`, end of the session).
/// A second Ctrl+C or `kill` ends it at once.
class TerminationSignals : public QObject
{
    Q_OBJECT

public:
    TerminationSignals();
    Q_SIGNAL void received();

private:
    bool eventFilter(QObject *watched, QEvent *event) override;
};
