#pragma once

#include <QDate>
#include <QLocale>
#include <QString>

#include <optional>

/// Dates as people say them, in text in lower case. "5/2" is read as the desktop writes dates.
namespace SpokenDates {

/// A day as it was said, perhaps without a year.
struct Day
{
    int month = 0;
    int day = 0;
    int year = 0; ///< 0 if none was said

    bool isPossible() const { return month >= 1 && month <= 12 && day >= 1 && day <= 31; }
    /// June 31 is July 1.
    QDate in(int defaultYear) const { return QDate(year ? year : defaultYear, month, 1).addDays(day - 1); }
};

using Range = std::pair<Day, Day>;

/// "june 3 to 10"
std::optional<Range> rangeIn(const QString &text);
/// The first one, which then no longer stands in the text.
std::optional<Day> takeDay(QString &text, const QLocale &desktop = QLocale::system());
QList<Day> daysIn(QString text);

/// The next 5th of a month, if there is one in that month.
QDate nextOfMonth(int day, QDate from);

/// After this Sunday comes "next Friday": said on a Thursday, it isn't tomorrow.
QDate endOfWeek(QDate today);

/// "Next Friday", "on the 5th" and "tomorrow" as dates, the first of them counted from the day `last` on.
QString withDates(const QString &text, QDate today, QDate last);

} // namespace SpokenDates
