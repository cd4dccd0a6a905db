#pragma once

#include <QObject>
#include <QProcessEnvironment>
#include <QRegularExpression>
#include <QStringList>

#include <array>
#include <optional>
#include <span>

enum class LiveAgentKind { Cursor, Claude, Codex, Grok, OpenGrok, Vaviru, Pi, OpenCode, Other };

namespace AgentColors {
Q_NAMESPACE

enum AgentColor { Green, Blue, Lavender, Tan, Amber };
Q_ENUM_NS(AgentColor)

} // namespace AgentColors

/// All that differs from one coding agent to the next. Whoever needs a list of them makes it from these records.
struct CodingAgent
{
    /// How its tool is started in a terminal. What is empty, it doesn't have.
    struct CommandLine
    {
        QStringView options;
        QStringView freshOptions; ///< a resumed session keeps its model
        QStringView mostRecent = u" --continue";
        QStringView beforeSessionId = u" --resume ";
        bool takesFolder = false;
        bool resumesWithOrder = true; ///< else a first prompt is left out when it takes up a conversation
        QStringView advice; ///< if it isn't installed
        QStringView beforeOrder; ///< empty: it can't be started with a first prompt
    };

    QString source; ///< of its cards; its tool has the same name
    QString displayName;
    QStringList otherSources; ///< such words in older files and in those of other programs
    QString folder; ///< for its settings and sign-in, below the home folder
    QString folderVariable; ///< the environment variable that names another
    QStringList placeVariables; ///< those that name other places of its files
    QString conversations = QStringLiteral("sessions"); ///< where in its folder they stand, as JSON lines
    QStringList queryTokens; ///< how the user names it
    QStringList misheardAs;
    QStringList makers; ///< names that a brain may give in its place
    QStringList titleHints; ///< what marks the title of a window as one of its own
    QStringList pathSubstrings;
    QStringList argSubstrings; ///< for a tool that an interpreter runs
    QRegularExpression helpers; ///< command lines, in lower case, of what only looks like a session of its own
    QStringList desktopBundleIds;
    AgentColors::AgentColor color = AgentColors::Green; ///< on its cards
    bool servesManySessions = false; ///< by one process, which may outlive them
    bool fileNameHoldsId = false; ///< a session's file ends in the UUID by which the tool takes it up again
    QString installation; ///< what is to be installed, if that is more than its name
    QString signIn; ///< how, for a tool that can't work without one that we know of
    std::optional<CommandLine> commandLine;
};

namespace CodingAgents {

inline constexpr auto supported = [] {
    std::array<LiveAgentKind, size_t(LiveAgentKind::Other)> kinds;
    for (size_t index = 0; index < kinds.size(); ++index)
        kinds[index] = LiveAgentKind(index);
    return kinds;
}();

const CodingAgent &of(LiveAgentKind kind);
/// Only by one of its own words: "cursor-cloud" is nobody's.
const CodingAgent *withSource(const QString &source);

/// Where it keeps its settings and sign-in.
QString folder(LiveAgentKind kind, const QString &home,
               const QProcessEnvironment &environment = QProcessEnvironment::systemEnvironment());
/// ".codex": the name by which that folder is known anywhere.
QString folderName(LiveAgentKind kind);
QStringList folderNames();
QStringList sources();

/// Texts for a brain name the agents that they were written for, each in its own order. In one, "{/Agent}" stands for
/// the names of all that came later, and "{, agent}" for their sources.
QString withLaterAgents(QStringView text);

} // namespace CodingAgents
