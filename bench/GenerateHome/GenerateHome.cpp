/*
 * Fills one folder with made-up agent sessions and then leaves processes running for some of them.
 * The options are parsed first, the folder is checked for directories that agents use, and only
 * after that does the generator write. Megabytes and minutes from the command line become bytes
 * and a time span on the way in.
 */
#include "Home/GeneratedHome.h"

#include <QCommandLineParser>
#include <QCoreApplication>
#include <QDir>

#include <cstdio>

using namespace Qt::StringLiterals;

int main(int count, char **values)
{
    const QCoreApplication application(count, values);
    const QCommandLineOption sessions(u"sessions"_s, u"How many sessions (20)."_s, u"number"_s, u"20"_s);
    const QCommandLineOption live(u"live"_s, u"How many of them get a process, which stays (6)."_s, u"number"_s,
                                  u"6"_s);
    const QCommandLineOption megabytes(u"megabytes"_s, u"Size of all transcripts together."_s, u"number"_s, u"0"_s);
    const QCommandLineOption minutes(u"minutes"_s, u"Age of the oldest session (13 days)."_s, u"number"_s, u"18720"_s);
    QCommandLineParser parser;
    parser.setApplicationDescription(u"Fills a home folder with made-up sessions of coding agents."_s);
    parser.addHelpOption();
    parser.addOptions({sessions, live, megabytes, minutes});
    parser.addPositionalArgument(u"folder"_s, u"The home folder; it must hold no sessions and no projects."_s);
    parser.process(application);
    // showHelp ends the process with code 2, so constFirst below never meets an empty list.
    if (parser.positionalArguments().size() != 1)
        parser.showHelp(2);

    const QDir folder(parser.positionalArguments().constFirst());
    // One hit is enough to stop with code 1, before made-up data can mix with real sessions.
    for (const char *own :
         {"Projects", ".claude", ".codex", ".cursor", ".grok", ".opengrok", ".pi", ".local/share/opencode"}) {
        if (folder.exists(QLatin1StringView(own))) {
            std::fprintf(stderr, "This home folder is in use: it has %s.\n", own);
            return 1;
        }
    }
    GeneratedHome home(folder.absolutePath());
    // Text that is no number becomes 0. A megabyte counts as 1,000,000 bytes, so 30 gives
    // 30,000,000.
    home.fill({.sessions = parser.value(sessions).toInt(),
               .live = parser.value(live).toInt(),
               .bytes = parser.value(megabytes).toLongLong() * 1'000'000,
               .span = std::chrono::minutes(parser.value(minutes).toInt())});
    home.leaveProcessesRunning();
}
