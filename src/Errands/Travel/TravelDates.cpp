/*
 * Brings the days named in a sentence into a brief that may already hold some. Relative days are
 * first made explicit, then a return that is clearly marked is taken out, and the remaining days
 * become departure and return. Later steps may overwrite earlier ones, and the last two drop dates
 * that can't be, so the order counts.
 */
#include "Errands/Travel/TravelDates.h"

#include "Language/Phrase.h"
#include "Language/SpokenDates.h"

using namespace Qt::StringLiterals;
using SpokenDates::Day;

namespace {

const Phrase homeward = u"return|returning|back";

/// The first day of that number from `earliest` on.
QDate matchDayOnly(const QString &text, const Phrase &phrase, QDate earliest)
{
    return SpokenDates::nextOfMonth(phrase.in(text).words("dayofmonth"_L1).toInt(), earliest);
}

// A day that has passed this year means next year: March 5, said in December.
QDate departure(const Day &day, QDate today)
{
    return day.in(today.year() + (day.in(today.year()) < today ? 1 : 0));
}

// Only an earlier month moves to the next year: out on December 28, back on January 3.
QDate homecoming(const Day &day, QDate depart)
{
    return day.in(depart.year() + (day.month < depart.month() ? 1 : 0));
}

/// The day directly behind "returning", which then no longer stands in the text.
std::optional<Day> takeReturn(QString &text)
{
    static const Phrase back = u"(return on|returning|[coming] back) [on] [the]";
    const auto match = back.in(text);
    QString rest = match ? text.sliced(match.end()).trimmed() : QString();
    const auto day = SpokenDates::takeDay(rest);
    // Without a comma behind the day nothing is taken, and the text stays as it was.
    if (!day || !day->isPossible() || !rest.startsWith(u','))
        return std::nullopt;
    text = text.first(match.start()) + rest;
    return day;
}

bool awaitsReturn(const TravelBrief &brief)
{
    return brief.depart.isValid() && brief.isRoundTrip() && !brief.returnDate.isValid();
}

/// "From Friday to Tuesday", but "[back] on Tuesday" after a departure that is known.
QDate firstDayMeant(const QString &text, QDate today, const TravelBrief &brief)
{
    static const Phrase leaving = u"leave|leaving|depart|departing|departure";
    const auto back = homeward.in(text);
    const bool isBack = back ? brief.depart.isValid() : awaitsReturn(brief);
    // A word of leaving ahead of "back" means that a new departure is being told, so days count
    // from today again.
    return isBack && !leaving.in(back ? text.first(back.start()) : text) ? brief.depart : today;
}

} // namespace

void TravelDates::applyDates(const QString &said, QDate today, TravelBrief &brief)
{
    static const Phrase throughDay = u"(through|thru) [the] {day-of-month}[st|nd|rd|th]";
    // Not "may I see the cheaper ones?"
    static const Phrase vagueTime =
        u"next (week|weekend|month)|!(may) {month}|(in|to|for|about|early|late|this|next) may";
    static const Phrase returnDay = u"(return|returning|coming back) [on] [the] {day-of-month}[st|nd|rd|th]";
    QString text = SpokenDates::withDates(said, today, firstDayMeant(said, today, brief));
    // Has to come before the days are listed, or this one would be counted among them.
    const std::optional<Day> back = takeReturn(text);
    const auto range = SpokenDates::rangeIn(text);
    const QList<Day> days = range ? QList{range->first, range->second} : SpokenDates::daysIn(text);
    if (range)
        brief.trip = TravelBrief::Trip::RoundTrip;
    if (days.isEmpty() && !back && vagueTime.in(text))
        brief.depart = brief.returnDate = {};

    // A single day is the return if a round trip still lacks one, or if the sentence speaks of
    // coming back.
    const bool isReturn = days.size() == 1 && brief.depart.isValid() && (awaitsReturn(brief) || homeward.in(text));
    if (!days.isEmpty() && !isReturn)
        brief.depart = departure(days.first(), today);
    // Relies on the departure set just above. With two days the second is the return, otherwise
    // the only one.
    if (days.size() >= 2 || isReturn)
        brief.setReturnDate(homecoming(days.value(1, days.first()), brief.depart));
    if (back)
        brief.setReturnDate(brief.depart.isValid() ? homecoming(*back, brief.depart) : departure(*back, today));
    if (brief.depart.isValid() && !brief.returnDate.isValid()) {
        // With a departure on the 28th, "through the 3rd" is the 3rd of the next month.
        if (const QDate through = matchDayOnly(text, throughDay, brief.depart); through.isValid())
            brief.setReturnDate(through);
    }
    if (const QDate day = matchDayOnly(text, returnDay, brief.depart.isValid() ? brief.depart : today); day.isValid())
        brief.setReturnDate(day);
    if (brief.depart < today)
        brief.depart = {};
    // An invalid `QDate` sorts before valid ones, so a return without a departure is kept. The
    // trip stays a round trip when its return is dropped, so a single day in the next sentence can
    // fill it.
    if (brief.returnDate < brief.depart)
        brief.returnDate = {};
}
