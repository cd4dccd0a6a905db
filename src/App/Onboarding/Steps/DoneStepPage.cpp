/*
 * Sums up the setup on its last page: what was saved, and what still keeps Talk and Type from
 * working. The constructor starts the engine and brain checks, whose results arrive later and are
 * kept in members; missing() turns these into lines, and changed() tells the page to read them
 * again.
 */
#include "App/Onboarding/Steps/DoneStepPage.h"

#include "Platform/Facilities/Microphone.h"
#include "Platform/Platform.h"
#include "Voice/Brains/ChatCompletionsClient.h"
#include "Voice/Enrollment/VoiceEnrollmentService.h"

using namespace Qt::StringLiterals;

DoneStepPage::DoneStepPage(AppState &app) : SetupPage(app)
{
    follow(&VoiceEnrollmentService::shared(), &VoiceEnrollmentService::profileChanged);
    connect(&m_engine, &SpeechEngineStatus::isReadyChanged, this, [this] {
        m_lacksEngine = !m_engine.isReady();
        Q_EMIT changed();
    });
    // Refreshed only after the connection is made, so a change reported at once is not lost.
    m_engine.refresh();
    QCoro::connect(ChatCompletionsClient::probe(m_life.token()), this,
                   [this](const ChatCompletionsClient::Health &brain) {
                       // Until the probe answers, no problem is noted and missing() says nothing
                       // about the brain.
                       if (!brain.online)
                           m_brainProblem = brain.detail;
                       Q_EMIT changed();
                   });
}

QString DoneStepPage::voiceProfileLine() const
{
    const VoiceProfile &profile = VoiceEnrollmentService::shared().profile();
    return profile.isReady() ? u"Voice profile: %1 samples saved"_s.arg(profile.samples.size()) : QString();
}

// At most one of the two brain lines appears, and the other checks add theirs independently. An
// empty list means that no check found a problem.
QStringList DoneStepPage::missing() const
{
    QStringList lines;
    // Claude counts as offline until it has answered once, also with a good key.
    if (m_brainProblem && m_onboarding.providerTested() && m_onboarding.providerID() == "claude"_L1)
        lines << u"Claude is chosen, but has not answered yet: test it in Settings → Brain → Claude."_s;
    else if (m_brainProblem)
        lines << u"No brain answers yet (%1): choose a provider or a local server in Settings → Brain."_s.arg(
            *m_brainProblem);
    if (m_lacksEngine)
        lines << u"The speech engine is not ready yet: download or choose one in Settings → Type."_s;
    // The microphone and the session type are looked up on each call, unlike the two stored
    // results above.
    if (Platform::current().microphone->isKnownToBeAbsent())
        lines << u"No microphone was found: connect one to use Talk and Type."_s;
    if (qEnvironmentVariableIsSet("WAYLAND_DISPLAY"))
        lines << u"Under Wayland the Type and Talk keys are heard only while an X11 program is in front: log in to an "
                 "X11 session to use them everywhere."_s;
    return lines;
}

#include "moc_DoneStepPage.cpp"
