#pragma once

#include "Hands/HandsSkill.h"

/// Opens the GitHub page of a project, which it finds by the repositories on this machine.
class GitHubProjectOpenSkill : public HandsSkill
{
public:
    QString id() const override { return QStringLiteral("skill.github.open"); }
    bool matches(const SkillContext &context) const override;
    QCoro::Task<SkillReceipt> execute(SkillContext context) const override;
};
