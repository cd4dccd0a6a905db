#pragma once

#include "Channels/ChatTurnOrigin.h"

#include <QSet>

/// What a turn from elsewhere may use.
namespace RemoteChannelPolicy {

/// Not "find": that is another name of "grep", and would give away the lines of files.
inline constexpr QStringView readOnlyTools[] = {u"read_notch_state",
                                                u"read_session_updates",
                                                u"read_day_recap",
                                                u"list_dir",
                                                u"ls",
                                                u"list",
                                                u"list_sessions",
                                                u"notes_search",
                                                u"calendar_list",
                                                u"calendar_events",
                                                u"media_transport"};

/// Letter case does not count.
bool allows(const QString &tool, ChatTurnOrigin origin);
/// Never empty for a restricted origin: an empty set would mean every tool.
QSet<QString> toolsForTurn(QSet<QString> names, ChatTurnOrigin origin);

} // namespace RemoteChannelPolicy
