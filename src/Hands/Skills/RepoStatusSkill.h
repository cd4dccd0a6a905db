#pragma once

#include "Hands/HandsSkill.h"

/// Tells what has changed in the repository of the project that is named, or else of the latest session.
class RepoStatusSkill : public HandsSkill
{
public:
    QString id() const override { return QStringLiteral("skill.repo.status"); }
    bool matches(const SkillContext &context) const override;
    QCoro::Task<SkillReceipt> execute(SkillContext context) const override;
};
