#pragma once

#include <QCoroTask>
#include <QString>

/// A reply as the user sees and hears it. Neither text is empty, unless the reply says nothing at all.
struct TurnAnswer
{
    QString display;
    QString spoken;

    static TurnAnswer of(const QString &reply);
    /// For a reply of any length.
    static QCoro::Task<TurnAnswer> inBackground(QString reply);
};
