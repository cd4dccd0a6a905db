#pragma once

#include "Hands/SkillReceipt.h"

#include <QCoroTask>

#include <stop_token>

struct SkillContext
{
    QString utterance; ///< not trimmed
    std::optional<QString> cwd;
    std::stop_token stop;
};

/// Answers one kind of request with fixed behaviour, without a brain.
class HandsSkill
{
public:
    virtual ~HandsSkill() = default;

    virtual QString id() const = 0;
    /// Changes nothing.
    virtual bool matches(const QString &utterance) const = 0;
    /// Begins on the main thread. Every failure is a receipt.
    [[nodiscard]] virtual QCoro::Task<SkillReceipt> execute(SkillContext context) const = 0;
};
