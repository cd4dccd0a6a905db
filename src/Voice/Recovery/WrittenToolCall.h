#pragma once

#include <QJsonObject>
#include <QString>

#include <optional>

/// A tool call in the text of a reply, in any of the shapes that models and command-line tools write.
struct WrittenToolCall
{
    QString id;
    QString name; ///< the program's own name for the tool
    QJsonObject arguments;

    /// The call that is the whole reply; none if there are several.
    static std::optional<WrittenToolCall> singleWholeReplyCall(const QString &reply);
    /// Whether the reply is nothing but a call of one of these tools, or several.
    static bool isWholeReply(const QString &reply, const QStringList &tools);
    /// Whether the reply is the log of a command-line tool, which has run its calls already.
    static bool isCLIEventOutput(const QString &reply);
};
