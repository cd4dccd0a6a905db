#include "Channels/RemoteChannelPolicy.h"

#include "Channels/ChatTurnOriginPolicy.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;

bool RemoteChannelPolicy::allows(const QString &tool, ChatTurnOrigin origin)
{
    return !isRemoteRestricted(origin) || Text::isAmong(tool.toLower(), readOnlyTools);
}

QSet<QString> RemoteChannelPolicy::toolsForTurn(QSet<QString> names, ChatTurnOrigin origin)
{
    names.removeIf([origin](const QString &name) { return !allows(name, origin); });
    if (names.isEmpty() && isRemoteRestricted(origin))
        names << u"read_notch_state"_s;
    return names;
}
