#include "Sessions/AgentWorkspacePolicy.h"

#include "Language/Utterance.h"

namespace {

// Each takes a whole sentence. One that only holds such words asks for work: "the runner must set the working directory to
// build", "the list stays empty when I open the project page".
const Phrase openings[] = {
    (u"(open|bring up|pull up) ({quoted-path}|{some} [{place:3}] {folder} [(called|named) {name:3}|{quoted-path}]) (in|with|using|inside)"
     " {some} ({agent}|open grok|terminal|agent) [code|cli] [agent|terminal|session|window|tab]"
     " [and (set|use|make) (it|this|that) [as] {some} [current|session's] {workspace}]"),
    (u"(open|launch|start) [up] {some} ({agent}|open grok|terminal|agent) [code|cli] [agent|terminal|session|window|tab]"
     " (in|at|for) {some} ({quoted-path}|[{place:3}] {folder})"),
};

// "Update the workspace" and "switch the workspace to pnpm" ask for work.
const Phrase switches[] = {
    u"(switch|change|set) {some} [session's] workspace [(to|as|at) {quoted-path}]",
    u"(switch|change|set) {some} [session's] !(workspace) {workspace} [(to|as|at) {some} ({quoted-path}|{place:3})]",
    u"(set|use|make) [it|this|that|{quoted-path}] [folder|project] [as] {some} [current|session's] {workspace}",
    u"open [the] project folder [{quoted-path}] [and (set|use|make) it [as] {some} [current|session's] {workspace}]",
};

} // namespace

bool AgentWorkspacePolicy::looksLikeWorkspaceSwitchRequest(const QString &text)
{
    const QList<Utterance> sentences = Utterance::sentencesOf(text);
    return !sentences.isEmpty()
        && std::ranges::all_of(sentences, [](const Utterance &each) { return bool(each.takenBy(switches)); });
}

bool AgentWorkspacePolicy::looksLikeOpenFolderInAgentOnly(const QString &text)
{
    const QList<Utterance> sentences = Utterance::sentencesOf(text);
    const auto opens = [](const Utterance &each) { return bool(each.takenBy(openings)); };
    return std::ranges::any_of(sentences, opens)
        && std::ranges::all_of(sentences, [&](const Utterance &each) { return opens(each) || each.takenBy(switches); });
}
