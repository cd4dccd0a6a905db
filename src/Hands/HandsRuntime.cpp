/*
 * Holds the skills, picks one for a request and records what came of it. execute takes the given
 * skill or asks match, awaits the skill's receipt and passes it to keepBooks before returning it.
 */
#include "Hands/HandsRuntime.h"

#include "Desktop/MacActionLog.h"
#include "Desktop/MacActionResult.h"
#include "Hands/Skills/GitHubProjectOpenSkill.h"
#include "Hands/Skills/NoteWriteSkill.h"
#include "Hands/Skills/RepoStatusSkill.h"
#include "Hands/Skills/STTBenchmarkSkill.h"
#include "Hands/Skills/TravelSearchSkill.h"
#include "Hands/WorldDeltaStore.h"
#include "Platform/Platform.h"

using namespace Qt::StringLiterals;
using Status = SkillReceipt::Status;

static void keepBooks(const SkillReceipt &receipt)
{
    // Blocked, failed and clarifying receipts leave no entry in this store.
    if (receipt.status == Status::Ok || receipt.status == Status::Partial)
        WorldDeltaStore::shared().append({receipt.skillId, receipt.speak});
    if (receipt.macActionLine()) { // a question to the user has none, and is the one status that an action lacks
        // The two enums are joined by their raw values, so a new status that has an action line
        // needs one with the same raw value in MacActionResult.
        const auto status = Cases::fromRawValue<MacActionResult::Status>(Cases::rawValue(receipt.status));
        MacActionLog::emit({status.value(), receipt.skillId, receipt.speak, receipt.evidence, receipt.recovery}, 0);
    }
}

HandsRuntime &HandsRuntime::shared()
{
    return Platform::current().shared<HandsRuntime>();
}

HandsRuntime::HandsRuntime()
{
    // The order is the precedence: when two skills accept a request, the one added earlier gets
    // it.
    skills.push_back(std::make_unique<TravelSearchSkill>());
    skills.push_back(std::make_unique<GitHubProjectOpenSkill>());
    skills.push_back(std::make_unique<STTBenchmarkSkill>());
    skills.push_back(std::make_unique<NoteWriteSkill>());
    skills.push_back(std::make_unique<RepoStatusSkill>());
}

const HandsSkill *HandsRuntime::match(const SkillContext &context) const
{
    for (const auto &skill : skills) {
        if (skill->matches(context))
            return skill.get();
    }
    return nullptr;
}

QCoro::Task<SkillReceipt> HandsRuntime::execute(SkillContext context, const HandsSkill *skill) const
{
    // A skill that the caller passes is run without asking its matches.
    if (!skill)
        skill = match(context);
    if (!skill) {
        // The status keeps its default, Failed, and this receipt is not recorded.
        co_return {.skillId = u"none"_s,
                   .speak = u"I don't have a skill for that yet."_s,
                   .chat = u"No matching Hands skill."_s};
    }
    const SkillReceipt receipt = co_await skill->execute(context);
    // After a stop the receipt still goes back to the caller, but neither log hears of it.
    if (!context.stop.stop_requested())
        keepBooks(receipt);
    co_return receipt;
}
