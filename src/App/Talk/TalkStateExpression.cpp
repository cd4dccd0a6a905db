/*
 * Drives the avatar's animation and decides whether an announcement may be spoken. A celebration
 * shuts out other animations until its timer or a forced change ends it. Animations that must play
 * again on repetition get a time stamp after `#`, which is cut off before names are compared.
 */
#include "App/Talk/TalkState.h"

#include "App/AppState.h"
#include "App/Island/IslandState.h"
#include "Platform/Platform.h"
#include "Settings/ToolSettings.h"
#include "Settings/VoiceSettings.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr auto celebration = "celebrate"_L1;
constexpr auto celebrationTime = 4800ms;

/// The time makes it a new value for the avatar, which then plays it again.
static QString stamped(const QString &animation)
{
    return animation + u'#' + QString::number(Platform::current().clock->now().toMSecsSinceEpoch());
}

void TalkState::setAvatarAnim(const QString &name, Force force)
{
    // "waving#17" gives "waving"; a name with no part left, such as "#", stands for itself.
    const QString base = name.split(u'#', Qt::SkipEmptyParts).value(0, name);
    const bool isCelebrating = avatarAnim().startsWith(celebration);
    // Not even force restarts a running celebration, so its 4.8 seconds aren't prolonged.
    if (isCelebrating && (base == celebration || force == Force::No))
        return;
    if (base == celebration)
        celebrate();
    else
        writeAvatarAnim(base == "waving"_L1 ? stamped(base) : base);
}

void TalkState::celebrate()
{
    m_app.island()->expandIslandIfAllowed(IslandState::Pin::Yes);
    writeAvatarAnim(stamped(celebration));
    m_celebrateClearTask.start(*Platform::current().clock, celebrationTime, [this] {
        // A forced change may have replaced the celebration, and doesn't cancel this timer.
        if (avatarAnim().startsWith(celebration))
            writeAvatarAnim(u"idle_loop"_s);
    });
}

void TalkState::announceIfAllowed(const QString &text)
{
    const QString line = text.trimmed();
    const bool isWanted = BrillhavenSettings::spokenRepliesEnabled() && !BrillhavenSettings::silentWorkMode();
    if (isWanted && !line.isEmpty() && !talkTurnBusy())
        speakAnnouncement(line);
}
