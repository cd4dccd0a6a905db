#pragma once

#include "Language/Utterance.h"
#include "Sessions/Continue/ContinueStackPolicy.h"
#include "Sessions/Orders/ContinueSessionWork.h"
#include "Sessions/Questions/SessionQuery.h"

/// Finds whom an order means. An id, a path or a place in the query decides. Without one, it is the only agent that fits,
/// and of several the one whose project the user's words name. It never guesses: the brain knows the conversation.
class AddresseeFinder
{
public:
    AddresseeFinder(const ContinueSessionWork &work, const ContinueStackPolicy::Decision &stack, const QString &home);

    /// Waits for the disk: not for the main thread.
    OrderAddressee find() const;

    /// The folders of the agents whose projects the text names. "Push the lantern docs" is for "lantern-docs", also beside
    /// a "lantern".
    static QStringList projectsNamedIn(const QString &text, const QList<AgentSession> &sessions, const QString &home);

private:
    using Cards = QList<AgentSession>;

    OrderAddressee inPlace(const QStringList &place) const;
    bool isStranger(const QStringList &place, const OrderAddressee &found) const;
    OrderAddressee inFolder(const QString &folder) const;
    OrderAddressee among(const Cards &cards) const;
    OrderAddressee whoeverFits() const;
    OrderAddressee newAgentIn(const QStringList &folders) const;

    Cards running() const;
    Cards ended() const;
    Cards likeliest(const Cards &cards) const;
    bool isAsked(const AgentSession &card) const;
    bool isYoungerThanOrder(const AgentSession &card) const;
    /// There, or further down in the same project.
    bool worksIn(const AgentSession &card, const QString &folder) const;
    QString folderOf(const AgentSession &card) const;
    /// The one who last worked there, else a new one.
    OrderRecipient whoeverStartsIn(const QString &folder) const;
    OrderRecipient newAgent(const QString &folder) const;
    std::optional<QString> addressedFolder() const;
    QStringList placesSaid() const;
    QStringList projectsSaid() const;
    QStringList knownFolders() const;

    const ContinueSessionWork &m_work;
    const ContinueStackPolicy::Decision &m_stack;
    const QString m_home;
    Utterance::Addressee m_address; ///< in the user's own words
    SessionQuery m_agent; ///< the kind that is named, there or in the query
    bool m_isNew = false; ///< "another Codex", whoever runs there
};
