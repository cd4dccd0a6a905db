#pragma once

#include "Sessions/AgentSession.h"
#include "Sessions/Projects/GitBranchReader.h"

class AppState;
class DelegationState;

/// One run in the list of sessions, with a card for each tool below its own, and on the board.
class OrchestratorRunCards
{
public:
    OrchestratorRunCards(AppState &app, QString runId);

    /// `cwd` may be empty.
    void begin(const QString &task, const QString &cwd, const std::optional<GitBranchReader::Head> &head);
    void noteTool(const QString &name, const QString &phase, const std::optional<QString> &detail);
    void noteReply(const QString &text);
    void finish(const std::optional<QString> &error);
    void interrupt(const QString &reason);

    /// Shows the board of a run that the user has chosen; false if it has no card.
    bool present() const;

    static QString projectWord(const QString &cwd);

private:
    using StatusWord = QString (*)(const AgentSession &tool, const QString &detail);

    DelegationState &delegation() const;
    std::optional<AgentSession> card(const QString &id) const;
    void publish() const;
    bool showBoard(StatusWord statusWord) const;

    AppState &m_app;
    const QString m_runId;
    const QString m_cardId;
};
