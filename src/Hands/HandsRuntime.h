#pragma once

#include "Hands/HandsSkill.h"

#include <memory>
#include <vector>

/// Finds the skill that takes a request, runs it and keeps the books.
class HandsRuntime
{
public:
    static HandsRuntime &shared();
    HandsRuntime();

    /// The first that accepts a request gets it.
    std::vector<std::unique_ptr<HandsSkill>> skills;

    const HandsSkill *match(const SkillContext &context) const;
    /// Runs `skill`; without one, the skill that accepts the request.
    [[nodiscard]] QCoro::Task<SkillReceipt> execute(SkillContext context, const HandsSkill *skill = nullptr) const;
};
