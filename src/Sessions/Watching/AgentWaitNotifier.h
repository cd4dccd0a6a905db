/*
 * Hands the posts of the wait policy to the notification facility. Each carries its session id
 * under the key that AgentWaitClickBack::sessionId reads back.
 */
#pragma once

#include "Platform/Facilities/Notifications.h"
#include "Sessions/Watching/AgentWaitClickBack.h"
#include "Sessions/Watching/AgentWaitNotificationPolicy.h"

namespace AgentWaitNotifier {

// Built from the episode, so the same episode gives the same identifier and the next one another,
// such as "bh-agent-wait-s1#2".
inline QString identifier(const AgentWaitNotificationPolicy::Post &post)
{
    return QStringLiteral("bh-agent-wait-") + post.episodeKey;
}

inline void post(const QList<AgentWaitNotificationPolicy::Post> &posts, Notifications &notifications)
{
    for (const AgentWaitNotificationPolicy::Post &post : posts) {
        notifications.post({.identifier = identifier(post),
                            .title = post.title,
                            .body = post.body,
                            .category = AgentWaitClickBack::category,
                            .userInfo = {{AgentWaitClickBack::sessionIdKey, post.sessionId}}});
    }
}

} // namespace AgentWaitNotifier
