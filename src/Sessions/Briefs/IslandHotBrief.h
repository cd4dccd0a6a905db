#pragma once

#include <QDateTime>
#include <QList>

#include <optional>

/// The brain's compact view of the live sessions.
struct IslandHotBrief
{
    struct SessionLine
    {
        QString name;
        QString source;
        QString status;
        QString timeAgo;
        std::optional<QString> about; ///< the project as a whole
        QString focus; ///< what this session is doing
        std::optional<QString> userSnippet;
        std::optional<QString> assistantSnippet;
        QString sessionId;
        QString cwd;

        bool operator==(const SessionLine &) const = default;

        /// Whether a text in lower case has the session's name, as it is or with hyphens for its blanks.
        bool isNamedIn(const QString &text) const;
    };

    QDateTime generatedAt;
    std::optional<QString> activeProject;
    QString globalFocus;
    std::optional<QString> lastUserChat;
    std::optional<QString> lastVessaChat;
    QList<SessionLine> sessions; ///< the hottest first

    bool operator==(const IslandHotBrief &) const = default;

    static constexpr QStringView noFocus = u"active · no clear focus yet";
    /// Whether a text in lower case names this program.
    static bool namesProduct(const QString &text);

    QString renderForLLM(qsizetype maxChars, const QDateTime &now) const;
    /// Whether the brief holds too little to answer `userText`.
    bool isThin(const QString &userText) const;
};
