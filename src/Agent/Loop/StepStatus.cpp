#include "Agent/Loop/StepStatus.h"

#include "Platform/Text.h"
#include "Voice/Brains/HudBrainPolicy.h"

using namespace Qt::StringLiterals;

static QString cloudModelLabel(const QString &model)
{
    static constexpr std::pair<QStringView, QStringView> markers[] = {
        {u"spark", u"Spark"}, {u"sol", u"Sol"},     {u"luna", u"Luna"}, {u"terra", u"Terra"},
        {u"qwen", u"Qwen"},   {u"apple", u"Apple"}, {u"llama", u"NIM"}, {u"nemotron", u"NIM"},
    };
    for (const auto &[marker, label] : markers) {
        if (model.contains(marker, Qt::CaseInsensitive))
            return label.toString();
    }
    return u"Thinking"_s;
}

static QString whoThinks(const OrchestratorBrainScope::Snapshot &brain)
{
    switch (brain.provider) {
    case LLMProvider::Local: return u"Thinking on local "_s + HudBrainPolicy::shortModelName(brain.localModel);
    case LLMProvider::Grok: return u"Grok"_s;
    case LLMProvider::Claude: return u"Claude "_s + HudBrainPolicy::shortModelName(brain.claudeModel);
    case LLMProvider::AppleFoundation: return u"Thinking on-device"_s;
    case LLMProvider::Nim: return u"NIM "_s + Text::first(brain.nimModel.section(u'/', -1), 18);
    case LLMProvider::OpenAI: break;
    }
    return cloudModelLabel(brain.cloudModel);
}

QString RivuderoToolLoop::stepStatus(int round, const OrchestratorBrainScope::Snapshot &brain)
{
    return u"%1… (step %2)"_s.arg(whoThinks(brain), QString::number(round));
}
