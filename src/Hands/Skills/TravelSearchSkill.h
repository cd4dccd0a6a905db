#pragma once

#include "Hands/HandsSkill.h"

/// Hands a flight request to the travel assistant.
class TravelSearchSkill : public HandsSkill
{
public:
    QString id() const override { return QStringLiteral("skill.travel.search"); }
    bool matches(const SkillContext &context) const override;
    QCoro::Task<SkillReceipt> execute(SkillContext context) const override;
};
