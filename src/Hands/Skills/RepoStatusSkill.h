#pragma once

#include "Hands/HandsSkill.h"

/// Tells what has changed in the repository of the latest session.
class RepoStatusSkill : public HandsSkill
{
public:
    QString id() const override { return QStringLiteral("skill.repo.status"); }
    bool matches(const QString &utterance) const override;
    QCoro::Task<SkillReceipt> execute(SkillContext context) const override;
};
