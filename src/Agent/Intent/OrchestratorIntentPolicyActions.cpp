/*
 * Turns an utterance into a list of action hints by holding it against tables of phrases.
 * detectActions walks through wishes, where each row joins a hint to a way of searching and a set
 * of phrases, and then strikes out hints that a stronger one already explains. GenericOpen has to
 * come last, as it is meant only for a list that is still empty. tellsAgent and saysGoAhead share
 * tables with it, so a changed phrase can alter their answers as well as the hints. The tables are
 * constant, and nothing is remembered from one call to the next.
 */
#include "Agent/Intent/OrchestratorIntentPolicy.h"

using enum ActionHint;

namespace {

// One phrase is enough, and "in grok" is already one: an order needs no verb of opening to get
// this hint.
const Phrase openGrok[] = {
    u"(open|launch|start|run) (grok|quor)",
    u"(open|launch|start) {what} (in|with) [a|the] (grok|quor)",
    u"(in|into|with|using) [a] grok",
    u"grok (terminal|cli)",
    u"(another|(a|one) (new|second|fresh)) (grok|quor)",
};

// The !(grok|quor) in front of {agent} leaves those names to openGrok, so that "open grok" doesn't
// earn two hints.
const Phrase openAgent[] = {
    u"(open|launch|start|fire|spin) [up] {some} !(grok|quor) {agent} [cli|agent|session|terminal|window|tab]{itself}",
    u"(folder|project|open {what}) in !(grok|quor) {agent}",
    u"(in|with) !(grok|quor|cursor) {agent}!('s)", // Cursor is opened as a program, and has keys
    u"!(grok|quor|cursor) {agent} terminal",
    u"(claude code|pi agent)",
    u"(another|(a|one) (new|second|fresh)) !(grok|quor) {agent}{itself}",
};

/// "Do it", "run that in Claude": what was spoken of before.
const Phrase goAhead[] = {
    u"({go-ahead}|implement (it|that|this)|you handle it|run that in)",
    u"(do|run|follow|apply|implement|use|take) (the|that|those|your|my|all your) (plan|recommendation[s]|suggestion[s])",
    u"(continue (with that|that work|the)|keep going on)",
};

// Has no row in wishes: it leads to HandOff by way of tellsAgent. The !(me|us) keeps out "tell me
// about Claude", which asks for an answer.
const Phrase tellAgent[] = {
    u"(tell|ask|into|send to|(send|give|hand|pass|forward) {what} to|paste {what}) !(me|us) {some} {agent}",
    u"(tell|ask) (it|them) to",
    u"in !(opengrok|open grok) {agent}!('s)",
    u"(have|let|get|make) {surely-agent}",
    u"((want|like) {surely-agent} to|use {surely-agent} (for|to))",
    u"(tell|ask) (both|everyone|the (other|one)|(the|my|all) [{which:1}] (agent|session)[s])",
};

// Serves twice: it raises HandOff, and in saysGoAhead it is a veto. A phrase added here therefore
// also narrows what counts as a mere go-ahead.
const Phrase handOff[] = {
    u"in (that|this|the) session",
    u"paste into",
    u"paste (this|that|it) !((in|into|to|on) !(the|that|it|them|there))", // not "paste it in Slack"
    u"hand-off",
    u"(continue|resume) session",
    // Not "write a function that adds dates", which the answer may show: the brain knows which work is an agent's.
    u"(open|make|create|send|merge|review|update) {some} (pull request|pr)",
    u"type into the agent",
    u"(build|make|create|design|ship|code) (a|an|me|my|our|the) [{kind:2}] (landing|web-site|site|web-page|home-page|page|app)",
    u"(add|put|change|fix|update|improve|redesign|remove) {what} (landing-page|marketing (site|page)|home-page|web-site)",
    u"(landing-page|marketing (site|page)|home-page|web-site) (needs|should|must)",
};

/// "Have it run the tests", but not "we have it working".
const Phrase alsoTellAgent[] = {
    u"have it !(all|both|ready|done|back|open|in|on|at|by|for|to|as|your|my|the|a|an) {work}",
    u"let it !(be|go|rest|sit|stay|wait) {work}",
    u"get it to {work}",
    u"(tell|ask) it !(again|in|like|as)",
};

// Held to the start of an order, because "press", "check" and "select" turn up in the middle of
// orders about other things. The optional {program:3} lets an order name its place first, as in
// "in Safari press play".
const Phrase useScreen[] = {
    u"[in {program:3}] (press|click|double-click|right-click|tap|tick|untick|uncheck) !(release[s]|kit|handler[s]|event[s]|water) {what}",
    u"(hit|push) (enter|return|escape|save|send|play|ok|apply|{what:3} (button|key))",
    u"check {what:4} box{itself}",
    u"(close|dismiss|accept) {some} [{which:2}] (dialog|pop-up|banner|notification){itself}",
    u"(select|switch to|go to) {some} [{which:2}] (tab|check-box|menu item|option)",
    u"select {what} (from|in) the … (menu|list|dropdown)",
    u"fill (in|out) {where}",
    u"fill (it|this|that|them) in",
    u"fill {what} into … (field|box|form|dialog|window|page|cell|column|row|table|sheet|spreadsheet|document)[s]",
    u"type {what} into {where}",
    u"(type|enter|put) {what} (into|in) (the|that|this) … (field|box|form|search|dialog|window|input)",
    u"scroll (up|down|to)",
    u"(drück|drücke|klick|klicke|tippe) !(nicht) [auf] {was}",
};

// These bring their own lead-in, such as "you should" or "now", and may thus stand further inside
// an order. The two literals form one phrase, and the blank that begins the second keeps its two
// parts from running together.
const Phrase alsoUseScreen[] = {
    (u"(you|you should|to|just|maybe|let's|now|please) (press|click|double-click|right-click|tap|tick|untick)"
     " !(release[s]|kit|handler[s]|event[s]) {what}"),
};

/// Also in a question: whoever asks about the screen wants it read.
const Phrase speakOfScreen[] = {
    u"(on|at) [my|the|this] screen", // one a line
    u"click on",
    u"(this (tweet|post|page|tab)|the tweet)",
    u"what am i looking at",
    u"auf dem bildschirm",
};

// Layout words such as "in a grid" or "apart" fit tables and settings too, so they count only
// after something from {agent-windows}.
const Phrase arrange[] = {
    u"({agent-windows}|{agent}) … (side-by-side|next to each other)",
    // Not "put the settings in a grid", nor "split the terminal module".
    u"{agent-windows} … (in|into) (a|one) (grid|column|row)",
    u"{agent-windows} … (in|into) (grid|columns|rows)",
    u"{agent-windows} … on [one|the same|a single|my|this|the] screen",
    u"{agent-windows} … (in|into) [separate|different|their own|own|single|new] window[s]",
    u"{agent-windows} … apart",
    u"(tile|arrange|organise|organize|spread [out]|line up|lay out|separate|split|detach) [all|all of] {some} [open|of my] {agent-windows}",
    u"(different windows|split screen my|grid of terminals)",
};

const Phrase runAgent[] = {u"(run agent|delegate to|scaffold|multi-step|unattended)"};
// Naming the tool counts like asking in words. The hint goes again when HandOff is found, since
// the agent then does the writing.
const Phrase writeFile[] = {u"(write|create) a file", u"write_file"};

// Takes in the folder of "open the folder in a Claude terminal" as well; detectActions removes
// that hint afterwards.
const Phrase openPath[] = {
    u"{url}",
    u"(open|show|go to) … {address}",
    u"open … (link|url|site|web-site|file[s]|folder[s]|download[s]|desktop|document[s]|finder)",
    u"(show (web-site|me the folder)|(show|reveal) in finder)",
    u"(downloads|desktop|documents) folder",
    u"(open|show|pull up|bring up|go to|visit) … (on|in|from) [my|the|our] github{itself}",
    u"github repo{itself}",
};

const Phrase openTerminal[] = {u"(open|launch|start) [a|the|my|{number}] [new] (terminal|shell)[s]", u"new terminal"};
const Phrase openFinder[] = {u"(open|reveal in|show in) [the] (finder|file manager)"};
const Phrase openApp[] = {u"open (cursor|safari|chrome|firefox|app)"};
// Separate from openApp because it accepts whatever is launched and is thus tried only at the
// start of an order, while openApp names its programs and may match further in.
const Phrase launch[] = {u"launch {what}"};
const Phrase openIt[] = {u"open (the|that|this)"};

const Phrase notes[] = {
    u"(apple|my|in) notes",
    u"note titled",
    u"(save|keep|put) (this|that|it) (as|in|into) (a|my) [new] note[s]{itself}",
    // "Add a note about the deprecation to the docs" wants it there.
    (u"(create|make|write|take|add|search|open|find|show|read) {some} note[s]{itself}"
     " !(… (to|into|in|on|onto|above|below|under|beside|before|behind) (the|my|our|this|that|each|every|all) !(notes))"),
};
// Searched in questions too, hence words like "got" and "any": "Got any mail?" wants the inbox
// read.
const Phrase mail[] = {
    u"my inbox",
    u"(e-mail|mail) to",
    u"(send|compose|draft|write|open|check|read|show|search|find|get|got|answer|new|unread|any) {some} (e-mail|mail)[s]{itself}",
};
// The word calendar alone raises nothing. It needs an owner, a verb such as "open" somewhere
// before it, or a word like "events" after it.
const Phrase calendar[] = {
    u"(my|google) calendar",
    u"(open|list|show|{whats}|events|schedule) … calendar",
    u"calendar (event|events|schedule)",
    u"(my schedule|upcoming events|set a reminder for)",
    u"(schedule|add|create|book|plan|set up|arrange|move|cancel|new) {some} !(code|pull) [{kind:1}] (meeting|appointment|event|call){itself}",
};

// This one and the next raise no hint. They only decide whether OpenTerminal and OpenPath survive
// beside an agent.
const Phrase cursor[] = {u"cursor"};
const Phrase address[] = {u"{url}", u"{address}"};

struct Wish
{
    ActionHint action;
    // A pointer to one of the three searches of Utterance, which share this signature. The Match
    // it returns is used as a yes or no.
    Phrase::Match (Utterance::*stands)(std::span<const Phrase>) const;
    // Doesn't own its phrases: the array behind it has to live as long as the table, as those
    // above do.
    std::span<const Phrase> phrases;
};

// From wide to narrow: mentions also looks into questions, orders only into orders, and
// ordersAtStart only at where they begin.
constexpr auto anywhere = &Utterance::mentions;
constexpr auto inOrder = &Utterance::orders;
constexpr auto beginsOrder = &Utterance::ordersAtStart;

// The order of the rows is the order of the hints in the result. A hint may have several rows, and
// the later ones are skipped once it is raised.
const Wish wishes[] = {
    {OpenGrok, inOrder, openGrok}, // one a line
    {OpenAgent, inOrder, openAgent},
    {HandOff, inOrder, handOff},
    {HandOff, inOrder, goAhead},
    {Screen, beginsOrder, useScreen},
    {Screen, inOrder, alsoUseScreen},
    {Screen, anywhere, speakOfScreen},
    {ArrangeTerminals, inOrder, arrange},
    {RunAgent, inOrder, runAgent},
    {FileWrite, inOrder, writeFile},
    {OpenPath, inOrder, openPath},
    {OpenTerminal, inOrder, openTerminal},
    {OpenFinder, inOrder, openFinder},
    {OpenApp, inOrder, openApp},
    {OpenApp, beginsOrder, launch},
    {Notes, anywhere, notes},
    {Mail, anywhere, mail},
    {Calendar, anywhere, calendar},
};

/// "Codex, run the tests", "Codex: run the tests", "Claude should look at it".
bool callsAgent(const Utterance &said)
{
    // Static, so both phrases are built on the first call and then reused.
    static const Phrase should = u"{surely-agent} should", name = u"{surely-agent}";
    const QList<Utterance::Clause> clauses = said.clauses();
    if (clauses.isEmpty())
        return false;
    const QString first = clauses.first().text;
    const Phrase::Match called = name.atStart(first);
    // "Codex, run the tests" has a first clause that ends with the name, so a second clause must
    // follow: "Codex" alone calls nobody. In "Codex: run the tests" the name is followed by ": "
    // within the same clause.
    return should.atStart(first)
        || (called
            && (called.end() == first.size() ? clauses.size() > 1 : first.sliced(called.end()).startsWith(u": ")));
}

} // namespace

bool OrchestratorIntentPolicy::tellsAgent(const Utterance &said)
{
    return said.orders(tellAgent) || said.ordersAtStart(alsoTellAgent) || callsAgent(said);
}

bool OrchestratorIntentPolicy::saysGoAhead(const Utterance &said)
{
    // Narrower than HandOff: "implement it in that session" matches goAhead but also handOff,
    // which names the place, so it is no bare go-ahead.
    return said.orders(goAhead) && !said.orders(handOff) && !tellsAgent(said);
}

QList<ActionHint> OrchestratorIntentPolicy::detectActions(const Utterance &said)
{
    // "How do I send a mail with curl?" wants none sent.
    static const Phrase howItIsDone = u"… how (to|i|we|you|(do|does|can|could|would|should) {somebody:1}) …";
    // Returns before the table is read, because Notes, Mail and Calendar would match inside a
    // question. An order elsewhere in the text makes isOnly fail, and the search goes on.
    const QList<Utterance::Clause> clauses = said.clauses();
    if (said.isOnly(Utterance::Sense::Question) && !clauses.isEmpty() && howItIsDone.whole(clauses.first().text))
        return {};
    QList<ActionHint> actions;
    for (const auto &[action, stands, phrases] : wishes) {
        // tellsAgent is asked only for HandOff and only if the row's own phrases fail. It comes
        // last since it runs several searches itself.
        if (!actions.contains(action) && ((said.*stands)(phrases) || (action == HandOff && tellsAgent(said))))
            actions << action;
    }
    // "Write a file in this session" raises both hints, and only HandOff stays.
    if (actions.contains(HandOff))
        actions.removeAll(FileWrite);
    if (actions.contains(OpenGrok) || actions.contains(OpenAgent)) {
        // The folder and the terminal in "open the folder in a Claude terminal" are the agent's.
        if (!said.orders(address))
            actions.removeAll(OpenPath);
        // OpenTerminal survives only if cursor is named and OpenGrok is absent, since then the
        // terminal may be a wish of its own.
        if (actions.contains(OpenGrok) || !said.orders(cursor))
            actions.removeAll(OpenTerminal);
    }
    // Comes after the removals, and only for orders that no table explains: "open the folder"
    // already has OpenPath and gets no second hint.
    if (actions.isEmpty() && said.orders(openIt))
        actions << GenericOpen;
    return actions;
}
