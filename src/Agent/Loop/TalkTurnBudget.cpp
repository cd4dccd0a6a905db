#include "Agent/Loop/TalkTurnBudget.h"

#include "Safety/SidecarPolicy.h"
#include "Tools/BrainTool.h"

using namespace Qt::StringLiterals;

constexpr int mostToolRounds = 12; ///< to book something on a page takes eight
constexpr qsizetype mostEqualBatches = 2;

bool TalkTurnBudget::isParkable(const QString &tool)
{
    const BrainTool *record = BrainTools::find(tool.toLower());
    return record && record->outlastsTurn;
}

std::optional<TalkTurnBudget::Stop> TalkTurnBudget::stopBefore(const QList<ChatCompletionsClient::ToolCall> &calls,
                                                               int round)
{
    QStringList names;
    QStringList batch;
    for (const ChatCompletionsClient::ToolCall &call : calls) {
        names << call.name;
        batch << call.name + u':' + call.argumentsJSON;
    }

    if (std::ranges::any_of(names, isParkable))
        return Stop{SidecarPolicy::deepRunAnswer(), {}};
    if (round > mostToolRounds) {
        return Stop{{u"Stopped after %1 interactive tool steps so the island wouldn't sit in thinking. "
                     "Say “keep going” if you want the rest."_s.arg(round),
                     u"That's as far as I take this at once. Say “keep going” if you want the rest."_s},
                    u"Talk budget"_s};
    }

    batch.sort();
    const QString signature = batch.join("||"_L1);
    const bool onlyReads = std::ranges::all_of(names, [](const QString &tool) {
        const BrainTool *record = BrainTools::find(tool.toLower());
        return record && record->onlyReads;
    });
    QStringList &ofItsKind = onlyReads ? m_looks : m_steps;
    const bool onlyPresses = names.count(u"mac_click_label"_s) == names.size(); // "Next" thrice is three months on
    if (const qsizetype earlier = ofItsKind.count(signature); earlier >= mostEqualBatches && !onlyPresses) {
        return Stop{{u"Same tool batch ran %1× with no new plan. Tell me what to try next."_s.arg(earlier + 1),
                     u"I was looping the same tools — stopped."_s},
                    u"Stopped repeating tools"_s};
    }
    ofItsKind << signature;
    if (!onlyReads)
        m_looks.clear(); // a page must be read anew after each step
    return std::nullopt;
}

void TalkTurnBudget::noteChange()
{
    if (!m_looks.isEmpty())
        m_looks.removeIf([last = m_looks.constLast()](const QString &look) { return look != last; });
}
