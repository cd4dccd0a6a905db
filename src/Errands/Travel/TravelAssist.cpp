/*
 * Leads a flight request from the user's words to a recommendation. Each turn changes the one
 * brief in `TravelBriefStore`, then works on the copy that `update` returns. While fields are
 * missing, the answer is a question with a card of choices; once none is left, `recommend` builds
 * the search links, reads fares if it can, and words the result. `applyChoice` only stores what
 * was picked on the card, so a search needs a later call of `handle` or `commitAndRecommend`.
 */
#include "Errands/Travel/TravelAssist.h"

#include "Desktop/MacActionLog.h"
#include "Errands/Travel/TravelBriefStore.h"
#include "Errands/Travel/TravelComparePolicy.h"
#include "Errands/Travel/TravelFareHarvest.h"
#include "Errands/Travel/TravelPlaces.h"
#include "Errands/Travel/TravelPrefPolicy.h"
#include "Errands/Travel/TravelRequest.h"
#include "Platform/Background.h"
#include "Platform/Platform.h"

using namespace Qt::StringLiterals;
using namespace TravelPrefPolicy;
using TravelAssist::HandleResult;
using TravelComparePolicy::Picks;
using Trip = TravelBrief::Trip;

// The chat text may show the whole brief, while the spoken text asks for this one field.
static HandleResult question(Field field, const QString &chat)
{
    return {.answer = {chat, speakAsk(field)}, .isQuestion = true};
}

// Describes a finished search for the action log. `sources` must not be empty, as its first entry
// gives the main address. A kind that is not among them leaves its address empty, and so does a
// missing fare its price.
static MacActionResult searchAction(const TravelBrief &brief, const Picks &picks,
                                    const QList<TravelSearchSource> &sources)
{
    const auto price = [](const std::optional<TravelFlightPick> &pick) {
        return pick ? QString::number(pick->priceUSD) : QString();
    };
    const auto address = [&sources](TravelSearchSource::Kind kind) {
        const auto found = std::ranges::find(sources, kind, &TravelSearchSource::kind);
        return found == sources.end() ? QString() : found->url.toString(QUrl::FullyEncoded);
    };
    const QString depart = brief.depart.toString(Qt::ISODate);
    const QString back = brief.returnDate.toString(Qt::ISODate);
    // A direct fare is named even if the connecting one is cheaper.
    const QString best = price(picks.direct ? picks.direct : picks.connecting);
    return {.action = u"travel_compare"_s,
            .detail = u"Island recommend %1→%2 %3 · %4"_s.arg(brief.origin.codeOrName(), brief.destination.codeOrName(),
                                                              back.isEmpty() ? depart : depart + u'/' + back,
                                                              best.isEmpty() ? u"links only"_s : "best ~$"_L1 + best),
            .evidence = {{u"origin"_s, brief.origin.codeOrName()},
                         {u"dest"_s, brief.destination.codeOrName()},
                         {u"depart"_s, depart},
                         {u"return"_s, back},
                         {u"pax"_s, QString::number(brief.passengers.value_or(1))},
                         {u"time"_s, Cases::rawValue(brief.timeWindow.value_or(TravelTimeWindow::Any))},
                         {u"sources"_s, TravelSearchSource::kindsOf(sources)},
                         {u"url"_s, address(sources.first().kind)},
                         {u"google"_s, address(TravelSearchSource::Kind::GoogleFlights)},
                         {u"kayak"_s, address(TravelSearchSource::Kind::Kayak)},
                         {u"direct"_s, price(picks.direct)},
                         {u"connecting"_s, price(picks.connecting)},
                         {u"picks"_s, QString::number(picks.count())}}};
}

// Takes the brief by value, since the coroutine still needs it after its suspensions. Fares are
// read only if a page loader is set and the first source is Kayak. Otherwise `picks` stays empty
// and the answer consists of links.
static QCoro::Task<HandleResult> recommend(TravelBrief brief, std::stop_token stop)
{
    const QList<TravelSearchSource> sources = TravelSearchSource::searchSources(brief);
    const auto loadInnerText = Platform::current().shared<TravelFareHarvest>().loadInnerText;
    Picks picks;
    if (loadInnerText && sources.first().kind == TravelSearchSource::Kind::Kayak) {
        const QString text = co_await loadInnerText(sources.first().url, stop);
        // Parsing a whole page runs in the background. The lambda holds its own copies of the text
        // and the window, so it shares nothing with the coroutine.
        picks = co_await Background::ResultOf([text, window = brief.timeWindow] {
            return TravelComparePolicy::bestPicks(TravelComparePolicy::picksFromResultText(text), window);
        });
    }
    // A stopped search leaves no entry in the log, though the answer is still returned to the
    // caller.
    if (!stop.stop_requested())
        MacActionLog::emit(searchAction(brief, picks, sources), 0);
    co_return HandleResult{.answer = TravelComparePolicy::formatRecommendation(formatBriefChat(brief), picks, sources)};
}

bool TravelAssist::looksLikeTravelQuery(const Utterance &command)
{
    // The stored trip is passed along, so a sentence can be judged in the light of what was said
    // before.
    return TravelRequest::looksLikeTravelQuery(command, TravelBriefStore::shared().snapshot());
}

QCoro::Task<HandleResult> TravelAssist::handle(QString userText, std::stop_token stop)
{
    const QDateTime now = Platform::current().clock->now();
    // Merging inside `update` keeps reading and writing the trip one step, so a change from
    // another thread can't get lost between them. Words such as "tomorrow" count from the user's
    // local date.
    const TravelBrief brief = TravelBriefStore::shared().update(
        [&](TravelBrief &prior) { prior = TravelRequest::merge(userText, prior, now.toLocalTime().date()); });
    const QList<Field> missing = missingFields(brief);
    if (missing.isEmpty())
        co_return co_await recommend(brief, stop);
    // Only the first missing field is asked for, but the card offers choices for more of them at
    // once.
    HandleResult result =
        question(missing.first(),
                 u"Building your trip search.\n\n%1\n\nPick trip, passengers, time, and dates below."_s.arg(
                     formatBriefChat(brief)));
    result.prompt = travelPrefs(brief, now);
    co_return result;
}

QCoro::Task<HandleResult> TravelAssist::commitAndRecommend(std::stop_token stop)
{
    // Fills gaps only; what the user chose stays. A trip of unknown kind becomes a round trip if a
    // return date is known, else one way.
    const TravelBrief brief = TravelBriefStore::shared().update([](TravelBrief &brief) {
        brief.passengers = brief.passengers.value_or(1);
        brief.timeWindow = brief.timeWindow.value_or(TravelTimeWindow::Any);
        if (brief.trip == Trip::Unknown)
            brief.trip = brief.returnDate.isValid() ? Trip::RoundTrip : Trip::OneWay;
    });
    // The filter below compares enum values, so it depends on the order of `Field`: whatever
    // stands behind `DepartDate` is dropped, except `ReturnDate`.
    QList<Field> missing = missingFields(brief);
    // Without its return, the fare of a round trip would be that of one way.
    missing.removeIf([](Field field) { return field > Field::DepartDate && field != Field::ReturnDate; });
    if (missing.isEmpty())
        co_return co_await recommend(brief, stop);
    QStringList names;
    for (const Field field : std::as_const(missing))
        names << Cases::rawValue(field);
    HandleResult result = question(
        missing.first(), u"Almost — I still need %1.\n\n%2"_s.arg(names.join(", "_L1), formatBriefChat(brief)));
    result.prompt = travelPrefs(brief, Platform::current().clock->now());
    co_return result;
}

// The store is updated first, then the reply is worded from the choice itself. Passengers are held
// between 1 and 9, so a payload of 12 is stored as 9. A choice of one way also clears the return
// date, through `setTrip`. A kind that isn't handled by name is taken as the destination.
QString TravelAssist::applyChoice(const ChatInlineAction &choice)
{
    using enum ChatInlineAction::Kind;
    const QString place = choice.payload.toString().trimmed();
    TravelBriefStore::shared().update([&](TravelBrief &brief) {
        if (choice.kind == TravelPassengers)
            brief.passengers = std::clamp(choice.payload.toInt(), 1, 9);
        else if (choice.kind == TravelTime)
            brief.timeWindow = choice.payload.value<TravelTimeWindow>();
        else if (choice.kind == TravelTrip)
            brief.setTrip(choice.payload.toBool() ? Trip::RoundTrip : Trip::OneWay);
        else
            (choice.kind == TravelOrigin ? brief.origin : brief.destination) = TravelPlaces::typedPlace(place);
    });
    if (choice.kind == TravelPassengers)
        return choice.title + (choice.payload == 1 ? " passenger"_L1 : " passengers"_L1);
    return choice.kind == TravelOrigin     ? "From "_L1 + place
        : choice.kind == TravelDestination ? "To "_L1 + place
                                           : choice.title;
}
