/*
 * Keeps one record for each coding agent, with its names, folders, marks for recognizing it and
 * the parts of its command line, and answers questions about them. The records form a table
 * indexed by LiveAgentKind, which the other functions reach through of, mostly while walking the
 * supported kinds in order. Adding an agent therefore means adding its kind and its record at the
 * same position. Nothing changes after the table is built, so the functions share no other state
 * and can be called in any order.
 */
#include "Settings/CodingAgent.h"

#include "Platform/Expression.h"
#include "Platform/Storage/Paths.h"

using namespace Qt::StringLiterals;

/// Without a sign-in at Codex, Pi would fail every prompt to that model. The user's shell looks, since it knows where
/// Pi keeps its files.
static constexpr QStringView piModelIfSignedIn =
    uR"sh( $(grep -qs '"openai-codex" *:' "${PI_CODING_AGENT_DIR:-$HOME/.pi/agent}/auth.json")sh"
    " && echo --provider openai-codex --model gpt-5.6-luna)";

// Builds the table on the first call, which C++ makes safe for several threads, and returns a
// reference that stays valid until the process ends. Fields that a record leaves out keep the
// defaults of CodingAgent. Grok and OpenGrok share names such as "xai-grok-pager", so the helpers
// expression of each matches the other: Grok's finds "opengrok", and OpenGrok's finds a path
// through "/.grok/" unless "/.opengrok/" is in it too.
const CodingAgent &CodingAgents::of(LiveAgentKind kind)
{
    using CommandLine = CodingAgent::CommandLine;
    using enum AgentColors::AgentColor;
    // In the order of the enumeration. Never destroyed: a scan may still run while the process ends.
    static const auto &records = *new auto(std::to_array<CodingAgent>({
        {.source = u"cursor"_s,
         .displayName = u"Cursor"_s,
         .otherSources = {u"cursor-cli"_s},
         .folder = u".cursor"_s,
         .conversations = u"projects"_s,
         .queryTokens = {u"cursor"_s},
         .titleHints = {u"cursor"_s, u"agent"_s, u"chat"_s, u"composer"_s},
         .pathSubstrings = {u"/.local/share/cursor-agent/versions/"_s},
         .desktopBundleIds = {u"com.todesktop.230313mzl4w4u92"_s},
         .color = Blue,
         .servesManySessions = true,
         .installation = u"Cursor from https://cursor.com"_s},
        {.source = u"claude"_s,
         .displayName = u"Claude"_s,
         .folder = u".claude"_s,
         .folderVariable = u"CLAUDE_CONFIG_DIR"_s,
         .conversations = u"projects"_s,
         .queryTokens = {u"claude"_s, u"claude code"_s, u"claude-code"_s},
         .makers = {u"anthropic"_s},
         .titleHints = {u"claude"_s},
         .pathSubstrings = {u"/.local/share/claude/versions"_s, u"/claude"_s, u"/@anthropic-ai/claude-code"_s},
         .argSubstrings = {u"claude-code"_s, u"@anthropic-ai/claude"_s},
         .desktopBundleIds = {u"com.anthropic.claudefordesktop"_s},
         .color = Tan,
         .installation = u"Claude Code (`npm i -g --prefix ~/.local @anthropic-ai/claude-code`)"_s,
         .signIn = u"Run `claude auth login` or add an Anthropic API key"_s,
         .commandLine = CommandLine{.beforeOrder = u" "}},
        {.source = u"codex"_s,
         .displayName = u"Codex"_s,
         .folder = u".codex"_s,
         .folderVariable = u"CODEX_HOME"_s,
         .queryTokens = {u"codex"_s},
         .titleHints = {u"codex"_s},
         .pathSubstrings = {u"/.codex/"_s, u"/.local/bin/codex"_s, u"/bin/codex"_s, u"/codex"_s},
         .argSubstrings = {u"codex"_s},
         .helpers = Expression::compile(u"/codex-code-mode-host( |$)|codex app-server"_s),
         .desktopBundleIds = {u"com.openai.codex"_s},
         .color = Lavender,
         .servesManySessions = true,
         .fileNameHoldsId = true,
         .installation = u"Codex CLI"_s,
         .signIn = u"Run `codex login` or add an OpenAI key"_s,
         .commandLine =
             CommandLine{.mostRecent = u" resume --last", .beforeSessionId = u" resume ", .beforeOrder = u" "}},
        {.source = u"grok"_s,
         .displayName = u"Grok"_s,
         .otherSources = {u"quor"_s},
         .folder = u".grok"_s,
         .folderVariable = u"GROK_HOME"_s,
         .queryTokens = {u"grok"_s, u"quor"_s},
         .misheardAs = {u"grog"_s, u"groc"_s},
         .makers = {u"xai"_s},
         .titleHints = {u"grok"_s},
         .pathSubstrings = {u"/.grok/bin/grok"_s, u"/.grok/bin/xai-grok-pager"_s, u"/.grok/downloads/grok-"_s,
                            u"/.grok/downloads/grok"_s, u"/.local/bin/grok-local"_s, u"/.local/bin/grok"_s,
                            u"/opt/homebrew/bin/grok"_s, u"/usr/local/bin/grok"_s},
         .argSubstrings = {u"grok-local"_s, u"grok-stock"_s},
         .helpers = Expression::compile(u"opengrok"_s),
         .color = Amber,
         .installation = u"Grok CLI"_s,
         .commandLine = CommandLine{.takesFolder = true}},
        {.source = u"opengrok"_s,
         .displayName = u"OpenGrok"_s,
         .otherSources = {u"open-grok"_s, u"open_grok"_s},
         .folder = u".opengrok"_s,
         .folderVariable = u"OPENGROK_HOME"_s,
         .queryTokens = {u"opengrok"_s, u"open grok"_s, u"open-grok"_s, u"open_grok"_s},
         .titleHints = {u"opengrok"_s, u"open grok"_s, u"open-grok"_s},
         .pathSubstrings = {u"/.opengrok/bin/opengrok"_s, u"/.opengrok/bin/xai-grok-pager"_s, u"/.opengrok/bin/grok"_s,
                            u"/Desktop/opengrok/bin/opengrok"_s, u"/Desktop/opengrok/target/release/opengrok"_s},
         .argSubstrings = {u"opengrok"_s},
         .helpers = Expression::compile(uR"(^(?!.*/\.opengrok/).*/\.grok/)"_s),
         .commandLine = CommandLine{.takesFolder = true, .advice = u" (install ~/Desktop/opengrok)"}},
        {.source = u"vaviru"_s,
         .displayName = u"Vaviru"_s,
         .folder = u".vaviru"_s,
         .queryTokens = {u"vaviru"_s},
         .titleHints = {u"vaviru"_s},
         .pathSubstrings = {u"/.local/bin/vaviru"_s, u"/.vaviru/"_s, u"/vaviru-agent"_s, u"/vaviru_cli"_s,
                            u"/bin/vaviru"_s},
         .argSubstrings = {u"vaviru_cli"_s, u"vaviru chat"_s, u"vaviru-agent"_s},
         .helpers = Expression::compile(u"gateway"_s),
         .commandLine = CommandLine{.options = u" chat"}},
        {.source = u"pi"_s,
         .displayName = u"Pi"_s,
         .otherSources = {u"pi-agent"_s, u"pi_agent"_s},
         .folder = u".pi/agent"_s,
         .folderVariable = u"PI_CODING_AGENT_DIR"_s,
         .placeVariables = {u"PI_CODING_AGENT_SESSION_DIR"_s},
         .queryTokens = {u"pi"_s, u"pi agent"_s, u"pi-agent"_s},
         .titleHints = {u"pi"_s},
         .pathSubstrings = {u"/@earendil-works/pi-coding-agent"_s, u"/pi-coding-agent"_s, u"/opt/homebrew/bin/pi"_s,
                            u"/usr/local/bin/pi"_s, u"/.local/bin/pi"_s},
         .argSubstrings = {u"pi-coding-agent"_s, u"@earendil-works/pi"_s},
         .fileNameHoldsId = true,
         .installation = u"Pi agent"_s,
         .commandLine =
             CommandLine{.freshOptions = piModelIfSignedIn, .beforeSessionId = u" --session ", .beforeOrder = u" "}},
        {.source = u"opencode"_s,
         .displayName = u"OpenCode"_s,
         .otherSources = {u"open-code"_s, u"open_code"_s},
         .folder = u".opencode"_s,
         .placeVariables = {u"OPENCODE_DB"_s, u"XDG_DATA_HOME"_s},
         .queryTokens = {u"opencode"_s, u"open code"_s, u"open-code"_s, u"open_code"_s},
         .titleHints = {u"opencode"_s, u"open code"_s, u"open-code"_s},
         .pathSubstrings = {u"/.opencode/bin/opencode"_s, u"/opencode"_s, u"/bin/opencode"_s},
         .argSubstrings = {u"opencode"_s},
         .commandLine =
             CommandLine{.beforeSessionId = u" --session ", .resumesWithOrder = false, .beforeOrder = u" --prompt "}},
        {.source = u"other"_s, .displayName = u"Agent"_s},
    }));
    // One record more than the supported agents, for "other" at the end. This stops the build when
    // a record is missing, but it can't notice two records in the wrong order, which would give
    // each agent the other's data.
    static_assert(std::tuple_size_v<std::remove_cvref_t<decltype(records)>> == supported.size() + 1);
    // The index isn't checked, so the kind must be a real enumerator and not a number cast from
    // elsewhere.
    return records[size_t(kind)];
}

// Finds an agent by its main source name or one of its other names, so "quor" leads to Grok and
// "pi_agent" to Pi. The comparison is exact, with case: "Codex" finds nothing. The pointer is into
// the permanent table, and the caller must not delete it.
const CodingAgent *CodingAgents::withSource(const QString &source)
{
    for (const LiveAgentKind kind : supported) {
        if (const CodingAgent &agent = of(kind); source == agent.source || agent.otherSources.contains(source))
            return &agent;
    }
    // An unknown name gives null, not the "other" record, so the caller has to decide what to do
    // with it.
    return nullptr;
}

// The agent's own environment variable wins over the usual folder. With CODEX_HOME set to
// "~/work/codex" and a home of "/home/me", Codex has "/home/me/work/codex"; without it,
// "/home/me/.codex". The environment is passed in, so it can be that of another process.
QString CodingAgents::folder(LiveAgentKind kind, const QString &home, const QProcessEnvironment &environment)
{
    const CodingAgent &agent = of(kind);
    const QString chosen = agent.folderVariable.isEmpty() ? QString() : environment.value(agent.folderVariable);
    // A variable that holds only spaces counts as unset, since it would otherwise name no usable
    // folder.
    return chosen.trimmed().isEmpty() ? home + u'/' + agent.folder : Paths::expandingTilde(chosen.trimmed(), home);
}

// Only the first part of the path: Pi's ".pi/agent" gives ".pi", while ".codex" stays as it is. A
// folder chosen through the environment has no say here.
QString CodingAgents::folderName(LiveAgentKind kind)
{
    return of(kind).folder.section(u'/', 0, 0);
}

// In the order of the supported kinds, as sources is, so the two lists match position by position.
QStringList CodingAgents::folderNames()
{
    QStringList names;
    for (const LiveAgentKind kind : supported)
        names << folderName(kind);
    return names;
}

QStringList CodingAgents::sources()
{
    QStringList sources;
    for (const LiveAgentKind kind : supported)
        sources << of(kind).source;
    return sources;
}

// Fills in places such as "{, Agent}" with the agents that come after OpenCode. If a "Foo" with
// the source "foo" followed it, "Pi, OpenCode{, Agent}" would become "Pi, OpenCode, Foo", and
// "{|agent}" would become "|foo". Text outside such places is kept as it is.
QString CodingAgents::withLaterAgents(QStringView text)
{
    // Empty while OpenCode is the last supported agent, and each place then simply vanishes. The
    // position in supported has to equal the enumerator's value for this to start at the right
    // agent.
    constexpr std::span later = std::span(supported).subspan(size_t(LiveAgentKind::OpenCode) + 1);
    // The first group is what goes before each name, such as a comma and a space. The second is
    // the letter whose case chooses between the display name and the source name.
    static const Expression place(uR"(\{([^{}]*)([Aa])gent\})");
    QString complete;
    // Where the part not yet copied begins.
    qsizetype done = 0;
    for (const QRegularExpressionMatch &match : place->globalMatch(text.toString())) {
        complete += text.sliced(done, match.capturedStart() - done);
        // The separator is repeated before each agent, so a place has to follow a name that is
        // already written out.
        for (const LiveAgentKind kind : later)
            complete += match.captured(1) + (match.captured(2) == "A"_L1 ? of(kind).displayName : of(kind).source);
        done = match.capturedEnd();
    }
    // What follows the last place, or the whole text if it has none.
    complete += text.sliced(done);
    return complete;
}

#include "moc_CodingAgent.cpp"
