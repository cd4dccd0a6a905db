#include "Avatar/VideoAvatarClips.h"

#include "App/Island/SettingsUIState.h"
#include "Companion/Avatars/VideoAvatarDirector.h"
#include "Platform/Background.h"

#include <QLibrary>
#include <QLoggingCategory>

constexpr auto backendVariable = "QT_MEDIA_BACKEND";

/// Replaces a function of libvdpau, which writes to standard error for each clip on a machine without its driver. The
/// clips are too small to need a graphics card.
extern "C" [[gnu::visibility("default")]] int vdp_device_create_x11(void *, int, void *, void *)
{
    constexpr int noImplementation = 1;
    return noImplementation;
}

/// Keeps the player and its decoder from logging at length, for each clip, which hardware they don't find.
static void quietenPlayer()
{
    constexpr int avLogQuiet = -8;
    QLoggingCategory::defaultCategory()->setEnabled(QtDebugMsg, false);
    if (const auto setLevel = QLibrary::resolve(QStringLiteral("avutil"), 57, "av_log_set_level"))
        reinterpret_cast<void (*)(int)>(setLevel)(avLogQuiet);
}

/// Chooses the player's backend that can read H.264. The variable is set only while the player beside this item is
/// made, so that programs that we start don't inherit it.
void VideoAvatarClips::classBegin()
{
    quietenPlayer();
    m_choseBackend = !qEnvironmentVariableIsSet(backendVariable) && qputenv(backendVariable, "ffmpeg");
}

void VideoAvatarClips::componentComplete()
{
    if (m_choseBackend)
        qunsetenv(backendVariable);
    connect(this, &VideoAvatarClips::statusChanged, this, &VideoAvatarClips::findLoop);
    connect(&VideoAvatarDirector::shared(), &VideoAvatarDirector::oneShotURLChanged, this,
            &VideoAvatarClips::applyDirector);
    connect(&SettingsUIState::shared(), &SettingsUIState::settingChanged, this, [this] {
        m_phase.reset(); // the folder may be another
        findLoop();
    });
    findLoop();
    applyDirector();
}

void VideoAvatarClips::findLoop()
{
    const VideoAvatarPhase phase = VideoAvatarCatalog::phaseOf(AgentStatus(m_status));
    if (std::exchange(m_phase, phase) == phase)
        return;
    const auto find = [phase, folders = VideoAvatarCatalog::searchPaths()] {
        return VideoAvatarCatalog::loop(phase, folders).value_or(QUrl());
    };
    Background::run(this, find, [this, phase](const QUrl &loop) {
        if (m_phase == phase && std::exchange(m_loop, loop) != loop)
            Q_EMIT clipChanged();
    });
}

void VideoAvatarClips::applyDirector()
{
    VideoAvatarDirector &director = VideoAvatarDirector::shared();
    if (std::exchange(m_oneShot, director.oneShotURL()) == director.oneShotURL())
        return;
    m_isHeard = !m_oneShot.isEmpty() && m_prefersAudio && director.claimAudio();
    Q_EMIT clipChanged();
}

bool VideoAvatarClips::reachedEnd()
{
    if (m_oneShot.isEmpty())
        return true;
    const bool staysTheClip = m_oneShot == m_loop;
    VideoAvatarDirector::shared().finish();
    return staysTheClip;
}

#include "moc_VideoAvatarClips.cpp"
