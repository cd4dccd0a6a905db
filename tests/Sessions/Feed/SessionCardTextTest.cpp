#include "Sessions/Feed/SessionCardText.h"

#include "Support.h"

using namespace Qt::StringLiterals;

/// Lines that begin with ">" are the user's.
static AgentSession sessionSaying(const QStringList &lines)
{
    AgentSession session{.id = u"a"_s, .source = u"claude"_s, .cwd = u"/home/ada/shop"_s, .projectName = u"shop"_s};
    for (const QString &line : lines)
        session.recentMessages << SessionChatMessage{.isUser = line.startsWith(u'>'), .text = QString(line).remove(0, line.startsWith(u'>'))};
    return session;
}

static QString shownLines(const AgentSession &session)
{
    QStringList shown;
    for (const SessionChatMessage &line : SessionCardText::cardMessages(session))
        shown << (line.isUser ? u'>' + line.text : line.text);
    return shown.join(u'|');
}

TEST(SessionCardText, namesLoseTheirClutter)
{
    const struct { QString name, title; } cases[] = {
        {u"BH-1A2B · api-server · 3f9c21e"_s, u"api-server"_s},
        {u"bh-7f3a my project"_s, u"my project"_s},
        {u"web | app | dead8eef"_s, u"web · app"_s},
        {u"Draft the 2026 feed for the cafe"_s, u"Draft the 2026 feed for the cafe"_s},
        {u"Codex · lantern"_s, u"Codex · lantern"_s},
        {u"decade2020 · release2"_s, u"decade2020 · release2"_s},
        {u"api · x7k2mq9p"_s, u"api"_s},
        {u"décade"_s, u"décade"_s},
        {u"run 3fa9c2d1-0000-4000-8000-0123456789ab again"_s, u"run again"_s},
        {u"3fa9c2d1-0000-4000-8000-0123456789ab"_s, sessionSaying({}).sourceLabel()},
    };
    for (const auto &[name, title] : cases)
        EXPECT_EQ(SessionCardText::of({.source = u"claude"_s, .projectName = name}, u" "_s, {}).title, title);
}

TEST(SessionCardText, nearDuplicatesNeedLength)
{
    const auto x = [](int count) { return QString(count, u'x'); };
    const struct { QString first, second; bool isDuplicate; } cases[] = {
        {u"Done"_s, u"done"_s, true},
        {{}, {}, false},
        {x(20), u"so "_s + x(20), true},
        {u"so "_s + x(20), x(20), true},
        {x(19), u"so "_s + x(19), false},
        {x(36) + u"aaaa"_s, x(36) + u"bbbb"_s, true},
        {x(35) + u"aaaaa"_s, x(35) + u"bbbbb"_s, false},
        {x(14), x(14) + u" more"_s, true},
        {x(13), x(13) + u" more"_s, false},
        {u"🌱"_s.repeated(13), u"🌱"_s.repeated(15), false},
    };
    for (const auto &[first, second, isDuplicate] : cases)
        EXPECT_EQ(SessionCardText::isNearDuplicate(first, second), isDuplicate) << first.toStdString();
}

TEST(SessionCardText, showsTheLastQuestionAndItsAnswer)
{
    const struct { QString said, shown; } cases[] = {
        {u">fix it|done|>paint it"_s, u">paint it"_s},
        {u">fix it|looking|done"_s, u">fix it|done"_s},
        {u">Fix the tests in web|done|>Fix the tests in web and api"_s, u">Fix the tests in web and api"_s},
        {u"As a date.\n- client.py: new\n  * the rest: -1 * 2"_s, u"As a date. · client.py: new · the rest: -1 * 2"_s},
        {u">too old|a|b|c|d|e|f"_s, u"e|f"_s},
        {u"><command-name>/clear</command-name>|  "_s, {}},
        {u"><new_reminder>Be brief.</new_reminder>|Yes"_s, u"Yes"_s},
        {u">Why does <nav> cover the page?|It is fixed"_s, u">Why does <nav> cover the page?|It is fixed"_s},
        {u"><nav> covers the page|It is fixed"_s, u"><nav> covers the page|It is fixed"_s},
        {u"## Plan\n\nUse **this** `name`"_s, u"Plan · Use this name"_s},
        {u">Run the tests|run the tests"_s, u">Run the tests"_s},
    };
    for (const auto &[said, shown] : cases)
        EXPECT_EQ(shownLines(sessionSaying(said.split(u'|'))), shown);

    AgentSession session = sessionSaying({u">ask"_s, u"answer"_s});
    session.parentSessionId = u"p"_s;
    EXPECT_EQ(shownLines(session), u"answer"_s);
    session.source = u"velmora"_s;
    EXPECT_EQ(shownLines(session), QString());
}

TEST(SessionCardText, theSubtitleRepeatsNothingThatIsShown)
{
    const struct { QString subtitle, shown; } cases[] = {
        {u"SHOP"_s, {}},
        {u"rename the basket module"_s, {}},
        {u"An earlier question"_s, u"An earlier question"_s},
        {u"live Codex · pid 12"_s, u"~/shop"_s},
    };
    AgentSession session = sessionSaying({u">An earlier question"_s, u">Please rename the basket module"_s, u"Done"_s});
    for (const auto &[subtitle, shown] : cases) {
        session.subtitle = subtitle;
        EXPECT_EQ(SessionCardText::of(session, {}, u"/home/ada"_s).subtitle, shown);
    }
}
