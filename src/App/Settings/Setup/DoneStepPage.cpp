/*
 * Collects what is ready at the end of the setup and what still stands in the way, as lines of
 * text. `refreshStatus` starts three checks, for the speech engine, the microphone and the brain,
 * whose answers arrive on their own, each followed by `changed`. The engine's and the brain's
 * answers are kept in members, while the microphone and the environment are asked anew whenever
 * `missing` is called.
 */
#include "App/Settings/Setup/DoneStepPage.h"

#include "Platform/Facilities/Microphone.h"
#include "Platform/Platform.h"
#include "Settings/BrainSettings.h"
#include "Voice/Brains/BrainTrial.h"
#include "Voice/Enrollment/VoiceEnrollmentService.h"

#include <QCoreApplication>
#include <QPointer>

using namespace Qt::StringLiterals;

/// Why the chosen brain doesn't answer; empty if it does.
static QCoro::Task<QString> findBrainProblem(std::stop_token stop)
{
    // Taken once, so that the probe and the trial ask the same brain even if the settings change
    // between them.
    const auto brain = OrchestratorBrainScope::Snapshot::fromSettings();
    const auto health = co_await ChatCompletionsClient::probe(stop, brain);
    // A brain that fails the probe is not tried any further. After a stop the detail is returned
    // as well, but `refreshStatus` drops it.
    if (!health.mayAnswer || stop.stop_requested())
        co_return health.detail;
    co_return co_await BrainTrial::problemOf(brain, stop);
}

DoneStepPage::DoneStepPage(AppState &app) : SetupPage(app)
{
    follow(&VoiceEnrollmentService::shared(), &VoiceEnrollmentService::profileChanged);
    connect(&m_engine, &SpeechEngineStatus::isReadyChanged, this, [this] {
        m_lacksEngine = !m_engine.isReady();
        Q_EMIT changed();
    });
    refreshStatus();
}

void DoneStepPage::refreshStatus()
{
    m_engine.refresh();
    // The answer may come after the page is gone, hence the `QPointer`. The queued call runs in
    // the application object's thread, so the page can't vanish between the test and the signal.
    const auto show = [page = QPointer(this)] {
        if (page)
            Q_EMIT page->changed();
    };
    Platform::current().microphone->lookForDevice(
        [show] { QMetaObject::invokeMethod(QCoreApplication::instance(), show, Qt::QueuedConnection); });

    m_isAskingBrain = BrillhavenSettings::llmProvider() != BrillhavenSettings::LLMProvider::AppleFoundation;
    Q_EMIT changed();
    // The same token goes to the check and to its continuation. Once it has been stopped, a late
    // answer neither ends the waiting nor replaces `m_brainProblem`.
    const std::stop_token stop = m_brainCheck.renew();
    QCoro::connect(findBrainProblem(stop), this, [this, stop](const QString &problem) {
        if (stop.stop_requested())
            return;
        m_isAskingBrain = false;
        m_brainProblem = problem;
        Q_EMIT changed();
    });
}

bool DoneStepPage::isAskingBrain() const
{
    return m_isAskingBrain;
}

QString DoneStepPage::menuKeyLine() const
{
    // On other desktops, `Keys::keepMenusClosed` keeps the menu of the Super key closed.
    const bool opensMenu = qEnvironmentVariableIsSet("WAYLAND_DISPLAY")
        && qEnvironmentVariable("XDG_CURRENT_DESKTOP").contains("KDE"_L1, Qt::CaseInsensitive);
    return opensMenu
        ? u"Better hold the Menu key. It counts as Right Super, which opens KDE's launcher when it comes up."_s
        : u"The Menu key counts as Right Super."_s;
}

QString DoneStepPage::voiceProfileLine() const
{
    const VoiceProfile &profile = VoiceEnrollmentService::shared().profile();
    return profile.isReady() ? u"Voice profile: %1 samples saved"_s.arg(profile.samples.size()) : QString();
}

QStringList DoneStepPage::missing() const
{
    QStringList lines;
    // The problem is put in brackets inside a sentence, so its own full stop is cut: "Timed out."
    // becomes "(Timed out)". With AppleFoundation the problem's text is left out.
    if (!m_brainProblem.isEmpty())
        lines << (BrillhavenSettings::llmProvider() != BrillhavenSettings::LLMProvider::AppleFoundation
                      ? u"No brain answers yet (%1): choose one, or a local server, in Settings → Brain."_s.arg(
                            m_brainProblem.endsWith(u'.') ? m_brainProblem.chopped(1) : m_brainProblem)
                      : u"No brain answers yet: choose one, or a local server, in Settings → Brain."_s);
    if (m_lacksEngine)
        lines << u"The speech engine is not ready yet: download or choose one in Settings → Type."_s;
    if (Platform::current().microphone->isKnownToBeAbsent())
        lines << u"No microphone was found: connect one to use Talk and Type."_s;
    if (qEnvironmentVariableIsSet("WAYLAND_DISPLAY"))
        lines << u"Under Wayland the Type and Talk keys are heard only while an X11 program is in front: log in to an "
                 "X11 session to use them everywhere."_s;
    return lines;
}

#include "moc_DoneStepPage.cpp"
