/*
 * Turns a name into a kind of agent, and checks before a start whether that kind can be used.
 * resolve() yields the kind, preflight() takes it through the checks with the probes of a
 * PreflightEnvironment, and the first failed check ends it with a RoutingError. From that error,
 * detail(), evidence() and recovery() each derive one part of the report, which failedResult()
 * puts together. The reason decides what the error's text means, so whoever creates an error must
 * fill it to suit these three.
 */
#include "Sessions/Orders/AgentRoutingPolicy.h"

#include "Desktop/MacActionResult.h"
#include "Platform/Children/ChildProcess.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Platform.h"
#include "Platform/StableSort.h"
#include "Platform/Text.h"
#include "Voice/Credentials/APIKeyStore.h"
#include "Voice/Credentials/ClaudeCredentialStore.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;
using namespace AgentRoutingPolicy;
using enum LiveAgentKind;

namespace {

using Alias = std::pair<QString, LiveAgentKind>;

/// The longest first: "opengrok" holds "grok".
QList<Alias> aliases()
{
    QList<Alias> all;
    for (const LiveAgentKind kind : LiveAgentKinds::supported) {
        for (const QString &name : LiveAgentKinds::namesInOrders(kind) + CodingAgents::of(kind).makers)
            all << Alias{name, kind};
    }
    // The negative size sorts the longest first. The sort is stable, so names of one length keep
    // the order of the supported kinds.
    stableSort(all, [](const Alias &alias) { return -alias.first.size(); });
    return all;
}

/// "cursor, claude, or codex"
QString listed(const QStringList &words)
{
    // Needs two words or more: last() must not be called on an empty list, and a single word would
    // come out as ", or claude".
    return u"%1, or %2"_s.arg(words.mid(0, words.size() - 1).join(", "_L1), words.last());
}

QString installHint(LiveAgentKind kind)
{
    const CodingAgent &agent = CodingAgents::of(kind);
    const QString product = agent.installation.isEmpty() ? agent.displayName : agent.installation;
    return agent.commandLine ? u"Install %1 and ensure `%2` is on PATH."_s.arg(product, agent.source)
                             : u"Install %1, then retry."_s.arg(product);
}

/// An agent that has worked here can sign in: by a sign-in that it renews, or a key or cloud account that only it
/// knows.
bool hasWorkedHere(LiveAgentKind kind)
{
    const QString folder = CodingAgents::folder(kind, Platform::current().folders.home);
    // Such a folder is looked for with these two kinds alone; the others get false and depend on
    // the further checks of hasLiveCredential().
    return (kind == Claude && QFileInfo::exists(folder + "/projects"_L1))
        || (kind == Codex && QFileInfo::exists(folder + "/sessions"_L1));
}

/// The agent uses these variables whichever credential Brillhaven's own brain is set to use.
bool hasKeyInEnvironment(LiveAgentKind kind)
{
    static constexpr const char *variables[] = {"ANTHROPIC_API_KEY", "ANTHROPIC_AUTH_TOKEN", "CLAUDE_CODE_USE_BEDROCK",
                                                "CLAUDE_CODE_USE_VERTEX"};
    // A variable that is set but empty counts as missing.
    return kind == Claude
        && std::ranges::any_of(variables, [](const char *name) { return !qEnvironmentVariableIsEmpty(name); });
}

bool hasLiveCredential(LiveAgentKind kind)
{
    if (hasWorkedHere(kind) || hasKeyInEnvironment(kind))
        return true;
    // These two can do with whatever the key store reports, as long as it isn't None.
    if (kind == Codex || kind == Pi)
        return APIKeyStore::authStatus().kind != APIKeyStore::AuthStatus::None;
    // Only Claude is left to be looked up here. The remaining kinds count as having a credential,
    // so preflight() doesn't hold them up.
    return kind != Claude || ClaudeCredentialStore::hasCredential();
}

QString recovery(const RoutingError &error)
{
    switch (error.reason) {
    case RoutingError::UnknownAgent:
        return CodingAgents::withLaterAgents(
            u"Pass agent=claude|codex|vaviru|pi|opencode{|agent}|grok|opengrok|cursor."_s);
    case RoutingError::BinaryMissing:
    // preflight() has already put the advice into the text, so detail() and the recovery both
    // carry it.
    case RoutingError::CredentialMissing: return error.text;
    case RoutingError::EndpointRefused: return u"Fix the provider endpoint in Settings → Brain, then retry."_s;
    case RoutingError::SidecarUnsupported: return u"Choose a brain before using sidecar, or paste into a live agent."_s;
    }
    // Each reason returns above. A new one needs its case here, in detail() and in evidence(),
    // since reaching this line is undefined behaviour.
    Q_UNREACHABLE();
}

} // namespace

PreflightEnvironment PreflightEnvironment::live(bool sidecarRequested, const std::optional<QString> &agentEndpoint,
                                                const QString &brainProviderRaw)
{
    // Hands over the two probes as functions without calling them; the disk is read only when
    // preflight() does. The values go by position, so they must keep the order of the struct's
    // fields.
    return {binaryPresent, hasLiveCredential, agentEndpoint, brainProviderRaw, sidecarRequested};
}

QString RoutingError::detail() const
{
    const QString &agent = LiveAgentKinds::displayName(kind);
    switch (reason) {
    case UnknownAgent:
        return u"Unknown agent \"%1\". Use %2."_s.arg(text.trimmed().isEmpty() ? u"(empty)"_s : text.trimmed(),
                                                      listed(CodingAgents::sources()));
    case BinaryMissing: return agent + " CLI not found. "_L1 + text;
    case CredentialMissing: return agent + " has no usable credential. "_L1 + text;
    case EndpointRefused: return agent + " refused: "_L1 + text;
    // The text is the provider's label here and begins the sentence: "No brain cannot run on the
    // sidecar".
    case SidecarUnsupported: return text + u" cannot run on the sidecar — use Talk brain or a live agent window."_s;
    }
    Q_UNREACHABLE();
}

Result<LiveAgentKind, RoutingError> AgentRoutingPolicy::resolve(const QString &name)
{
    const QString trimmed = name.trimmed();
    const QString lower = trimmed.toLower();
    // Built at the first call and kept until the program ends. It is never deleted, so no code
    // that runs during the exit can find it destroyed.
    static const auto &known = *new QList<Alias>(aliases());
    for (const auto &[alias, kind] : known) {
        // The longest names come first, so the first whole word that matches is also the longest
        // one.
        if (Text::containsWord(lower, alias))
            return kind;
    }
    // Only if no alias fits is the name searched more freely, and then in its own upper and lower
    // case.
    if (const auto kind = LiveAgentKinds::mentionedIn(trimmed))
        return *kind;
    return RoutingError{RoutingError::UnknownAgent, trimmed};
}

// What needs no probe is checked first: the kind, the sidecar and the endpoint. Then come the
// program and last the credential, so a missing program is reported even if the sign-in is missing
// too.
Result<Evidence, RoutingError> AgentRoutingPolicy::preflight(LiveAgentKind kind, const PreflightEnvironment &env)
{
    if (kind == Other)
        return RoutingError{RoutingError::UnknownAgent, u"other"_s};
    // The error's kind stays Other, as the provider is at fault and not the agent; evidence()
    // names the provider for this reason.
    if (env.sidecarRequested && env.brainProviderRaw == "apple_foundation"_L1)
        return RoutingError{RoutingError::SidecarUnsupported, u"No brain"_s};

    const bool isGrok = kind == Grok || kind == OpenGrok;
    // A missing endpoint becomes an empty text, which holds neither host. Lower case makes the
    // spelling of the host irrelevant.
    if (const QString endpoint = env.agentEndpoint.value_or(QString()).toLower();
        isGrok && Text::containsAny(endpoint, {u"api.openai.com", u"openai.azure.com"})) {
        return RoutingError{RoutingError::EndpointRefused, u"Grok must not use an OpenAI endpoint (%1)"_s.arg(endpoint),
                            kind};
    }
    if (!env.binaryExists(kind))
        return RoutingError{RoutingError::BinaryMissing, installHint(kind), kind};

    Evidence found{{u"agent"_s, LiveAgentKinds::sessionSource(kind)}, {u"ok"_s, u"true"_s}};
    // Cursor is done once it is found: its credential is neither probed nor required, and is
    // reported as "n/a".
    if (kind == Cursor) {
        found.insert({{u"binary"_s, u"cursor.app"_s}, {u"credential"_s, u"n/a"_s}, {u"endpoint"_s, u"desktop"_s}});
        return found;
    }
    const bool hasCredential = env.hasCredential(kind);
    // A missing credential is an error only for kinds that have advice on signing in. The others
    // pass, with "n/a" in the evidence.
    if (!hasCredential && !CodingAgents::of(kind).signIn.isEmpty())
        return RoutingError{RoutingError::CredentialMissing, credentialRecovery(kind), kind};
    // Adds to the agent and "ok" entries from above. Only the two Grok kinds report an endpoint of
    // their own, or "default" if none is set.
    found.insert({{u"binary"_s, u"found"_s},
                  {u"credential"_s, hasCredential ? u"present"_s : u"n/a"_s},
                  {u"endpoint"_s, isGrok ? env.agentEndpoint.value_or(u"default"_s) : u"cli"_s}});
    return found;
}

// Every refusal has three entries: who was refused, which check failed and why, and "ok" as
// "false". A missing Codex program gives its source under "agent", and "missing" under "binary".
Evidence AgentRoutingPolicy::evidence(const RoutingError &error)
{
    const auto refusal = [](const QString &subjectKey, const QString &subject, const QString &key, const QString &why) {
        return Evidence{{subjectKey, subject}, {key, why}, {u"ok"_s, u"false"_s}};
    };
    const QString &agent = LiveAgentKinds::sessionSource(error.kind);
    switch (error.reason) {
    case RoutingError::UnknownAgent: return refusal(u"agent"_s, error.text, u"reason"_s, u"unknown"_s);
    case RoutingError::BinaryMissing: return refusal(u"agent"_s, agent, u"binary"_s, u"missing"_s);
    case RoutingError::CredentialMissing: return refusal(u"agent"_s, agent, u"credential"_s, u"missing"_s);
    case RoutingError::EndpointRefused: return refusal(u"agent"_s, agent, u"endpoint"_s, error.text);
    case RoutingError::SidecarUnsupported: return refusal(u"provider"_s, error.text, u"sidecar"_s, u"forbidden"_s);
    }
    Q_UNREACHABLE();
}

MacActionResult AgentRoutingPolicy::failedResult(const QString &action, const RoutingError &error)
{
    return {.status = MacActionResult::Status::Failed,
            .action = action,
            .detail = error.detail(),
            .evidence = evidence(error),
            .recovery = recovery(error)};
}

QString AgentRoutingPolicy::credentialRecovery(LiveAgentKind kind)
{
    return CodingAgents::of(kind).signIn + u" in Settings → Brain."_s;
}

bool AgentRoutingPolicy::binaryPresent(LiveAgentKind kind)
{
    // For Cursor the desktop application is enough. Without it, the search goes on for a command,
    // as with the other kinds. The list of bundle ids must not be empty, as constFirst() takes its
    // first entry.
    if (kind == Cursor
        && !Platform::current().applications->installed(LiveAgentKinds::desktopBundleIds(kind).constFirst()).isEmpty())
        return true;
    // The session source doubles as the program's name. Other stands for no certain agent, so
    // nothing is searched for it.
    return kind != Other && which(LiveAgentKinds::sessionSource(kind));
}

std::optional<QString> AgentRoutingPolicy::which(const QString &program)
{
    // An empty name is not searched for, and gives the same answer as a program that isn't found.
    const QString path = program.isEmpty() ? QString() : ChildProcess::find(program);
    return path.isEmpty() ? std::nullopt : std::optional(path);
}
