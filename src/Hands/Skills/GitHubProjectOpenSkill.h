#pragma once

#include "Hands/HandsSkill.h"

/// Opens the page of a repository, which it looks for among those on the Desktop.
class GitHubProjectOpenSkill : public HandsSkill
{
public:
    QString id() const override { return QStringLiteral("skill.github.open"); }
    bool matches(const SkillContext &context) const override;
    QCoro::Task<SkillReceipt> execute(SkillContext context) const override;
};
