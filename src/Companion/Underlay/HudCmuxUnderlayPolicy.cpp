/*
 * Reads the listing of cmux line by line to find the workspace in front, then scores how well a
 * session fits it. The parser collects a workspace's name and terminals over several lines; the
 * score compares them with a session's terminal, project and folder. Both are pure functions of
 * their arguments, so the caller has to run the command and pass its output.
 */
#include "Companion/Underlay/HudCmuxUnderlayPolicy.h"

#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using HudCmuxUnderlayPolicy::FocusedWorkspace;

constexpr auto workspaceMark = "workspace:"_L1;

/// The rest of each token that begins with the mark.
static QStringList marked(const QStringList &tokens, QLatin1StringView mark)
{
    QStringList rests;
    for (const QString &token : tokens) {
        if (token.startsWith(mark))
            rests << token.mid(mark.size());
    }
    return rests;
}

bool HudCmuxUnderlayPolicy::isCmuxApp(const QString &appName, const std::optional<QString> &bundleId)
{
    return bundleId == u"com.cmuxterm.app"_s || appName.contains("cmux"_L1, Qt::CaseInsensitive);
}

std::optional<FocusedWorkspace> HudCmuxUnderlayPolicy::focusedWorkspace(const QString &treeOutput)
{
    std::optional<FocusedWorkspace> reading, focused;
    bool isCurrent = false;
    for (const QString &line : treeOutput.split(u'\n')) {
        const QStringList tokens = line.simplified().split(u' ');
        if (!marked(tokens, "window:"_L1).isEmpty()) {
            reading.reset();
            isCurrent = tokens.contains("[current]"_L1);
        }
        if (const QStringList numbers = marked(tokens, workspaceMark); !numbers.isEmpty()) {
            // The name is cut from the raw line, since the tokens have lost its spaces:
            // workspace:3 "tea house" gives the name "tea house". Without a quoted name the number
            // stands in.
            const QString quoted = line.count(u'"') >= 2 ? line.section(u'"', 1, 1).trimmed() : QString();
            reading = FocusedWorkspace{workspaceMark + numbers.first(), quoted.isEmpty() ? numbers.first() : quoted};
            isCurrent |= tokens.contains("[current]"_L1);
        }
        if (!reading)
            continue;
        reading->ttys << marked(tokens, "tty="_L1);
        // A bare "tty=" leaves an empty string, which matchBonus() would find at the end of every
        // session's terminal.
        reading->ttys.removeAll(QString());
        reading->ttys.removeDuplicates();
        // The focused workspace is copied again on its later lines, so that it also gains the
        // terminals listed after the mark.
        if (tokens.contains("[focused]"_L1) || (focused && focused->workspaceRef == reading->workspaceRef))
            focused = reading;
    }
    return focused ? focused : isCurrent ? reading : std::nullopt;
}

int HudCmuxUnderlayPolicy::matchBonus(const QString &projectName, const QString &cwd, const QString &sessionTTY,
                                      const FocusedWorkspace &focus)
{
    int bonus = std::ranges::any_of(focus.ttys, [&](const QString &tty) { return sessionTTY.endsWith(tty); }) ? 24 : 0;
    const QString name = focus.name.toLower();
    // A name that is empty or the program's own says nothing of the project, so only the terminal
    // counts.
    if (name.isEmpty() || name == "cmux"_L1)
        return bonus;
    const QString project = projectName.trimmed().toLower(), leaf = Paths::lastComponent(cwd).toLower();
    // An empty project is ruled out first, because every string contains the empty one.
    if (!project.isEmpty() && (name.contains(project) || project.contains(name)))
        bonus += 16;
    if (Text::isLongerThan(leaf, 1) && name.contains(leaf))
        bonus += 14;
    return bonus;
}
