/*
 * Answers questions about kinds of coding agents from the record that `CodingAgents` keeps for
 * each. Some functions go from a word, a sentence or a process to a kind, the others from a kind
 * to its names or to the shell line that starts it. Searches walk through `supported` in order, so
 * where two kinds would fit, the earlier one wins. Texts are compared in lower case; some
 * functions lower them themselves, while those for paths and scripts expect it of the caller.
 */
#include "Sessions/LiveAgentKind.h"

#include "Platform/Children/ShellWord.h"
#include "Platform/Expression.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using enum LiveAgentKind;

namespace {

/// Agents take a single word for a subcommand ("logout"), and a leading sign for an option, a file or a command.
QString asPrompt(const QString &order)
{
    // The double negation matches control characters other than newline and tab, so an escape
    // character becomes a space while line breaks survive.
    static const Expression control(uR"([^\P{Cc}\n\t])");
    // The way through UTF-8 and back gets rid of unpaired surrogates, which can't be encoded.
    const QString text = QString::fromUtf8(order.toUtf8()).replace(control, u" "_s).trimmed();
    // "fix the tests" stays as it is, while "logout" becomes "Task: logout" and "--help me"
    // becomes "Task: --help me". The test for a space must come first: on an empty text there is
    // no front to look at.
    return text.contains(u' ') && text.front().isLetterOrNumber() ? text : "Task: "_L1 + text;
}

} // namespace

const QString &LiveAgentKinds::sessionSource(LiveAgentKind kind)
{
    return CodingAgents::of(kind).source;
}

const QString &LiveAgentKinds::displayName(LiveAgentKind kind)
{
    return CodingAgents::of(kind).displayName;
}

const QStringList &LiveAgentKinds::queryTokens(LiveAgentKind kind)
{
    return CodingAgents::of(kind).queryTokens;
}

const QStringList &LiveAgentKinds::titleHints(LiveAgentKind kind)
{
    return CodingAgents::of(kind).titleHints;
}

const QStringList &LiveAgentKinds::pathSubstrings(LiveAgentKind kind)
{
    return CodingAgents::of(kind).pathSubstrings;
}

const QStringList &LiveAgentKinds::argSubstrings(LiveAgentKind kind)
{
    return CodingAgents::of(kind).argSubstrings;
}

const QStringList &LiveAgentKinds::desktopBundleIds(LiveAgentKind kind)
{
    return CodingAgents::of(kind).desktopBundleIds;
}

// Takes exact words only, unlike `fromSource`: a variant or another case gives nothing. `Other` is
// tested apart, which keeps a stored `Other` distinct from an unknown word.
std::optional<LiveAgentKind> LiveAgentKinds::fromRawValue(QStringView word)
{
    for (const LiveAgentKind kind : supported) {
        if (word == sessionSource(kind))
            return kind;
    }
    return word == sessionSource(Other) ? std::optional(Other) : std::nullopt;
}

// Built on the first call and kept; a name shared by several kinds is in the set once.
const QSet<QString> &LiveAgentKinds::agentNames()
{
    static const QSet<QString> names = [] {
        QStringList words;
        for (const LiveAgentKind kind : supported)
            words << queryTokens(kind);
        return QSet(words.cbegin(), words.cend());
    }();
    return names;
}

// Has an answer for every source, with `Other` for those it doesn't know. A long name counts as a
// prefix, but one of two letters needs a separator: "pi-agent" is a variant of "pi", "pipeline" is
// not.
LiveAgentKind LiveAgentKinds::fromSource(const QString &source)
{
    const QString word = source.toLower();
    for (const LiveAgentKind kind : supported) {
        const QString &name = sessionSource(kind);
        // As the beginning of a word, "pi" says nothing.
        const bool isVariant =
            name.size() > 2 ? word.startsWith(name) : Text::startsWithAny(word, {name + u'-', name + u'_'});
        if (word == name || isVariant || CodingAgents::of(kind).otherSources.contains(word))
            return kind;
    }
    // Comes last, so a source that begins with another kind's name stays with that kind.
    return word.contains("open-code"_L1) ? OpenCode : Other;
}

QStringList LiveAgentKinds::namesInOrders(LiveAgentKind kind)
{
    QStringList names = queryTokens(kind);
    names.removeAll(u"open grok"_s);
    return names;
}

/// An expression with a group for each kind, in the order of `supported`.
static QRegularExpression anyAgentName()
{
    QStringList groups;
    for (const LiveAgentKind kind : LiveAgentKinds::supported) {
        QStringList names;
        for (const QString &name : LiveAgentKinds::namesInOrders(kind)) {
            const bool isWhole = name.size() <= 2 || name.contains(u' '); // not "pier", nor "open codex" for OpenCode
            // Names go into the expression unescaped, so they must be free of signs with a meaning
            // there. A parenthesis would also shift the groups that `mentionedIn` counts. Without
            // the closing boundary a longer name also matches its plural.
            names << name + (isWhole ? uR"(\b)"_s : QString());
        }
        groups << u"(%1)"_s.arg(names.join(u'|'));
    }
    // The outer group doesn't capture, so the first captured group belongs to the first supported
    // kind.
    return Expression::compile(uR"(\b(?:%1))"_s.arg(groups.join(u'|')));
}

/// The first name is that of the agent addressed: "tell Claude what Codex wrote".
std::optional<LiveAgentKind> LiveAgentKinds::mentionedIn(const QString &text)
{
    // Compiled once and deliberately not destroyed, so it can still be used while the program
    // exits.
    static const auto &names = *new QRegularExpression(anyAgentName());
    // Just one alternative can match, so the last captured group is the one that did: group 3
    // means `supported[2]`. Without a match the index is -1.
    const int group = names.match(text.toLower()).lastCapturedIndex();
    return group > 0 ? std::optional(supported[size_t(group - 1)]) : std::nullopt;
}

/// "codex" or "codex-x86_64", but not the server in a project folder of that name.
static bool isFileNamed(const QString &name, const QString &path)
{
    const QString file = Paths::lastComponent(path);
    return file == name || Text::startsWithAny(file, {name + u'-', name + u'.'});
}

bool LiveAgentKinds::isExecutableOf(LiveAgentKind kind, const QString &path)
{
    // There are three sorts of needle: "/bin/pi" has to end the path, a slash with the source name
    // is checked against the file name alone, and any other may stand anywhere in the path.
    return std::ranges::any_of(pathSubstrings(kind), [&](const QString &needle) {
        if (needle.endsWith("/bin/pi"_L1)) // not pipewire
            return path.endsWith(needle);
        return needle == u'/' + sessionSource(kind) ? isFileNamed(sessionSource(kind), path)
                                                    : path.contains(needle.toLower());
    });
}

bool LiveAgentKinds::isScriptOf(LiveAgentKind kind, const QString &script)
{
    const QString name = u'/' + sessionSource(kind);
    // The later of the two is the innermost package folder, or -1 if there is none. The name
    // counts only from there on: "/lib/node_modules/codex/cli.js" fits "codex", but
    // "/home/me/codex/node_modules/vite/vite.js" doesn't.
    const qsizetype installed = std::max(script.lastIndexOf("/node_modules/"_L1), script.lastIndexOf("-packages/"_L1));
    // A folder that only has the tool's name may hold anything.
    return script.endsWith("/bin"_L1 + name) || script.endsWith("/bin"_L1 + name + ".js"_L1)
        || script.contains(name + "-cli/"_L1) || (installed >= 0 && script.sliced(installed).contains(name))
        || std::ranges::any_of(argSubstrings(kind), [&](const QString &needle) {
               // The bare name is passed over, as it would accept any path that contains it and
               // make the stricter tests above pointless.
               return needle != sessionSource(kind) && script.contains(needle);
           });
}

bool LiveAgentKinds::shouldSkipProcess(LiveAgentKind kind, const QString &path, const QStringList &args)
{
    const QRegularExpression &helpers = CodingAgents::of(kind).helpers;
    // An empty expression matches every text, so without the first test a kind without helpers
    // would have all its processes skipped. The text is in lower case, and the expression has to
    // be too.
    return !helpers.pattern().isEmpty() && (path + u' ' + args.join(u' ')).toLower().contains(helpers);
}

bool LiveAgentKinds::runsInTerminal(LiveAgentKind kind)
{
    return CodingAgents::of(kind).commandLine.has_value();
}

bool LiveAgentKinds::takesOrderAsArgument(LiveAgentKind kind)
{
    const auto &line = CodingAgents::of(kind).commandLine;
    return line && !line->beforeOrder.isEmpty();
}

std::optional<QString> LiveAgentKinds::openCLICommand(LiveAgentKind kind, const QString &cwd,
                                                      const SessionResumeMode &resume, const QString &home,
                                                      const QString &order)
{
    const auto &line = CodingAgents::of(kind).commandLine;
    // An order that can't be passed on gives no command at all, rather than an agent that starts
    // without it.
    if (!line || (!order.isEmpty() && !takesOrderAsArgument(kind)))
        return {};

    // The parts are joined without separators, right behind the program's name, so those from the
    // record have to bring their own spaces.
    QString arguments = line->options.toString();
    // The tilde is expanded before quoting, because a shell leaves it alone inside quotes.
    const QString folder = Paths::expandingTilde(cwd, home).trimmed();
    if (line->takesFolder && !folder.isEmpty())
        arguments += " --cwd "_L1 + ShellWord::quoted(folder);
    if (resume.kind == SessionResumeMode::None)
        arguments += line->freshOptions;
    if (resume.kind == SessionResumeMode::MostRecentForCwd)
        arguments += line->mostRecent;
    if (resume.kind == SessionResumeMode::SessionId)
        arguments += line->beforeSessionId.toString() + ShellWord::quoted(resume.sessionId);
    if (!order.isEmpty())
        arguments += line->beforeOrder.toString() + ShellWord::quoted(asPrompt(order));
    // `exec` replaces the shell, so an agent that ends with an error doesn't lead to the message;
    // if the program isn't found, a shell keeps the window open. All values go into one `arg`
    // call, so a "%1" within an order isn't taken for a placeholder. The advice stands inside
    // single quotes and must not contain one.
    return u"command -v %1 >/dev/null && exec %1%2 || { echo '%1 CLI not found on PATH%3'; exec $SHELL; }"_s.arg(
        sessionSource(kind), arguments, line->advice);
}
