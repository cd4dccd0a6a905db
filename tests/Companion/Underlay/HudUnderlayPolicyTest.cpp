#include "Companion/Underlay/HudUnderlayPolicy.h"

#include "Support.h"

using namespace Qt::StringLiterals;

TEST(HudUnderlayContext, labelsTheChip)
{
    const std::pair<HudUnderlayContext, QString> cases[] = {
        {{.appName = u"kitty"_s, .windowTitle = u"~/seed — zsh"_s}, u"kitty · ~/seed"_s},
        {{.appName = u"Terminal"_s, .windowTitle = u"terminal"_s}, u"Terminal"_s},
        {{.appName = u"kitty"_s, .windowTitle = u"zsh"_s, .linkedProjectName = u"seed"_s}, u"kitty · seed"_s},
        {{.appName = u"Firefox"_s, .windowTitle = u"Beans - Firefox"_s, .linkedProjectName = u"seed"_s},
         u"Beans - Firefox"_s},
        {{.appName = u"Pad"_s, .windowTitle = QString(60, u'x')}, u"Pad · %1…"_s.arg(QString(41, u'x'))},
        {{.appName = u"Pad"_s}, u"Pad"_s},
    };
    for (const auto &[window, label] : cases)
        EXPECT_EQ(window.chipLabel(), label);
}

TEST(HudUnderlayPolicy, linksTheSessionThatTheWindowNames)
{
    const QList<HudUnderlayPolicy::Session> sessions{{u"codex:0123456789ab"_s, u"seed-bank"_s, u"/w/seed-bank"_s},
                                                     {u"claude:fedcba987654"_s, u"seed-bank"_s, u"/w/seed-bank"_s}};
    const struct
    {
        QString title;
        qsizetype linked;
        int score;
    } cases[] = {{u"Seed-Bank — zsh"_s, 0, 42}, {u"zsh | seed-bank"_s, 0, 34}, {u"bank fedcba98"_s, 1, 20}};
    for (const auto &[title, linked, score] : cases) {
        const auto match = HudUnderlayPolicy::matchSession({.appName = u"kitty"_s, .windowTitle = title}, sessions);
        ASSERT_TRUE(match);
        EXPECT_EQ(match->id, sessions[linked].id);
        EXPECT_EQ(match->score, score);
    }
    EXPECT_FALSE(HudUnderlayPolicy::matchSession({.appName = u"kitty"_s, .windowTitle = u"htop"_s}, sessions));
}

TEST(HudUnderlayPolicy, theOpenFileBelongsToTheNearestFolder)
{
    const QList<HudUnderlayPolicy::Session> sessions{{u"claude:1"_s, u"acme"_s, u"/w/acme"_s}, {u"claude:2"_s, u"acme"_s, u"/w/acme/packages/api"_s}};
    const auto linked = [&](const QString &file) {
        return HudUnderlayPolicy::matchSession({.appName = u"Kate"_s, .windowTitle = u"client.py — Kate"_s, .documentPath = file}, sessions).value_or(HudUnderlayPolicy::Match()).id;
    };
    EXPECT_EQ(linked(u"/w/acme/packages/api/client.py"_s), u"claude:2"_s);
    EXPECT_EQ(linked(u"/w/acme/client.py"_s), u"claude:1"_s);
    EXPECT_EQ(linked(u"/w/harbour/client.py"_s), QString());
}

TEST(HudCmuxUnderlayPolicy, findsTheWorkspaceInFront)
{
    using namespace HudCmuxUnderlayPolicy;
    const QString tree = u"window:1 %1\n workspace:1 \"seed\"\n  pane %2 tty=pts/1\n  pane tty=pts/2\n workspace:2\n"_s;
    EXPECT_EQ(focusedWorkspace(tree.arg(u"", u"[focused]")),
              (FocusedWorkspace{u"workspace:1"_s, u"seed"_s, {u"pts/1"_s, u"pts/2"_s}}));
    EXPECT_EQ(focusedWorkspace(tree.arg(u"[current]", u"")), (FocusedWorkspace{u"workspace:2"_s, u"2"_s}));
    EXPECT_FALSE(focusedWorkspace(tree.arg(u"", u"")));
    EXPECT_EQ(matchBonus(u"Seed"_s, u"/w/seed"_s, u"/dev/pts/2"_s, {{}, u"seed"_s, {u"pts/2"_s}}), 54);
}
