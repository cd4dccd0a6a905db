#include "Sessions/LiveAgentKind.h"

#include "Platform/Children/ShellWord.h"
#include "Platform/Expression.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using enum LiveAgentKind;

namespace {

struct Traits
{
    QString source, displayName;
    QStringList queryTokens, titleHints, pathSubstrings, argSubstrings, desktopBundleIds;
};

const Traits &traits(LiveAgentKind kind)
{
    // Never destroyed: a scan may still run while the process ends.
    static const auto &all = *new std::array<Traits, 9>{{
        {.source = u"cursor"_s,
         .displayName = u"Cursor"_s,
         .queryTokens = {u"cursor"_s},
         .titleHints = {u"cursor"_s, u"agent"_s, u"chat"_s, u"composer"_s},
         .desktopBundleIds = {u"com.todesktop.230313mzl4w4u92"_s}},
        {.source = u"claude"_s,
         .displayName = u"Claude"_s,
         .queryTokens = {u"claude"_s, u"claude code"_s, u"claude-code"_s},
         .titleHints = {u"claude"_s},
         .pathSubstrings = {u"/.local/share/claude/versions"_s, u"/claude"_s, u"/@anthropic-ai/claude-code"_s},
         .argSubstrings = {u"claude-code"_s, u"@anthropic-ai/claude"_s},
         .desktopBundleIds = {u"com.anthropic.claudefordesktop"_s}},
        {.source = u"codex"_s,
         .displayName = u"Codex"_s,
         .queryTokens = {u"codex"_s},
         .titleHints = {u"codex"_s},
         .pathSubstrings = {u"/.codex/"_s, u"/.local/bin/codex"_s, u"/bin/codex"_s, u"/codex"_s},
         .argSubstrings = {u"codex"_s},
         .desktopBundleIds = {u"com.openai.codex"_s}},
        {.source = u"grok"_s,
         .displayName = u"Grok"_s,
         .queryTokens = {u"grok"_s, u"quor"_s},
         .titleHints = {u"grok"_s},
         .pathSubstrings = {u"/.grok/bin/grok"_s, u"/.grok/bin/xai-grok-pager"_s, u"/.grok/downloads/grok-"_s,
                            u"/.grok/downloads/grok"_s, u"/.local/bin/grok-local"_s, u"/.local/bin/grok"_s,
                            u"/opt/homebrew/bin/grok"_s, u"/usr/local/bin/grok"_s},
         .argSubstrings = {u"grok-local"_s, u"grok-stock"_s}},
        {.source = u"opengrok"_s,
         .displayName = u"OpenGrok"_s,
         .queryTokens = {u"opengrok"_s, u"open grok"_s, u"open-grok"_s, u"open_grok"_s},
         .titleHints = {u"opengrok"_s, u"open grok"_s, u"open-grok"_s},
         .pathSubstrings = {u"/.opengrok/bin/opengrok"_s, u"/.opengrok/bin/xai-grok-pager"_s, u"/.opengrok/bin/grok"_s,
                            u"/Desktop/opengrok/bin/opengrok"_s, u"/Desktop/opengrok/target/release/opengrok"_s},
         .argSubstrings = {u"opengrok"_s}},
        {.source = u"vaviru"_s,
         .displayName = u"Vaviru"_s,
         .queryTokens = {u"vaviru"_s},
         .titleHints = {u"vaviru"_s},
         .pathSubstrings = {u"/.local/bin/vaviru"_s, u"/.vaviru/"_s, u"/vaviru-agent"_s, u"/vaviru_cli"_s,
                            u"/bin/vaviru"_s},
         .argSubstrings = {u"vaviru_cli"_s, u"vaviru chat"_s, u"vaviru-agent"_s}},
        {.source = u"pi"_s,
         .displayName = u"Pi"_s,
         .queryTokens = {u"pi"_s, u"pi agent"_s, u"pi-agent"_s},
         .titleHints = {u"pi"_s},
         .pathSubstrings = {u"/@earendil-works/pi-coding-agent"_s, u"/pi-coding-agent"_s, u"/opt/homebrew/bin/pi"_s,
                            u"/usr/local/bin/pi"_s, u"/.local/bin/pi"_s},
         .argSubstrings = {u"pi-coding-agent"_s, u"@earendil-works/pi"_s}},
        {.source = u"opencode"_s,
         .displayName = u"OpenCode"_s,
         .queryTokens = {u"opencode"_s, u"open code"_s, u"open-code"_s, u"open_code"_s},
         .titleHints = {u"opencode"_s, u"open code"_s, u"open-code"_s},
         .pathSubstrings = {u"/.opencode/bin/opencode"_s, u"/opencode"_s, u"/bin/opencode"_s},
         .argSubstrings = {u"opencode"_s}},
        {.source = u"other"_s, .displayName = u"Agent"_s},
    }};
    return all[size_t(kind)];
}

struct CommandLine
{
    LiveAgentKind kind;
    QStringView options;
    QStringView freshOptions; ///< a resumed session keeps its model
    QStringView mostRecent = u" --continue";
    QStringView beforeSessionId = u" --resume ";
    bool takesFolder = false;
    QStringView advice;
    QStringView beforeOrder; ///< empty: it takes none
};

/// Without that sign-in Pi would fail every prompt. The user's shell looks, since it knows where Pi keeps its files.
constexpr QStringView piModelIfSignedIn =
    uR"sh( $(grep -qs '"openai-codex" *:' "${PI_CODING_AGENT_DIR:-$HOME/.pi/agent}/auth.json")sh"
    " && echo --provider openai-codex --model gpt-5.6-luna)";

constexpr CommandLine commandLines[] = {
    {.kind = Claude, .beforeOrder = u" "},
    {.kind = Codex, .mostRecent = u" resume --last", .beforeSessionId = u" resume ", .beforeOrder = u" "},
    {.kind = Grok, .takesFolder = true},
    {.kind = OpenGrok, .takesFolder = true, .advice = u" (install ~/Desktop/opengrok)"},
    {.kind = Vaviru, .options = u" chat"},
    {.kind = Pi, .freshOptions = piModelIfSignedIn, .beforeSessionId = u" --session ", .beforeOrder = u" "},
    {.kind = OpenCode, .beforeSessionId = u" --session ", .beforeOrder = u" --prompt "},
};

/// The tools take a single word for a subcommand ("logout"), and a leading sign for an option, a file or a command.
QString asPrompt(const QString &order)
{
    static const Expression control(uR"([^\P{Cc}\n\t])");
    const QString text = QString::fromUtf8(order.toUtf8()).replace(control, u" "_s).trimmed();
    return text.contains(u' ') && text.front().isLetterOrNumber() ? text : "Task: "_L1 + text;
}

} // namespace

const QString &LiveAgentKinds::sessionSource(LiveAgentKind kind)
{
    return traits(kind).source;
}

const QString &LiveAgentKinds::displayName(LiveAgentKind kind)
{
    return traits(kind).displayName;
}

const QStringList &LiveAgentKinds::queryTokens(LiveAgentKind kind)
{
    return traits(kind).queryTokens;
}

const QStringList &LiveAgentKinds::titleHints(LiveAgentKind kind)
{
    return traits(kind).titleHints;
}

const QStringList &LiveAgentKinds::pathSubstrings(LiveAgentKind kind)
{
    return traits(kind).pathSubstrings;
}

const QStringList &LiveAgentKinds::argSubstrings(LiveAgentKind kind)
{
    return traits(kind).argSubstrings;
}

const QStringList &LiveAgentKinds::desktopBundleIds(LiveAgentKind kind)
{
    return traits(kind).desktopBundleIds;
}

std::optional<LiveAgentKind> LiveAgentKinds::fromRawValue(QStringView word)
{
    for (const LiveAgentKind kind : supported) {
        if (word == sessionSource(kind))
            return kind;
    }
    return word == sessionSource(Other) ? std::optional(Other) : std::nullopt;
}

const QSet<QString> &LiveAgentKinds::vagueAgentTokens()
{
    static const QSet<QString> tokens = [] {
        QStringList words{u"session"_s, u"project"_s, u"terminal"_s, u"it"_s, u"that"_s, u"agent"_s, u"cli"_s};
        for (const LiveAgentKind kind : supported)
            words << queryTokens(kind);
        return QSet(words.cbegin(), words.cend());
    }();
    return tokens;
}

LiveAgentKind LiveAgentKinds::fromSource(const QString &source)
{
    const QString word = source.toLower();
    for (const LiveAgentKind kind : {Cursor, Claude, Codex, OpenGrok, Grok, Vaviru, OpenCode}) {
        if (word.startsWith(sessionSource(kind)))
            return kind;
    }
    if (word == "open-grok"_L1 || word == "open_grok"_L1)
        return OpenGrok;
    if (word == "quor"_L1)
        return Grok;
    if (word == "pi"_L1 || word.startsWith("pi-"_L1) || word.startsWith("pi_"_L1))
        return Pi;
    return word == "open_code"_L1 || word.contains("open-code"_L1) ? OpenCode : Other;
}

std::optional<LiveAgentKind> LiveAgentKinds::mentionedIn(const QString &text)
{
    static constexpr struct
    {
        LiveAgentKind kind;
        std::array<QStringView, 7> phrases;
    } mentions[] = {
        {Codex, {u"codex"}},
        {OpenCode, {u"opencode", u"open-code", u"open_code", u"open code"}},
        {Claude, {u"claude"}},
        {Vaviru, {u"vaviru"}},
        {OpenGrok, {u"opengrok", u"open-grok", u"open_grok"}}, // "open grok" asks to open Grok
        {Grok, {u"grok", u"quor"}},
        {Cursor, {u"cursor"}},
        {Pi, {u"pi agent", u"pi-agent", u"open pi", u"with pi", u"in pi", u"to pi", u" pi "}},
    };
    const QString padded = u' ' + text.toLower() + u' ';
    for (const auto &[kind, phrases] : mentions) {
        if (Text::containsAny(padded, phrases))
            return kind;
    }
    return {};
}

bool LiveAgentKinds::shouldSkipProcess(LiveAgentKind kind, const QString &path, const QStringList &args)
{
    const QString line = (path + u' ' + args.join(u' ')).toLower();
    switch (kind) {
    case Codex:
        return Paths::lastComponent(path).toLower() == "codex-code-mode-host"_L1
            || line.contains("codex app-server"_L1);
    case Grok: return line.contains("opengrok"_L1);
    case OpenGrok: return line.contains("/.grok/"_L1) && !line.contains("/.opengrok/"_L1);
    case Vaviru: return line.contains("gateway"_L1);
    default: return false;
    }
}

bool LiveAgentKinds::takesOrderAsArgument(LiveAgentKind kind)
{
    const auto line = std::ranges::find(commandLines, kind, &CommandLine::kind);
    return line != std::end(commandLines) && !line->beforeOrder.isEmpty();
}

std::optional<QString> LiveAgentKinds::openCLICommand(LiveAgentKind kind, const QString &cwd,
                                                      const SessionResumeMode &resume, const QString &home,
                                                      const QString &order)
{
    const auto line = std::ranges::find(commandLines, kind, &CommandLine::kind);
    if (line == std::end(commandLines) || (!order.isEmpty() && !takesOrderAsArgument(kind)))
        return {};

    QString arguments = line->options.toString();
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
    return u"command -v %1 >/dev/null && exec %1%2 || { echo '%1 CLI not found on PATH%3'; exec $SHELL; }"_s.arg(
        sessionSource(kind), arguments, line->advice);
}
