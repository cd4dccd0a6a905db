#pragma once

#include "Platform/Storage/BackgroundWriter.h"

#include <QJsonArray>
#include <QJsonObject>

/// Answers to messages from afar that the gateway has not yet reported as sent. It may die before, and so may this
/// program.
class UndeliveredAnswers
{
public:
    /// Reads its file.
    UndeliveredAnswers();
    static UndeliveredAnswers &shared();

    /// The id that it is reported with.
    QString keep(const QJsonObject &message, const QString &answer);
    void forget(const QString &id);
    /// Whoever may no longer write to the assistant gets none: his are forgotten.
    QJsonArray waiting();

private:
    void save();

    const QString m_file;
    QJsonArray m_answers;
    BackgroundWriter m_writer{QStringLiteral("Answers that wait for Telegram")};
};
