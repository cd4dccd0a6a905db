/*
 * Decides by the record of each tool which ones a turn may use, and filters whole sets by the same
 * rule.
 */
#include "Channels/RemoteChannelPolicy.h"

#include "Channels/ChatTurnOriginPolicy.h"
#include "Tools/BrainTool.h"

using namespace Qt::StringLiterals;

bool RemoteChannelPolicy::allows(const QString &tool, ChatTurnOrigin origin)
{
    const BrainTool *record = BrainTools::find(tool.toLower());
    // An unknown name has no record: it is refused to a restricted origin and allowed to others.
    return !isRemoteRestricted(origin) || (record && record->isForRemoteTurns);
}

QSet<QString> RemoteChannelPolicy::toolsForTurn(QSet<QString> names, ChatTurnOrigin origin)
{
    names.removeIf([origin](const QString &name) { return !allows(name, origin); });
    if (names.isEmpty() && isRemoteRestricted(origin))
        names << u"read_notch_state"_s;
    return names;
}
