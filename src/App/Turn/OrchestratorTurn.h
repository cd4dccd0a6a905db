#pragma once

#include "Agent/Intent/OrchestratorTrace.h"
#include "Agent/Intent/TurnIntent.h"
#include "Agent/Loop/TurnScope.h"
#include "App/Turn/OpenQuestion.h"
#include "Hands/HandsSkill.h"
#include "Language/TurnAnswer.h"
#include "Language/Utterance.h"
#include "Platform/Facilities/Clock.h"
#include "Sessions/Briefs/IslandHotBrief.h"
#include "Voice/Brains/BrainMessage.h"

#include <QCoroTask>

class AppState;
class IslandHotBriefCache;

/// Finds the answer to one request: by a skill, by itself, by one question to the brain or by the tool loop.
class OrchestratorTurn
{
public:
    /// The reply streams into the chat's open line. Finishing that line, speaking and the busy flag are the caller's.
    /// Failures are the reply. The question must be stopped before `app` ends; from then on the turn touches nothing,
    /// and its reply is empty.
    [[nodiscard]] static QCoro::Task<TurnAnswer> runOrchestratorTurn(AppState *app,
                                                                     std::shared_ptr<OpenQuestion> question);

private:
    using Reply = QCoro::Task<TurnAnswer>;

    OrchestratorTurn(AppState &app, std::shared_ptr<OpenQuestion> question);

    Reply run();
    Reply answerFromPage();
    Reply answerFromSession();
    Reply follow(OrchestratorRoute route);
    Reply brainstorm();
    Reply planFast();
    Reply answerFromHotBrief();
    Reply describeSessions();
    Reply runTools();
    QCoro::Task<QString> contentBrief() const;
    Reply runHandsSkillTurn();
    SkillContext skillContext() const;

    bool isStopped() const { return m_stop.stop_requested(); }
    /// Without the evidence around them: a page or a transcript must not steer the turn.
    QString ownWords() const { return m_request.intentSourceText.value_or(m_request.userText); }
    qint64 elapsedMs() const;
    IslandHotBriefCache &hotBriefCache() const;
    QString hotRender() const;
    RivuderoToolLoop::TurnScope beginAsking();
    void showStatus(const QString &line) const;
    void showDone(const TurnAnswer &answer) const;
    void note(const QString &title, const std::optional<QString> &detail = {}) const;
    OrchestratorTrace trace(OrchestratorRoute route) const;
    /// The last status and the trace.
    void finish(const TurnAnswer &answer, OrchestratorRoute route) const;

    AppState &m_app;
    const std::shared_ptr<OpenQuestion> m_question;
    const TurnRequest &m_request;
    const std::stop_token m_stop;
    const Clock::Duration m_start;
    QList<BrainMessage> m_prior;
    QList<BrainImage> m_images; ///< that the question is about
    const Utterance &m_said; ///< the user's own words, without the evidence around them
    TurnIntent m_intent;
    QList<SkillContext::Project> m_projectsOnDesktop;
    const HandsSkill *m_skill = nullptr; ///< that takes the request
    IslandHotBrief m_hotBrief;
    bool m_isSuperFast = false;
    bool m_isHotBriefThin = false;
};
