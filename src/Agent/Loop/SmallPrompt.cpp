#include "Agent/Loop/SmallPrompt.h"

#include "Agent/Loop/PromptTexts.h"
#include "Agent/Tools/ToolCatalog.h"
#include "Platform/Expression.h"
#include "Platform/Json.h"
#include "Platform/Text.h"
#include "Sessions/LiveAgentKind.h"
#include "Voice/Brains/PromptFitPolicy.h"
#include "Voice/Persona/VessaPersonality.h"

using namespace Qt::StringLiterals;

namespace {

constexpr int roomyWindow = 16'000;
constexpr qsizetype longestPersona = 500;
constexpr qsizetype longestContext = 1400;
constexpr qsizetype longestAddendum = 1000;

struct Topic
{
    const Expression words;
    QList<QStringView> tools;
    bool isOfAgents = false; ///< their names count too
};

/// What a request speaks of when it needs these tools. Too much is harmless: it only comes first.
const QList<const Topic *> &topics()
{
    static const Topic sessions{
        Expression(
            uR"((?i)\b(?:sessions?|agents?|projects?|repos?|tell|continue|implement|fix|build|working|waiting|status|recap|today|yesterday|week)\b)"),
        {u"continue_session", u"read_session_updates", u"read_session_history", u"open_agent", u"open_grok",
         u"read_day_recap", u"list_sessions", u"read_session_logs", u"read_notch_state"},
        true};
    static const Topic files{
        Expression(
            uR"((?i)[/~]\w|\.\w{1,5}\b|\b(?:files?|folders?|director(?:y|ies)|read|write|save|code|logs?|git|branch|commits?|run|search|find|grep|desktop|documents|downloads|lines?)\b)"),
        {u"read_file", u"list_dir", u"grep", u"write_file", u"create_folder", u"bash", u"reveal_in_finder",
         u"read_desktop", u"desktop_overview"}};
    static const Topic programs{
        Expression(
            uR"((?i)https?:|\b(?:open|launch|start|show|go to|apps?|programs?|windows?|terminals?|browser|web|sites?|pages?)\b)"),
        {u"open_path", u"open_app", u"open_terminal", u"open_agent", u"list_open_windows", u"browser_task"}};
    static const Topic notes{Expression(uR"((?i)\bnotes?\b)"), {u"notes_create", u"notes_search", u"notes_open"}};
    static const Topic mail{Expression(uR"((?i)\b(?:e-?mails?|mails?|inbox|draft|write to|reply)\b)"),
                            {u"mail_compose", u"mail_list", u"mail_open", u"email_automation_list",
                             u"email_automation_upsert", u"email_automation_scan"}};
    static const Topic calendar{
        Expression(
            uR"((?i)\b(?:calendars?|events?|meetings?|appointments?|schedule|tomorrow|today|next week|free|busy)\b)"),
        {u"calendar_events", u"calendar_create", u"calendar_list", u"calendar_open"}};
    static const Topic reminders{Expression(uR"((?i)\b(?:timers?|remind\w*|alarms?|wake|minutes?|hours?|seconds?)\b)"),
                                 {u"set_timer", u"set_reminder", u"list_reminders", u"cancel_reminder"}};
    static const Topic screen{
        Expression(uR"((?i)\b(?:click|press|type|button|field|screen|play|pause|music|song|video|check ?box)\b)"),
        {u"mac_labels", u"mac_click_label", u"mac_set_field", u"mac_verify", u"media_transport",
         u"ensure_media_playing", u"mac_ax_snapshot"}};
    static const Topic windows{Expression(uR"((?i)\b(?:arrange|tile|organi[sz]e|side by side)\b)"),
                               {u"arrange_terminals", u"organize_sessions"}};
    static const QList<const Topic *> all{&notes,  &mail,  &calendar, &reminders, &windows,
                                          &screen, &files, &programs, &sessions};
    return all;
}

constexpr QStringView everyday[] = {u"open_path",        u"read_file",    u"list_dir",
                                    u"continue_session", u"open_app",     u"read_session_updates",
                                    u"set_timer",        u"notes_create", u"calendar_events"};

QStringList byNeed(const QJsonArray &tools, const QString &words)
{
    QStringList names;
    for (const QJsonValue tool : tools) {
        if (const QString name = tool["function"_L1]["name"_L1].toString(); words.contains(name))
            names << name;
    }
    for (const Topic *topic : topics()) {
        if (words.contains(topic->words) || (topic->isOfAgents && LiveAgentKinds::mentionedIn(words))) {
            for (const QStringView tool : topic->tools)
                names << tool.toString();
        }
    }
    for (const QStringView tool : everyday)
        names << tool.toString();
    for (const QJsonValue tool : tools)
        names << tool["function"_L1]["name"_L1].toString();
    names.removeDuplicates();
    return names;
}

QString firstSentence(const QString &text, qsizetype limit)
{
    static const Expression end(uR"((?<=[.!])\s)");
    return Text::clipped(text.section(end, 0, 0), limit);
}

QJsonObject brief(const QJsonValue &tool)
{
    QJsonObject function = tool["function"_L1].toObject();
    QJsonObject schema = function["parameters"_L1].toObject();
    QJsonObject properties = schema["properties"_L1].toObject();
    const QJsonArray required = schema["required"_L1].toArray();
    const QStringList names = properties.keys();
    for (const QString &name : names) {
        QJsonObject property = properties[name].toObject();
        if (name == "reason"_L1 && !required.contains(name)) {
            properties.remove(name);
            continue;
        }
        property["description"_L1] = firstSentence(property["description"_L1].toString(), 60);
        properties[name] = property;
    }
    schema["properties"_L1] = properties;
    function["parameters"_L1] = schema;
    function["description"_L1] = firstSentence(function["description"_L1].toString(), 110);
    return {{"type"_L1, "function"_L1}, {"function"_L1, function}};
}

QJsonArray toolsWithin(const QJsonArray &tools, const QString &words, int room)
{
    QJsonArray chosen;
    for (const QString &name : byNeed(tools, words)) {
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

/// The sessions, which questions are about; the rest of the state is seldom asked for, and a tool has it.
QString sessionsOf(const QString &liveContext)
{
    const qsizetype begin = liveContext.indexOf("- Coding sessions on island"_L1);
    const qsizetype end = begin < 0 ? -1 : liveContext.indexOf("\n- Recent activity"_L1, begin);
    return Text::clipped(liveContext.mid(std::max<qsizetype>(begin, 0), end < 0 ? -1 : end - begin), longestContext);
}

} // namespace

bool RivuderoToolLoop::needsSmallPrompt(int window)
{
    return window > 0 && window < roomyWindow;
}

RivuderoToolLoop::PreparedPrompt RivuderoToolLoop::prepareSmallPrompt(
    const QString &liveContext, const QString &policyAddendum, const std::optional<QSet<QString>> &allowedToolNames,
    const QString &words, int window)
{
    const QJsonArray tools = toolsWithin(filteredTools(allowedToolNames), words, window / 4);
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
    if (const QString addendum = policyAddendum.trimmed(); !addendum.isEmpty())
        paragraphs << Text::clipped(addendum, longestAddendum);
    if (!liveContext.trimmed().isEmpty())
        paragraphs << u"STATE:\n"_s + sessionsOf(liveContext);
    paragraphs << u"%1\n%2\n%3"_s.arg(PromptTexts::smallReply, spokenLengthLine(), PromptTexts::chatLine);
    return {paragraphs.join("\n\n"_L1), tools};
}
