/*
 * Works out what a trip still lacks, and renders the trip as chat text and as a card of choices.
 * These functions only read the brief and keep no state, so they can be called again after each
 * change to it.
 */
#include "Errands/Travel/TravelPrefPolicy.h"

#include "Channels/ChatInlinePrompt.h"
#include "Platform/DateText.h"

using namespace Qt::StringLiterals;
using Trip = TravelBrief::Trip;

QList<TravelPrefPolicy::Field> TravelPrefPolicy::missingFields(const TravelBrief &brief)
{
    using enum Field;
    // The order of the rows is the order of the result, and so of the questions. A return day
    // counts as known unless the trip is a round trip, so it is not asked for while the kind of
    // trip is open: that question comes first.
    const std::pair<Field, bool> known[] = {{Origin, brief.origin.isResolved()},
                                            {Destination, brief.destination.isResolved()},
                                            {DepartDate, brief.depart.isValid()},
                                            {TripType, brief.trip != Trip::Unknown},
                                            {ReturnDate, !brief.isRoundTrip() || brief.returnDate.isValid()},
                                            {Passengers, brief.passengers.has_value()},
                                            {TimeWindow, brief.timeWindow.has_value()}};
    QList<Field> missing;
    for (const auto &[field, isKnown] : known) {
        if (!isKnown)
            missing << field;
    }
    return missing;
}

QString TravelPrefPolicy::formatBriefChat(const TravelBrief &brief)
{
    // The C locale keeps the dates in the language of the labels around them, whatever the
    // system's language is.
    const auto formatHuman = [](QDate date) { return DateText::day(date, QLocale::c()); };
    // A return day is shown even if the kind of trip is not known: "Return" then has the date, and
    // "Trip" a dash.
    const bool hasReturn = brief.isRoundTrip() || brief.returnDate.isValid();
    const std::pair<QStringView, QString> facts[] = {
        {u"From", brief.origin.display()},
        {u"To", brief.destination.display()},
        {u"Depart", formatHuman(brief.depart)},
        {u"Return",
         hasReturn                        ? formatHuman(brief.returnDate)
             : brief.trip == Trip::OneWay ? u"one-way"_s
                                          : QString()},
        {u"Trip",
         brief.isRoundTrip()              ? u"round trip"_s
             : brief.trip == Trip::OneWay ? u"one-way"_s
                                          : QString()},
        {u"Passengers", brief.passengers ? QString::number(*brief.passengers) : QString()},
        {u"Time", brief.timeWindow ? Cases::label(*brief.timeWindow) : QString()}};
    QStringList lines;
    // A missing value becomes a dash, so the number of lines stays the same. Both values go into
    // one call of arg, because a place name that holds "%1" would be filled in by a second one.
    for (const auto &[name, value] : facts)
        lines << u"• %1: %2"_s.arg(name, value.isEmpty() ? u"—"_s : value);
    return lines.join(u'\n');
}

ChatInlinePrompt TravelPrefPolicy::travelPrefs(const TravelBrief &brief, const QDateTime &now)
{
    using enum ChatInlineAction::Kind;
    // The last value of an action is what the choice stands for: here whether the trip is a round
    // trip, below a count or a time window.
    QList<ChatInlineAction> actions{{u"oneway"_s, u"One-way"_s, TravelTrip, false},
                                    {u"round"_s, u"Round trip"_s, TravelTrip, true}};
    // The buttons end at four, with ids from "pax-1" to "pax-4". In words up to nine passengers
    // are understood, see TravelRequest.
    for (int count = 1; count <= 4; ++count)
        actions << ChatInlineAction{u"pax-%1"_s.arg(count), QString::number(count), TravelPassengers, count};
    // Made from the enum's own cases, so a new time window gets its button without a change here.
    for (const TravelTimeWindow window : Cases::all<TravelTimeWindow>()) {
        actions << ChatInlineAction{"time-"_L1 + Cases::rawValue(window), Cases::label(window), TravelTime,
                                    QVariant::fromValue(window)};
    }
    actions << ChatInlineAction{.id = u"search"_s, .title = u"Find fares"_s, .kind = TravelSearchNow, .primary = true};
    // The hint changes once both places are resolved. Both date pickers are shown even for a
    // one-way trip.
    return {.id = u"travel-pref"_s,
            .title = u"Trip preferences"_s,
            .detail = brief.origin.isResolved() && brief.destination.isResolved()
                ? u"Edit From/To if needed, choose the rest, then Find fares."_s
                : u"Edit From and To on this card. Everything else is multiple choice."_s,
            .actions = actions,
            .createdAt = now,
            .showsDepartPicker = true,
            .showsReturnPicker = true};
}
