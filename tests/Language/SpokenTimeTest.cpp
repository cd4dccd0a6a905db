#include "Language/SpokenDates.h"
#include "Language/SpokenTime.h"

#include "Support.h"

#include <QTimeZone>

using namespace Qt::StringLiterals;

TEST(SpokenDates, readsNumbersInTheOrderOfTheDesktop)
{
    const struct { const char *desktop, *text; int month, day; } cases[] = {
        {"en_US", "5/2", 5, 2}, {"en_GB", "5/2", 2, 5}, {"de_DE", "5/2/27", 2, 5}, {"fr_FR", "5-2", 2, 5},
        {"sv_SE", "5/2", 5, 2}, {"C", "5/2", 5, 2}, {"en_GB", "2027-05-02", 5, 2}, {"en_GB", "may 2", 5, 2},
    };
    for (const auto &[desktop, text, month, day] : cases) {
        QString said = QLatin1String(text);
        const auto found = SpokenDates::takeDay(said, QLocale(QLatin1String(desktop))).value_or(SpokenDates::Day());
        EXPECT_EQ(std::pair(found.month, found.day), std::pair(month, day)) << desktop << ": " << text;
    }
}

TEST(SpokenTime, readsWhatBrainsWriteOrNothing)
{
    const QTimeZone berlin("Europe/Berlin");
    const QDateTime now({2026, 3, 28}, {20, 0}, berlin); // a Saturday; summer time begins in the night
    const struct { const char *text, *local; } cases[] = {
        {" NOW ", "2026-03-28 20:00"}, {"today", "2026-03-28 09:00"}, {"tomorrow", "2026-03-29 09:00"},
        {"in 90 min", "2026-03-28 21:30"}, {"in 3 days", "2026-03-31 20:00"}, {"in 1 hour 30 minutes", "2026-03-28 21:30"},
        {"in 1.5 hours", "2026-03-28 21:30"}, {"in 3 days at 10am", "2026-03-31 10:00"}, {"in 24 hours", "2026-03-29 21:00"},
        {"in a fortnight", "2026-04-11 20:00"}, {"two weeks from now at noon", "2026-04-11 12:00"}, {"in a day", "2026-03-29 20:00"},
        {"Tomorrow 9:30 AM", "2026-03-29 09:30"}, {"tomorrow 12am", "2026-03-29 00:00"}, {"today 1pm", "2026-03-28 13:00"},
        {"tomorrow at 3pm", "2026-03-29 15:00"}, {"tomorrow 02:30", "2026-03-29 03:30"}, {"tomorrow evening at 8", "2026-03-29 20:00"},
        {"Friday noon", "2026-04-03 12:00"}, {"sunday", "2026-03-29 09:00"}, {"Saturday, March 28 at 10pm", "2026-03-28 22:00"}, {"Tuesday, April 7, 2026 at 3:00 PM", "2026-04-07 15:00"},
        {"noon", "2026-03-29 12:00"}, {"at 9", "2026-03-28 21:00"}, {"the day after tomorrow 14:00", "2026-03-30 14:00"},
        {"2026-03-06T15:00:00.250Z", "2026-03-06 16:00"}, {"2026-07-06T15:00:00", "2026-07-06 15:00"}, {"2026-07-06T15:00", "2026-07-06 15:00"},
        {"2026-12-31 23:30", "2026-12-31 23:30"}, {"2026-3-6 3:30 PM", "2026-03-06 15:30"}, {"03/06/2026 15:30", "2026-03-06 15:30"},
        {"March 6 2027 15:30", "2027-03-06 15:30"}, {"Jan 2 3:30 PM", "2027-01-02 15:30"}, {"Feb 29 2028 10:00", "2028-02-29 10:00"},
        {"", ""}, {"1798761600", ""}, {"15", ""}, {"later", ""}, {"in 9223372036854775807 hours", ""}, {"in 2 hours at noon", ""},
        {"today 24:00", ""}, {"saturday", "2026-04-04 09:00"}, {"next friday", "2026-04-03 09:00"}, {"next sunday", "2026-04-05 09:00"}, {"today 21", "2026-03-28 21:00"}, {"tomorrow 9", "2026-03-29 09:00"}, {"tomorrow 9 eggs", ""}, {"chapter 9 tomorrow", ""}, {"9 tomorrow", ""}, {"next Tuesday 14:00", "2026-03-31 14:00"}, {"tomorrow at 3", "2026-03-29 15:00"}, {"tomorrow morning", "2026-03-29 09:00"},
        {"tonight", "2026-03-28 20:00"}, {"tomorrow afternoon", "2026-03-29 15:00"}, {"friday evening", "2026-04-03 20:00"}, {"tomorrow at 12", "2026-03-29 12:00"}, {"at 10", "2026-03-28 22:00"}, {"at 6", "2026-03-29 18:00"},
        {"tomorrow at half past nine", ""}, {"tomorrow at midnight", "2026-03-30 00:00"}, {"Monday, April 7 at 10:00", ""}, {"morgen um 15 Uhr", ""},
        {"at 7", "2026-03-29 07:00"}, {"at 12", "2026-03-29 12:00"}, {"tonight at 1am", ""}, {"tomorrow night at 1", ""}, {"friday evening at 12", ""},
        {"in a fortnight at 10", "2026-04-11 10:00"}, {"2026-02-30", ""}, {"2026-02-30T10:00", ""}, {"2026-03-06 25:00", ""}, {"Feb 29 10:00", ""}, {"3pm UTC", ""}, {"3pm and 5pm", ""},
    };
    for (const auto &[text, local] : cases) {
        const auto found = SpokenTime::parseFlexibleDate(QLatin1String(text), now, now);
        EXPECT_EQ(found ? found->toTimeZone(berlin).toString(u"yyyy-MM-dd HH:mm") : QString(), QLatin1String(local)) << text;
    }
    const QDateTime start({2026, 4, 3}, {15, 0}, berlin);
    EXPECT_EQ(SpokenTime::parseFlexibleDate(u"4:30"_s, now, start), start.addSecs(5400));
    EXPECT_EQ(SpokenTime::parseFlexibleDate(u"midnight"_s, now, start), start.addSecs(9 * 3600));
    EXPECT_EQ(SpokenTime::parseFlexibleDate(u"April 3 at 4"_s, now, start), start.addSecs(3600));
    EXPECT_EQ(SpokenTime::parseFlexibleDate(u"friday at 9"_s, now, start), start.addSecs(6 * 3600));
    EXPECT_EQ(SpokenTime::parseFlexibleDate(u"Thursday 3pm"_s, now, start), start.addDays(6));
}
