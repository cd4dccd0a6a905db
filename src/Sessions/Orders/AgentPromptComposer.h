#pragma once

#include "Sessions/AgentSession.h"

class SessionTrackRegistry;

/// Turns a request into a work order for a coding agent; a request that is a work order already stays as it is. The
/// order has all that the user has said, in the user's own words.
namespace AgentPromptComposer {

struct Context
{
    QString userVoiceSnippet; ///< the user's own words, if there are any
    const SessionTrackRegistry &tracks;
    QString home;
    bool isTyped = false; ///< not spoken

    /// With this process's tracks and home folder.
    static Context current(const QString &userVoiceSnippet, bool isTyped = false);
};

/// Empty for an empty request.
QString forLiveAgent(const QString &rawMessage, const AgentSession &session, const Context &context);
/// For an agent that knows what was talked about: "use port 8080" answers its question and is no new work.
QString inConversation(const QString &rawMessage, const Context &context);
QString forSidecarAgent(const QString &rawMessage, const std::optional<AgentSession> &session, const Context &context);

} // namespace AgentPromptComposer
