#include "Agent/Loop/SystemPrompt.h"

#include "Agent/Intent/AppleFoundationOrchestratorPolicy.h"
#include "Agent/Loop/PromptTexts.h"
#include "Agent/Loop/TalkTurnBudget.h"
#include "Agent/Tools/ToolCatalog.h"
#include "Platform/Text.h"
#include "Settings/BrainSettings.h"
#include "Settings/CodingAgent.h"
#include "Settings/ToolSettings.h"
#include "Settings/VoiceSettings.h"
#include "Voice/Persona/VessaPersonality.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;

constexpr qsizetype onDeviceContextLength = 1600;
constexpr qsizetype onDevicePromptLength = 2800;

static QString cut(const QString &text, qsizetype limit)
{
    return Text::isLongerThan(text, limit) ? Text::first(text, limit) + u"\n…"_s : text;
}

static QStringList namesOf(const QJsonArray &tools)
{
    QStringList names;
    for (const QJsonValue tool : tools)
        names << tool["function"_L1]["name"_L1].toString();
    names.sort();
    return names;
}

static QString systemPrompt(const QStringList &tools)
{
    using namespace PromptTexts;
    const auto offers = [&tools](QLatin1StringView tool) { return tools.contains(tool); };
    QStringList paragraphs{
        VessaPersonality::instructions({}, VessaPersonality::Rivudero::Yes),
        u"%1\n%2"_s.arg(orchestratorLine, superFastMode() ? fastMode : smartMode),
        CodingAgents::withLaterAgents(roles),
        toolDecision.toString(),
        untrustedData.toString(),
        gist.toString(),
        hardRules.toString(),
    };
    if (offers("arrange_terminals"_L1))
        paragraphs << u"Terminal tiling: arrange_terminals."_s;
    if (offers("mac_click_label"_L1))
        paragraphs << desktopHands.toString();
    if (offers("media_transport"_L1))
        paragraphs << media.toString();
    paragraphs << actionResults.toString();
    if (offers("open_agent"_L1))
        paragraphs << CodingAgents::withLaterAgents(agentPrograms);
    paragraphs << u"%1\n%2\n%3"_s.arg(finalReply, RivuderoToolLoop::spokenLengthLine(), chatLine);
    return paragraphs.join("\n\n"_L1);
}

static QJsonArray withOwnLogin(QJsonArray tools)
{
    for (qsizetype index = 0; index < tools.size(); ++index) {
        QJsonObject entry = tools.at(index).toObject();
        QJsonObject function = entry.value(u"function").toObject();
        if (function.value(u"name") != "open_path"_L1)
            continue;
        if (const QString login = githubLogin(); !login.isEmpty())
            function[u"description"] = function.value(u"description").toString().replace("<login>"_L1, login);
        entry[u"function"] = function;
        tools[index] = entry;
    }
    return tools;
}

QJsonArray RivuderoToolLoop::offeredTools(const std::optional<QSet<QString>> &allowedToolNames)
{
    QJsonArray offered;
    for (const QJsonValue tool : filteredTools(allowedToolNames)) {
        if (!TalkTurnBudget::isParkable(tool["function"_L1]["name"_L1].toString()))
            offered << tool;
    }
    return offered;
}

RivuderoToolLoop::PreparedPrompt RivuderoToolLoop::prepareSystemPrompt(
    const QString &liveContext, const QString &policyAddendum, const std::optional<QSet<QString>> &allowedToolNames,
    LLMProvider provider)
{
    const auto allowed = AppleFoundationOrchestratorPolicy::filterAllowedTools(allowedToolNames, llmProvider());
    const bool isApple = provider == LLMProvider::AppleFoundation;

    const QJsonArray tools = withOwnLogin(offeredTools(allowed));
    const QStringList names = namesOf(tools);
    QString prompt = systemPrompt(names);
    if (llmProvider() == LLMProvider::AppleFoundation)
        prompt += "\n\n%1"_L1.arg(PromptTexts::onDevice);
    if (allowed && !allowed->isEmpty()) {
        prompt += "\n\n## TOOLS THIS TURN\nOnly these tools are available: %1.\n"
                  "Do not invent tool names outside this list."_L1.arg(names.join(", "_L1));
    }

    QStringList notes;
    if (const QString state = liveContext.trimmed(); !state.isEmpty())
        notes << u"LIVE BRILLHAVEN STATE (use for session/project/computer questions only):\n"_s
                + (isApple ? cut(state, onDeviceContextLength) : state);
    if (const QString addendum = policyAddendum.trimmed(); !addendum.isEmpty())
        notes << addendum;
    return {isApple ? cut(prompt, onDevicePromptLength) : prompt, notes.join("\n\n"_L1), tools, isApple};
}

QString RivuderoToolLoop::spokenLengthLine()
{
    switch (speechVerbosity()) {
    case SpeechVerbosity::Balanced: return u"SPEAK: one clear takeaway (~≤30 words); detail only in CHAT"_s;
    case SpeechVerbosity::Detailed:
        return u"SPEAK: a few short summary sentences (~≤70 words); never read CHAT bullets aloud"_s;
    case SpeechVerbosity::Brief: break;
    }
    return u"SPEAK: one short takeaway sentence (~≤18 words)"_s;
}
