#pragma once

#include "Platform/Storage/BackgroundWriter.h"

#include <QJsonArray>
#include <QJsonObject>
#include <QSet>

/// Answers to messages from afar that the gateway has not yet reported as sent. It may die before, and so may this
/// program.
class UndeliveredAnswers
{
public:
    /// Reads its file.
    UndeliveredAnswers();
    static UndeliveredAnswers &shared();

    /// At the begin of the turn, with the id that its answer is reported with. If the program ends before there is one,
    /// the sender is told so.
    QString expect(const QJsonObject &message);
    void keep(const QString &id, const QString &answer);
    void forget(const QString &id);
    /// The answers that are ready to be sent. Those to a sender who may no longer write to the assistant are forgotten.
    QJsonArray waiting();

private:
    QJsonArray::iterator find(const QString &id);
    void save();

    const QString m_file;
    QJsonArray m_answers;
    QSet<QString> m_expected; ///< those that are still being worked on
    BackgroundWriter m_writer{QStringLiteral("Answers that wait for Telegram")};
};
