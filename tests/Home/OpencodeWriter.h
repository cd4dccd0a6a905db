#pragma once

#include "Home/MadeUpSession.h"

#include <QByteArrayList>

struct sqlite3;

/// Writes to a database of OpenCode, and keeps it open as OpenCode does. Any failure ends the program.
class OpencodeWriter
{
public:
    /// Creates the file and its tables where they are missing.
    explicit OpencodeWriter(const QString &path);
    ~OpencodeWriter();
    OpencodeWriter(const OpencodeWriter &) = delete;
    OpencodeWriter &operator=(const OpencodeWriter &) = delete;

    void add(const MadeUpSession &session);
    /// Each part is a JSON text. The session's own time stays, as it does while an answer is written.
    void addMessage(const QString &sessionId, const QByteArray &role, const QDateTime &time, const QByteArrayList &parts);
    /// One statement, with a "?" for each value.
    void run(const char *sql, const QByteArrayList &values = {});

private:
    sqlite3 *m_connection = nullptr;
};
