#include "Agent/Loop/SystemPrompt.h"

#include "Agent/Intent/AppleFoundationOrchestratorPolicy.h"
#include "Agent/Loop/PromptTexts.h"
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

static QString systemPrompt(const QString &liveContext, const std::optional<QSet<QString>> &allowed)
{
    using namespace PromptTexts;
    const bool mayTile = !allowed || allowed->contains(u"arrange_terminals"_s);
    const QStringList paragraphs{
        VessaPersonality::instructions(liveContext, VessaPersonality::Rivudero::Yes),
        u"%1\n%2"_s.arg(orchestratorLine, superFastMode() ? fastMode : smartMode),
        u"%1\n%2"_s.arg(CodingAgents::completed(roles),
                        mayTile ? u"\nTerminal tiling: arrange_terminals."_s : QString()),
        toolDecision.toString(),
        untrustedData.toString(),
        gist.toString(),
        hardRules.toString(),
        u"%1\n%2"_s.arg(desktopHands, media),
        u"%1\n%2\n%3"_s.arg(CodingAgents::completed(actionResults), RivuderoToolLoop::spokenLengthLine(), chatLine),
    };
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

RivuderoToolLoop::PreparedPrompt RivuderoToolLoop::prepareSystemPrompt(
    const QString &liveContext, const QString &policyAddendum, const std::optional<QSet<QString>> &allowedToolNames,
    LLMProvider provider)
{
    const auto allowed = AppleFoundationOrchestratorPolicy::filterAllowedTools(allowedToolNames, llmProvider());
    const bool isApple = provider == LLMProvider::AppleFoundation;

    QString prompt = systemPrompt(isApple ? cut(liveContext.trimmed(), onDeviceContextLength) : liveContext, allowed);
    if (const QString addendum = policyAddendum.trimmed(); !addendum.isEmpty())
        prompt += "\n\n"_L1 + addendum;
    if (llmProvider() == LLMProvider::AppleFoundation)
        prompt += "\n\n%1"_L1.arg(PromptTexts::onDevice);
    if (allowed && !allowed->isEmpty()) {
        QStringList names = allowed->values();
        names.sort();
        prompt += "\n\n## TOOLS THIS TURN\nOnly these tools are available: %1.\n"
                  "Do not invent tool names outside this list."_L1.arg(names.join(", "_L1));
    }
    return {isApple ? cut(prompt, onDevicePromptLength) : prompt, withOwnLogin(filteredTools(allowed)), isApple};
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
