/*
 * Gives QML a copy of the shared travel brief and takes its edits. Dates are written to the store,
 * while places and the dismissal go to the chat as inline actions. None of these touches the copy:
 * it is replaced when the store reports a change, and one signal then renews all properties.
 */
#include "Notch/Chat/Travel/TravelCardModel.h"

#include "Errands/Travel/TravelBriefStore.h"
#include "Notch/AppForQml.h"
#include "Platform/Platform.h"

#include <QLocale>

using namespace Qt::StringLiterals;
using enum ChatInlineAction::Kind;

static QString formatted(QDate day)
{
    // An invalid day gives an empty text.
    return QLocale().toString(day, u"ddd, MMM d, yyyy");
}

static QDate today()
{
    // Converted first, as the day may differ between the clock's time zone and the local one.
    return Platform::current().clock->now().toLocalTime().date();
}

static void act(ChatInlineAction::Kind kind, const QVariant &payload = {})
{
    AppForQml::state->chat()->handleChatInlineAction({.kind = kind, .payload = payload});
}

TravelCardModel::TravelCardModel() : m_brief(TravelBriefStore::shared().snapshot())
{
    connect(&TravelBriefStore::shared(), &TravelBriefStore::changed, this, [this] {
        m_brief = TravelBriefStore::shared().snapshot();
        Q_EMIT changed();
    });
}

QString TravelCardModel::departText() const
{
    return formatted(m_brief.depart);
}

QString TravelCardModel::returnText() const
{
    return formatted(m_brief.returnDate);
}

QString TravelCardModel::likelyDepart()
{
    return today().addDays(14).toString(Qt::ISODate);
}

QString TravelCardModel::likelyReturn() const
{
    // A week after the departure, or after today while there is none: 2026-05-01 gives
    // "2026-05-08".
    return (m_brief.depart.isValid() ? m_brief.depart : today()).addDays(7).toString(Qt::ISODate);
}

QString TravelCardModel::earliestDepart()
{
    return today().toString(Qt::ISODate);
}

QString TravelCardModel::earliestReturn() const
{
    // An invalid QDate sorts before every valid one, so without a departure this is today. A
    // departure in the past gives today as well.
    return std::max(m_brief.depart, today()).toString(Qt::ISODate);
}

QStringList TravelCardModel::chosen() const
{
    // What is still open adds no id: a round trip for 2 without a time gives "round" and "pax-2".
    QStringList ids;
    if (m_brief.trip != TravelBrief::Trip::Unknown)
        ids << (m_brief.isRoundTrip() ? u"round"_s : u"oneway"_s);
    if (m_brief.passengers)
        ids << u"pax-%1"_s.arg(*m_brief.passengers);
    if (m_brief.timeWindow)
        ids << "time-"_L1 + Cases::rawValue(*m_brief.timeWindow);
    return ids;
}

void TravelCardModel::commitOrigin(const QString &text)
{
    act(TravelOrigin, text);
}

void TravelCardModel::commitDestination(const QString &text)
{
    act(TravelDestination, text);
}

void TravelCardModel::applyDepartDate(const QString &day)
{
    TravelBriefStore::shared().update([&day](TravelBrief &brief) {
        brief.depart = QDate::fromString(day, Qt::ISODate);
        // A return before the new departure is dropped: with a return on May 5, a departure on May
        // 8 clears it and one on May 5 keeps it. If the text is no date, the departure becomes
        // invalid and the return stays.
        if (brief.returnDate < brief.depart)
            brief.returnDate = {};
    });
}

void TravelCardModel::applyReturnDate(const QString &day)
{
    TravelBriefStore::shared().update(
        [&day](TravelBrief &brief) { brief.setReturnDate(QDate::fromString(day, Qt::ISODate)); });
}

void TravelCardModel::dismiss()
{
    act(Dismiss);
}

#include "moc_TravelCardModel.cpp"
