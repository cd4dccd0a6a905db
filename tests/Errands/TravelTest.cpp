#include "Errands/Travel/TravelComparePolicy.h"
#include "Errands/Travel/TravelFareHarvest.h"
#include "Errands/Travel/TravelRequest.h"

#include "TurnStage.h"

using namespace Qt::StringLiterals;

namespace {

TravelBrief briefAfter(const char *utterances)
{
    TravelBrief brief;
    for (const QString &utterance : QString::fromUtf8(utterances).split(u'|'))
        brief = TravelRequest::merge(utterance, brief, QDate(2026, 6, 2));
    return brief;
}

struct Travel : testing::Test, TurnStage
{
    Travel()
    {
        platform.shared<TravelFareHarvest>().loadInnerText = [this](const QUrl &url, const std::stop_token &) { return load(url); };
    }
    QCoro::Task<QString> load(QUrl url)
    {
        loaded << url.toString();
        co_return page;
    }

    QString page;
    QStringList loaded;
};

} // namespace

TEST(TravelRequest, isToldFromADevelopersSentence)
{
    for (const char *text : {"round-trip latency is high", "One way to speed this up", "upload to TestFlight", "cancel in-flight requests",
                             "cheapest way to return a vector", "unit test the flight search", "coming back on friday", "The flight page is broken", "search my mail for the flight confirmation",
                             "my flight to Boston got cancelled", "fix the flight to Denver test", "Flight to Bergen broke down", "The flight to Bergen departs at 9", "flight to Oslo diverted",
                             "the flight to Bergen is on the 9th", "I fly to Denver tomorrow", "any flights to anywhere", "open flight.py", "add a single-flight cache",
                             "flights from Boston to Denver are missing from the list", "find the flight to Denver fixture in the tests", "show me the code that finds flights to Boston",
                             "When's my next flight to Denver?", "When do I fly to Denver?", "find the flight to Denver in my mail", "Are there flights to Boston in my calendar?",
                             "When are flights to Lisbon cheap?", "What airlines fly to Denver?", "are flights to Denver cheaper on Tuesdays?"})
        EXPECT_FALSE(TravelRequest::looksLikeTravelQuery(QString::fromUtf8(text), {})) << text;
    for (const char *text : {"Find me a flight.", "round trip to Denver", "I want to fly to Lagos",
                             "Flights to Berlin for a database conference", "Seattle to Denver flights on June 5",
                             "find a nonstop flight to Boston leaving after 5pm", "any flights to Miami that take a surfboard?",
                             "When's the next flight to Denver?", "flights to Austin in my price range", "Find flights to Denver and put them in my notes."})
        EXPECT_TRUE(TravelRequest::looksLikeTravelQuery(QString::fromUtf8(text), {})) << text;
    EXPECT_TRUE(TravelRequest::looksLikeTravelQuery(u"coming back on friday"_s, briefAfter("flights to Denver")));
    for (const QString &text : {u"return the pointer"_s, u"One way to speed this up"_s, u"which model is cheapest?"_s, u"whats the cheapest?"_s})
        EXPECT_FALSE(TravelRequest::looksLikeTravelQuery(text, briefAfter("flights to Denver"))) << text.toStdString();
}

TEST(TravelRequest, findsThePlaces)
{
    const struct { const char *said, *places; } cases[] = {
        {"I want to search flights from sea to New York on friday", "SEA>JFK"}, {"flights from San Jose to Denver", "San Jose>DEN"},
        {"from chi to london heathrow", "ORD>LHR"}, {"a flight, to land by noon", ">"}, {"To Denver from June 3", ">DEN"},
        {"flights from Seattle to Denver|flights to Nashville June 3", "SEA>Nashville"},
        {"flights to Denver|flights from the bay area to Lagos", "the bay area>Lagos"},
        {"flights from Seattle|start over, I need to fly to Vegas?", ">LAS"}, {"fly to LA", ">LAX"}, {"fly to La Guardia", ">La Guardia"},
        {"flights from Seattle|flights to Nashville leaving from the 3rd to the 10th of July", "SEA>Nashville"},
        {"flights to Nashville the 12th of May", ">Nashville"}, {"how much do flights to Oslo cost", ">Oslo"}, {"flights to the United States", ">the United States"},
        {"Los Angeles to Denver flights", "LAX>DEN"}, {"flights JFK to Denver", "JFK>DEN"}, {"I fly to Boston to see Ann", ">BOS"}, {"flights to Oslo under 300 dollars", ">Oslo"}, {"flights to Oslo cheap", ">Oslo"},
    };
    for (const auto &[said, places] : cases)
        EXPECT_EQ(briefAfter(said).origin.codeOrName() + u'>' + briefAfter(said).destination.codeOrName(), QLatin1String(places)) << said;
}

TEST(TravelRequest, findsTheDates)
{
    const struct { const char *said, *dates; } cases[] = {
        {"june 3 to 10", "26-06-03 26-06-10"}, {"june 3 to june 10", "26-06-03 26-06-10"}, {"6/3/27 - 6/10", "27-06-03 27-06-10"},
        {"december 28th through the 4th", "26-12-28 27-01-04"}, {"the 3rd to the 10th of july", "26-07-03 26-07-10"},
        {"June 1", "27-06-01 "}, {"2028-06-03", "28-06-03 "}, {"june 45", " "}, {"june 31", "26-07-01 "},
        {"July 5 returning the 12th", "26-07-05 26-07-12"}, {"june 5, return 6/12", "26-06-05 26-06-12"},
        {"dec 20|back through the 2nd", "26-12-20 27-01-02"}, {"june 5|coming back June 12", "26-06-05 26-06-12"},
        {"june 5|coming back June 4", "26-06-05 "}, {"june 3 to 10|one way actually", "26-06-03 "},
        {"flights to Denver june 3 to 10|flights to Boston", " "}, {"2020-06-03", " "}, {"june 3|1-2 stops are fine", "26-06-03 "}, {"june 3 to 10|make it June 5", "26-06-05 26-06-10"}, {"june 3 to 10|July 1 to 8", "26-07-01 26-07-08"},
        {"from Paris to Berlin june 3|from Paris to Berlin next Monday", "26-06-08 "}, {"from Paris to Berlin june 3|from Paris to Berlin", " "}, {"june 3|next week", " "}, {"june 3|in July", " "}, {"june 3|in May", " "}, {"june 3|may I leave in the morning?", "26-06-03 "},
        {"june 3 to 10|back on June 12", "26-06-03 26-06-12"}, {"the 12th of august|return on the 20th", "26-08-12 26-08-20"},
        {"august 28, round trip|the 2nd", "26-08-28 26-09-02"}, {"august 28, round trip|Monday", "26-08-28 26-08-31"}, {"return on the 14th", " 26-06-14"}, {"back on Friday", " 26-06-05"},
        {"on Friday", "26-06-05 "}, {"tomorrow morning", "26-06-03 "}, {"from Friday to Sunday", "26-06-05 26-06-07"}, {"leaving tomorrow, back on Monday", "26-06-03 26-06-08"},
        {"june 5|coming back on Sunday", "26-06-05 26-06-07"}, {"next Friday", "26-06-12 "}, {"from next Monday to next Friday", "26-06-08 26-06-12"}, {"on the 5th", "26-06-05 "}, {"leaving on the 1st, back on the 4th", "26-07-01 26-07-04"}, {"on Friday, June 5", "26-06-05 "}, {"on the 5th of July", "26-07-05 "}, {"Friday next week", " "},
        {"3 july, back 10 july", "26-07-03 26-07-10"}, {"for 2 june 5", "26-06-05 "}, {"july 3, 2027", "27-07-03 "}, {"june 3, 2000 dollars at most", "26-06-03 "}, {"dec 28 to 4 2027", "27-12-28 28-01-04"}, {"dec 30 to jan 3, 2027", "26-12-30 27-01-03"},
    };
    for (const auto &[said, dates] : cases) {
        const TravelBrief brief = briefAfter(said);
        EXPECT_EQ(brief.depart.toString(u"yy-MM-dd") + u' ' + brief.returnDate.toString(u"yy-MM-dd"), QLatin1String(dates)) << said;
    }
}

TEST(TravelRequest, countsPassengersAndNothingElse)
{
    const struct { const char *said; int count; } cases[] = {
        {"just me", 1}, {"for two", 2}, {"3 passengers", 3}, {"12 people", 0}, {"11 passengers", 0}, {"for two weeks", 0}};
    for (const auto &[said, count] : cases)
        EXPECT_EQ(briefAfter(said).passengers.value_or(0), count) << said;
    EXPECT_EQ(briefAfter("I don’t care about time").timeWindow, TravelTimeWindow::Any);
}

TEST(TravelComparePolicy, recommendsOnlyWhatThePageShows)
{
    const struct { const char *page, *picks; } cases[] = {
        {"$412 nonstop 7:05 AM 9:30am Alaska\n$450 nonstop 6:30pm\n$298 1 stop 6:00am Delta\n$60 off",
         "$450 · 6:30pm · nonstop|$298 · Delta · 6:00am · 1 stop"},
        {"$1,234 2 stops\n$39 layover\n$12,345 nonstop", "|$1234 · 2 stops"},
        {"$250\n$ 199", "|$199 · fare"},
        {"7:05 AM 9:30am Alaska\nnonstop\n$412\nDelta 6:00pm\n$298", "|$298 · fare"},
        {"Please confirm that you are not a robot.\nGet $50 off", "|"},
        {"No results\nSave $50 on your first hotel", "|"},
    };
    for (const auto &[page, picks] : cases) {
        const auto best = TravelComparePolicy::bestPicks(TravelComparePolicy::picksFromResultText(QString::fromUtf8(page)), TravelTimeWindow::Evening);
        EXPECT_EQ((best.direct ? best.direct->line() : QString()) + u'|' + (best.connecting ? best.connecting->line() : QString()), QString::fromUtf8(picks));
    }
}

TEST_F(Travel, isGatheredOverTurnsAndTheCard)
{
    page = u"$412 nonstop 7:05am 9:30am Alaska"_s;
    EXPECT_TRUE(ask("nonstop flights to Denver").contains(u"• To: Denver (DEN)"_s));
    press("2");
    press("Find fares");
    EXPECT_TRUE(reply().startsWith(u"Almost — I still need origin, departDate."_s));

    const QString answer = ask("flights from Seattle 2031-03-01 to 2031-03-05");
    const QString kayak = u"https://www.kayak.com/flights/SEA-DEN/2031-03-01/2031-03-05/2adults?sort=bestflight_a&fs=stops=~0"_s;
    EXPECT_EQ(loaded, QStringList{kayak});
    EXPECT_TRUE(answer.contains(u"$412 · Alaska · 7:05am–9:30am · nonstop"_s) && answer.contains(kayak)) << answer.toStdString();
    EXPECT_FALSE(chat().chatInlinePrompt());
}

TEST_F(Travel, ofTwoWaysNeedsItsReturnAndItsCardLeavesWithTheSubject)
{
    ask("flights from Seattle to Denver on 2031-03-01");
    press("Round trip");
    press("Find fares");
    EXPECT_TRUE(reply().startsWith(u"Almost — I still need returnDate."_s));
    EXPECT_TRUE(loaded.isEmpty() && chat().chatInlinePrompt());
    script({Brain::says("Why not.")});
    ask("tell me a joke");
    EXPECT_FALSE(chat().chatInlinePrompt());
}

TEST_F(Travel, isToldInAnswersToTheCard)
{
    script({Brain::says("From the brain.")});
    ask("find a flight to Denver");
    const struct { const char *said, *line; } cases[] = {
        {"Boston", "• From: Boston (BOS)"}, {"from Hamburg", "• From: Hamburg"}, {"March 9", "• Depart: Mar 9, 2026"}, {"one way", "• Trip: one-way"}, {"2 people", "• Passengers: 2"},
        {"Just me.", "• Passengers: 1"}, {"whats the cheapest?", "• To: Denver (DEN)"}, // as long as the card asks
    };
    for (const auto &[said, line] : cases)
        EXPECT_TRUE(ask(said).contains(QString::fromUtf8(line))) << said << ": " << reply().toStdString();
    EXPECT_TRUE(ask("in the morning").startsWith("Flight picks"_L1)) << reply().toStdString();
    EXPECT_EQ(ask("whats the cheapest?"), u"From the brain."_s);
}

TEST_F(Travel, inOneSentenceSaysWhenNoFareWasRead)
{
    ask("flights to Denver");
    const QString answer = ask("one way flight from Boston on 2031-03-01 in the morning, just me");
    EXPECT_TRUE(answer.contains("I couldn't read live $"_L1)) << answer.toStdString();
    EXPECT_FALSE(answer.contains("None found"_L1)) << "The page was not read";
    EXPECT_TRUE(answer.contains("/flights/BOS-DEN/2031-03-01?sort=bestflight_a"_L1)) << answer.toStdString();
    EXPECT_FALSE(chat().chatInlinePrompt());
    EXPECT_TRUE(ask("one way flight from Rome to Oslo on 2031-03-01 in the morning, just me").contains("aren't read"_L1));
    platform.time().advance(std::chrono::minutes(121));
    EXPECT_TRUE(ask("flights from Boston").contains(u"• To: —"_s));
}
