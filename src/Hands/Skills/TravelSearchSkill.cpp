/*
 * Passes travel requests to `TravelAssist` and turns its answer into a receipt. A command is taken
 * if it looks like a travel query, or if it answers the card while the context asks for a trip.
 * The shared brief is read only after the request has been handled, so that the evidence shows the
 * trip as it stands then.
 */
#include "Hands/Skills/TravelSearchSkill.h"

#include "Errands/Travel/TravelAssist.h"
#include "Errands/Travel/TravelBriefStore.h"
#include "Errands/Travel/TravelRequest.h"
#include "Errands/Travel/TravelSearchSource.h"

using namespace Qt::StringLiterals;

bool TravelSearchSkill::matches(const SkillContext &context) const
{
    return TravelAssist::looksLikeTravelQuery(context.command)
        || (context.asksForTrip && TravelRequest::answersCard(context.command));
}

QCoro::Task<SkillReceipt> TravelSearchSkill::execute(SkillContext context) const
{
    const QString skillId = id();
    const TravelAssist::HandleResult result = co_await TravelAssist::handle(context.command.request(), context.stop);
    // A stop during the wait drops the answer; the receipt is blank, without even the skill's id.
    if (context.stop.stop_requested())
        co_return SkillReceipt();

    const TravelBrief brief = TravelBriefStore::shared().snapshot();
    QMap<QString, QString> evidence{
        {u"origin"_s, brief.origin.codeOrName()},
        {u"dest"_s, brief.destination.codeOrName()},
        {u"depart"_s, brief.depart.toString(Qt::ISODate)},
        {u"return"_s, brief.returnDate.toString(Qt::ISODate)},
        {u"sources"_s, TravelSearchSource::kindsOf(TravelSearchSource::searchSources(brief))},
        {u"compare"_s, result.isQuestion ? QString() : u"notch"_s}};
    // An unset date gives an empty text, so a trip without a return has no "return" entry.
    evidence.removeIf([](const auto &entry) { return entry.value().isEmpty(); });
    co_return SkillReceipt{.status = result.isQuestion ? SkillReceipt::Status::Clarify : SkillReceipt::Status::Ok,
                           .skillId = skillId,
                           .hands = {u"travel"_s, u"domain"_s},
                           .speak = result.answer.spoken,
                           .chat = result.answer.display,
                           .evidence = evidence,
                           .tools = result.tools(),
                           .inlinePrompt = result.prompt};
}
