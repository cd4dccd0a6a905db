#pragma once

#include "Hands/HandsSkill.h"

/// Times each local recognizer on one spoken sentence.
class STTBenchmarkSkill : public HandsSkill
{
public:
    QString id() const override { return QStringLiteral("skill.stt.benchmark"); }
    bool matches(const SkillContext &context) const override;
    QCoro::Task<SkillReceipt> execute(SkillContext context) const override;
};
