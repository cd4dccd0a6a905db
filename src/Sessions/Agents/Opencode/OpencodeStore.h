#pragma once

#include "Platform/Force.h"
#include "Platform/Storage/FileStamp.h"
#include "Sessions/Discovery/BoundedCache.h"
#include "Sessions/SessionChatMessage.h"

#include <QDateTime>

struct OpencodeSessionRow
{
    /// A tool that is held has been called and has not begun: in a moment, or when the user has approved it.
    enum class Turn { Ended, Answers, RunsTool, HoldsFileTool, HoldsCommand };

    QString id;
    QString title;
    QString directory;
    std::optional<QString> model;
    qint64 timeUpdated = 0; ///< milliseconds since 1970; also moves while an answer is written
    QString parentId; ///< of a sub-agent's session
    qint64 timeCreated = 0;
    Turn turn = Turn::Ended; ///< if its process still runs
    QString command = {}; ///< of the first call that is held: they are asked about in turn

    QDateTime lastActivity() const { return QDateTime::fromMSecsSinceEpoch(timeUpdated, Qt::UTC); }
};

/// What was last read from OpenCode's databases; kept while one is locked or damaged. Safe from any thread.
class OpencodeStore
{
public:
    /// The 40 newest sessions that are not archived; asks the database only if it has changed, at most every 4 seconds.
    QList<OpencodeSessionRow> opencodeRows(const QString &databasePath, const QDateTime &now, Force force = Force::No);
    /// One list for each row, oldest line first. Only sessions that have changed are read.
    QList<QList<SessionChatMessage>> readOpencodeRecentMessages(const QString &databasePath,
                                                                const QList<OpencodeSessionRow> &rows);

    /// "openai/gpt-5", also as the "id" of a JSON object, becomes "gpt-5".
    static std::optional<QString> opencodeShortModel(const QString &model);

private:
    struct Messages
    {
        qint64 stamp = -1;
        QList<SessionChatMessage> lines;
    };

    struct Rows
    {
        QDateTime readAt;
        QList<FileStamp> stamps;
        QList<OpencodeSessionRow> rows;
    };

    std::mutex m_rowsGuard; // also held while a database is asked: two scanners want its rows at the same moment
    QHash<QString, Rows> m_rows; // by database
    BoundedCache<Messages> m_messages{120};
};
