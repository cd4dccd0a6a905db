#include "Sessions/SessionResumePolicy.h"

#include "Platform/Processes.h"
#include "Platform/Text.h"
#include "Sessions/LiveAgentKind.h"

bool SessionResumePolicy::isProcessLive(std::optional<int> pid, const QString &source, const Processes &processes)
{
    if (!pid || *pid < 1 || !processes.isAlive(*pid))
        return false;
    const LiveAgentKind kind = LiveAgentKinds::fromSource(source);
    if (kind == LiveAgentKind::Cursor || kind == LiveAgentKind::Codex || kind == LiveAgentKind::Other)
        return true;

    const QString path = processes.executable(*pid).toLower();
    const QStringList &needles = LiveAgentKinds::pathSubstrings(kind);
    if (path.isEmpty() || Text::containsAny(path, needles)
        || Text::containsAny(path, {u"node", u"python", u"deno", u"bun", u"ruby"}))
        return true;
    return needles.isEmpty()
        && !Text::containsAny(path, {u"/bin/zsh", u"/bin/bash", u"/bin/sh", u"/bin/fish", u"login"});
}
