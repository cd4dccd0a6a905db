#pragma once

#include "Sessions/AgentSession.h"
#include "Settings/CodingAgent.h"

#include <QStringList>

/// The words with which somebody names a session: those of agents, those that mean nothing, and the others.
class SessionQuery
{
public:
    /// From one word to before another.
    struct Span
    {
        qsizetype begin = 0;
        qsizetype end = 0;

        bool encloses(Span other) const
        {
            return begin <= other.begin && end >= other.end && end - begin > other.end - other.begin;
        }
    };

    explicit SessionQuery(const QString &text);
    /// In lower case, of letters and digits alone, and in one spelling.
    static QStringList wordsOf(const QString &text);

    /// Where the name stands, however its words are parted: "seed list", "seed-list", "seedlist".
    QList<Span> findName(const QStringList &name) const;
    /// Whether the words around it make it a place: "in lantern", "the lantern session".
    bool pointsAt(Span span) const;
    SessionQuery without(Span span) const;

    bool namesAgent() const { return !m_agents.isEmpty(); }
    /// `Other` if none is named.
    LiveAgentKind kind() const;
    /// True as well if no agent is named.
    bool allowsAgentOf(const AgentSession &card) const;
    QStringList otherWords() const;

private:
    struct Agent
    {
        Span span;
        QString source;
    };

    QList<Span> find(QStringView joined) const;
    /// That of the agent addressed, which is the first: "tell Codex to check what Claude wrote".
    QString firstSource() const;
    bool isAgentWord(qsizetype index) const;
    bool isOtherWord(qsizetype index) const;
    bool followsPreposition(Span span) const;

    QStringList m_words;
    QList<Agent> m_agents;
};
