#include "Agent/Loop/SmallPrompt.h"

#include "Agent/Intent/AddendumTexts.h"
#include "Agent/Intent/OrchestratorIntentPolicy.h"
#include "Agent/Loop/PromptTexts.h"
#include "Agent/Tools/ToolCatalog.h"
#include "Platform/Expression.h"
#include "Platform/Json.h"
#include "Platform/StableSort.h"
#include "Platform/Text.h"
#include "Tools/BrainTool.h"
#include "Voice/Brains/PromptFitPolicy.h"
#include "Voice/Persona/VessaPersonality.h"

using namespace Qt::StringLiterals;

namespace {

constexpr int roomyWindow = 16'000;
constexpr qsizetype longestPersona = 500;
constexpr qsizetype longestContext = 1400;
constexpr qsizetype longestAddendum = 1000;

struct TopicWords
{
    BrainTool::Topic topic;
    Phrase words;
};

/// The words that make a topic's tools come first. Too many are harmless: no tool is left out for them.
const TopicWords topics[] = {
    {BrainTool::Notes, u"(note[s]|remember|(write|wrote|written) [this|that|it] down|notiz|notizen)"},
    {BrainTool::Mail,
     u"(e-mail[s]|mail[s]|inbox|draft|write to|wrote|repl(y|ied)|answer[ed]|postfach|(write|tell|schreib[e]) {whom:1} (that|dass))"},
    {BrainTool::Calendar,
     u"(calendar[s]|event[s]|meeting[s]|appointment[s]|schedule|book|free|busy|today|tomorrow|next week|{weekday}"
     "|cancel|postpone|kalender|termin[e]|heute|morgen|(mon|diens|donners|frei|sams|sonn)tag|mittwoch)"},
    {BrainTool::Reminders,
     u"(timer[s]|remind[er|ers|ing]|alarm[s]|wake|minute[s]|hour[s]|seconds|erinner[e|ung]|wecker)"},
    {BrainTool::Windows, u"(arrange|tile|organise|organize|side-by-side|next to each other)"},
    {BrainTool::Screen,
     u"(click|press|type|tick|untick|check|uncheck|mark|toggle|select|choose|scroll|fill|box[es]|{control}|screen|klick|drück|bildschirm)"},
    {BrainTool::InSight, u"(this|error[s])"},
    {BrainTool::Files,
     u"({path}|file[s]|folder[s]|directory|directories|read|write|save|code|log[s]|git|branch|commit[s]|run|search|find"
     "|grep|desktop|documents|downloads|line[s]|disk|process[es]|port|server|installed|datei[en]|ordner"
     "|play|playing|pause|volume|{media})"}, // by a command
    {BrainTool::Programs,
     u"({url}|open|launch|start|show|go to|app[s]|program[s]|window[s]|terminal[s]|browser|web|site[s]|page[s]|öffne)"},
    {BrainTool::Sessions,
     u"({agent}|session[s]|agent[s]|project[s]|repo[s]|tell|continue|implement|fix|build|working|waiting|status|recap"
     "|today|yesterday|week|projekt[e])"},
};

BrainTool::Topics topicsOf(const Utterance &said)
{
    BrainTool::Topics found;
    for (const TopicWords &each : topics) {
        if (said.mentions(std::span(&each.words, 1)))
            found |= each.topic;
    }
    // The instructions of this turn name their tools.
    for (const ActionHint action : OrchestratorIntentPolicy::detectActions(said))
        found |= BrainTools::find(AddendumTexts::of(action).tool)->topics;
    return found & ~BrainTool::Topics(BrainTool::Everyday);
}

QString firstSentence(const QString &text)
{
    static const Expression end(uR"((?<=[.!])\s)");
    return text.section(end, 0, 0);
}

QJsonObject brief(const QJsonValue &tool)
{
    QJsonObject function = tool["function"_L1].toObject();
    QJsonObject schema = function["parameters"_L1].toObject();
    QJsonObject properties = schema["properties"_L1].toObject();
    const QJsonArray required = schema.value("required"_L1).toArray(); // operator[] would add the key
    const QStringList names = properties.keys();
    for (const QString &name : names) {
        QJsonObject property = properties[name].toObject();
        if (name == "reason"_L1 && !required.contains(name)) {
            properties.remove(name);
            continue;
        }
        property["description"_L1] = Text::clipped(firstSentence(property["description"_L1].toString()), 60);
        properties[name] = property;
    }
    schema["properties"_L1] = properties;
    function["parameters"_L1] = schema;
    function["description"_L1] = firstSentence(function["description"_L1].toString());
    return {{"type"_L1, "function"_L1}, {"function"_L1, function}};
}

QJsonArray toolsWithin(const QJsonArray &tools, const QStringList &byNeed, int room)
{
    QJsonArray chosen;
    for (const QString &name : byNeed) {
        const auto found = std::find_if(tools.begin(), tools.end(), [&name](const QJsonValue &tool) {
            return tool["function"_L1]["name"_L1].toString() == name;
        });
        if (found == tools.end())
            continue;
        const QJsonObject tool = brief(*found);
        room -= PromptFitPolicy::tokens(QString::fromUtf8(Json::text(tool)));
        if (room < 0)
            break;
        chosen << tool;
    }
    return chosen;
}

/// The cards that wait, as the brain would else answer a "yes" as if it were done, and how Brillhaven is used.
QStringList ownLines(const QString &liveContext)
{
    const QStringList lines = liveContext.left(liveContext.indexOf("- Coding sessions on island"_L1)).split(u'\n');
    return lines.filter(u"- Not done: "_s) + lines.filter(u"- How the user uses Brillhaven: "_s);
}

/// The sessions, which questions are about; the rest of the state is seldom asked for, and a tool has it.
QString sessionsOf(const QString &liveContext)
{
    const qsizetype begin = liveContext.indexOf("- Coding sessions on island"_L1);
    const qsizetype end = begin < 0 ? -1 : liveContext.indexOf("\n- Recent activity"_L1, begin);
    const QString sessions = liveContext.mid(std::max<qsizetype>(begin, 0), end < 0 ? -1 : end - begin);
    if (sessions.size() <= longestContext)
        return sessions;
    // What follows must not count as foreign text.
    static const Expression fenceEnd(uR"(\n<<<END_UNTRUSTED_DATA_\w+>>>)");
    const QRegularExpressionMatch fence = fenceEnd->match(sessions, longestContext);
    return sessions.first(std::max<qsizetype>(0, sessions.lastIndexOf(u'\n', longestContext))) + u"\n…"_s
        + fence.captured();
}

} // namespace

bool RivuderoToolLoop::needsSmallPrompt(int window)
{
    return window > 0 && window < roomyWindow;
}

QStringList RivuderoToolLoop::toolsByNeed(const Utterance &said, const Utterance &before)
{
    static const auto &byRank = *new QList([] {
        QList<BrainTool> tools = BrainTools::all();
        stableSort(tools, [](const BrainTool &tool) { return tool.rank; });
        return tools;
    }());
    QStringList names = OrchestratorIntentPolicy::explicitToolNamesMentioned(said);
    // The question before only fills the room that this one leaves: "it" may stand there. No list of words knows all
    // that a request may need, so the first tools of every topic come before the last ones of its own, and those of
    // rank 0, which help with nearly all, even before the other question's.
    const std::pair<BrainTool::Topics, int> lastRanks[] = {
        {topicsOf(said), 6}, {BrainTool::Everyday, 0}, {topicsOf(before), 4}, {BrainTool::Everyday, 6}};
    for (const auto &[wanted, lastRank] : lastRanks) {
        for (const BrainTool &tool : byRank) {
            if (tool.topics & wanted && tool.rank <= lastRank)
                names << tool.name.toString();
        }
    }
    for (const BrainTool &tool : byRank)
        names << tool.name.toString();
    names.removeDuplicates();
    return names;
}

RivuderoToolLoop::PreparedPrompt RivuderoToolLoop::prepareSmallPrompt(
    const QString &liveContext, const QString &policyAddendum, const std::optional<QSet<QString>> &allowedToolNames,
    const QStringList &byNeed, int window)
{
    const QJsonArray tools = toolsWithin(offeredTools(allowedToolNames), byNeed, window / 4);
    const auto offers = [&tools](QLatin1StringView name) {
        return std::any_of(tools.begin(), tools.end(),
                           [name](const QJsonValue &tool) { return tool["function"_L1]["name"_L1] == name; });
    };
    QStringList paragraphs{
        u"You are %1. %2"_s.arg(VessaPersonality::currentName(),
                                Text::clipped(VessaPersonality::systemPersonaBase(), longestPersona)),
        PromptTexts::smallRules.toString()};
    if (offers("continue_session"_L1))
        paragraphs << PromptTexts::smallCoding.toString();
    if (offers("mac_click_label"_L1))
        paragraphs << PromptTexts::smallScreen.toString();
    paragraphs << PromptTexts::untrustedData.toString();
    paragraphs << u"%1\n%2\n%3"_s.arg(PromptTexts::smallReply, spokenLengthLine(), PromptTexts::chatLine);

    QStringList notes;
    if (!liveContext.trimmed().isEmpty())
        notes << u"STATE:\n"_s + (ownLines(liveContext) << sessionsOf(liveContext)).join(u'\n');
    if (const QString addendum = policyAddendum.trimmed(); !addendum.isEmpty())
        notes << Text::clipped(addendum, longestAddendum);
    return {paragraphs.join("\n\n"_L1), notes.join("\n\n"_L1), tools};
}
