#include "Agent/Loop/ToolChanges.h"

#include "Platform/Expression.h"
#include "Platform/Text.h"
#include "Tools/BrainTool.h"

using namespace Qt::StringLiterals;

constexpr qsizetype longestChange = 160;

QString RivuderoToolLoop::changeBy(const QString &tool, const QString &result)
{
    static const Expression reading(
        uR"((?i)\A(?:read_.*|list_.*|ls|list|read|grep|find|desktop_overview|media_transport|mac_(?:labels|ax_snapshot|verify)|.*_(?:list|search|events|updates|history))\z)");
    static const Expression done(uR"(\A(?:OK|PARTIAL)\b:?\s*(?:[a-z_]+ — )?(.*?)(?: \[[^\]]*\])?\z)");
    const bool isShell = Text::isAmong(tool, {u"bash", u"shell"});
    if (tool.contains(reading) || (isShell && !result.startsWith(u"OK: bash — mkdir")))
        return {};
    const QString line = done->match(result.section(u'\n', 0, 0)).captured(1);
    const BrainTool *record = BrainTools::find(tool);
    const QString what = record ? record->phrase.toString() : tool;
    return line.isEmpty() ? QString() : Text::clippedLine(what + ": "_L1 + line, longestChange);
}

TurnAnswer RivuderoToolLoop::withChanges(const QStringList &changes, TurnAnswer answer)
{
    if (changes.isEmpty())
        return answer;
    answer.above = u"**Done:**\n• "_s + changes.join(u"\n• "_s);
    answer.spoken.prepend(u"What you asked for is at least partly done; the chat says what. "_s);
    return answer;
}
