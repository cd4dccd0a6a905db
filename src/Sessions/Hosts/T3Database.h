#pragma once

#include "Platform/Storage/Database.h"

/// The state of T3 Code, in either of its two layouts.
class T3Database
{
public:
    static constexpr QStringView bundleID = u"com.t3tools.t3code";

    /// Newer versions copy the old file once and leave it frozen.
    static QString path(const QString &home);
    static std::optional<T3Database> open(const QString &path);

    using Query = Result<Database::Query, DatabaseError>;
    /// Id, title, folder, branch, model selection, activity time, status word; the newest 32.
    Query threads() const;
    /// Role and text of one thread's last messages, the newest first.
    Query messages() const;
    /// Title, project's title and branch of one thread.
    Query thread() const;

private:
    T3Database(Database database, bool isNewLayout) : m_database(std::move(database)), m_isNewLayout(isNewLayout) {}

    QString messageActivityExpression() const;

    Database m_database;
    bool m_isNewLayout;
};
