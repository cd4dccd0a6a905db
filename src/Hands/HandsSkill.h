#pragma once

#include "Hands/SkillReceipt.h"
#include "Language/Utterance.h"

#include <QCoroTask>

#include <stop_token>

struct SkillContext
{
    struct Project
    {
        QString name;
        QString folder;
    };

    Utterance command;
    QList<Project> projects = {}; ///< those of the sessions, the latest first
    std::stop_token stop = {};
    QList<Project> onDesktop = {}; ///< from `projectsOnDesktop`
    bool hasBrain = true; ///< which can make more of an unclear request
    bool asksForTrip = false; ///< the card of a trip waits for what is missing

    /// Which of these projects the user names with "lantern" or "the payments api repo".
    std::optional<Project> projectNamed(const QString &spoken) const;
    /// The repositories in the user's desktop folder. Waits for the disk: not for the main thread.
    static QList<Project> projectsOnDesktop();
};

/// Answers one kind of request with fixed behaviour, without a brain.
class HandsSkill
{
public:
    virtual ~HandsSkill() = default;

    virtual QString id() const = 0;
    /// Changes nothing.
    virtual bool matches(const SkillContext &context) const = 0;
    /// Begins on the main thread. Every failure is a receipt.
    [[nodiscard]] virtual QCoro::Task<SkillReceipt> execute(SkillContext context) const = 0;
};
