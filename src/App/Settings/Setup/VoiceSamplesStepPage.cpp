/*
 * Drives the setup step that records the user reading phrases aloud and shows how far the voice
 * profile has come. Recording starts and ends in the shared enrollment service, which gets the
 * current phrase and a local transcriber when a sample is finished. The busy flag and last
 * transcript live in the onboarding coordinator; phase, level, error and profile live in the
 * service, so the page itself keeps just the phrase and the phrase count. A changed profile leads
 * back to readPhrases, which picks the next phrase.
 */
#include "App/Settings/Setup/VoiceSamplesStepPage.h"

#include "App/AppState.h"
#include "App/Companion/CompanionState.h"
#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"
#include "Dictation/Services/SpeechEngines.h"
#include "Voice/Enrollment/VoiceEnrollmentService.h"

using namespace Qt::StringLiterals;

static VoiceEnrollmentService &enrollment()
{
    return VoiceEnrollmentService::shared();
}

/// Transcribes with the first local engine that is ready. System Speech hears so poorly that it would teach the lexicon
/// nonsense, so it is used only if the user has chosen it for dictation.
static QCoro::Task<std::optional<QString>> transcribeLocally(QString wavPath, std::stop_token stop)
{
    using enum TranscriptionEngine;
    // Held as a shared_ptr in the coroutine frame, so the engines stay alive across the awaits
    // below.
    const std::shared_ptr<SpeechEngines> engines = DictationController::shared().engines();
    EngineChoice choice = DictationController::shared().settings().engineChoice();
    choice.language = u"en"_s;
    QList candidates{Viridu, Parakeet, Whisper};
    // The user's engine moves to the front: with Whisper chosen the order is Whisper, Viridu,
    // Parakeet. OpenAI is not local, so it leaves the default order as it is.
    if (choice.engine != OpenAI) {
        candidates.removeOne(choice.engine);
        candidates.prepend(choice.engine);
    }

    for (const TranscriptionEngine engine : std::as_const(candidates)) {
        const ModelReadyStatus readiness = co_await engines->ensureReady(choice.with(engine));
        // Checked after the wait for readiness, so that a stop during it does not start a
        // transcription.
        if (stop.stop_requested())
            break;
        if (!readiness.isReady)
            continue;
        const Transcription heard =
            co_await engines->transcribe(choice.with(engine), wavPath, DictationMode::Transcribe, stop);
        if (heard)
            co_return *heard;
        // The first ready engine has the last word, and its failure does not lead on to the next
        // one. Empty output becomes an empty string, meaning nothing was heard, while nullopt
        // means there is no transcript at all.
        co_return heard.error().kind == SpeechError::EmptyOutput ? std::optional(QString()) : std::nullopt;
    }
    co_return std::nullopt;
}

VoiceSamplesStepPage::VoiceSamplesStepPage(AppState &app) : SetupPage(app)
{
    follow(&enrollment(), &VoiceEnrollmentService::phaseChanged, &VoiceEnrollmentService::lastErrorChanged);
    connect(&enrollment(), &VoiceEnrollmentService::liveLevelChanged, this, &VoiceSamplesStepPage::levelChanged);
    // readPhrases also emits changed, so the counter and the readiness are refreshed along with
    // the phrase.
    connect(&enrollment(), &VoiceEnrollmentService::profileChanged, this, &VoiceSamplesStepPage::readPhrases);
    connect(app.companion(), &CompanionState::companionNameChanged, this, &VoiceSamplesStepPage::readPhrases);
    readPhrases();
}

VoiceProfile VoiceSamplesStepPage::countedProfile() const
{
    // Counts just the samples taken since the coordinator's starting point, so older ones do not
    // make the step ready.
    return enrollment().profile().since(m_onboarding.voiceSamplesSince());
}

QString VoiceSamplesStepPage::counterLine() const
{
    return u"Samples: %1 / %2"_s.arg(countedProfile().samples.size()).arg(m_phraseCount);
}

bool VoiceSamplesStepPage::isReady() const
{
    return countedProfile().isReady();
}

QString VoiceSamplesStepPage::phrase() const
{
    return m_phrase;
}

bool VoiceSamplesStepPage::isRecording() const
{
    return enrollment().phase() == VoiceEnrollmentService::Phase::Recording;
}

bool VoiceSamplesStepPage::isSaving() const
{
    return m_onboarding.enrollmentBusy();
}

QString VoiceSamplesStepPage::savedTranscript() const
{
    return m_onboarding.lastEnrollmentTranscript();
}

QString VoiceSamplesStepPage::error() const
{
    return enrollment().lastError().value_or(QString());
}

float VoiceSamplesStepPage::level() const
{
    return enrollment().liveLevel();
}

void VoiceSamplesStepPage::record()
{
    if (const auto failure = enrollment().startSample())
        enrollment().setLastError(failure->sentence);
}

void VoiceSamplesStepPage::stopEnrollment()
{
    if (isSaving())
        return;
    // Set before the task starts, so that a second stop returns above. The callback clears it
    // after success and failure alike; otherwise no later sample could be finished.
    m_onboarding.setEnrollmentBusy(true);
    // Answers to the coordinator, since the user may have left the step by then.
    QCoro::connect(enrollment().finishSample(m_phrase, transcribeLocally), &m_onboarding,
                   [onboarding = &m_onboarding](const Result<VoiceSample, EnrollmentError> &sample) {
                       if (sample)
                           onboarding->setLastEnrollmentTranscript(sample->transcript);
                       else
                           enrollment().setLastError(sample.error().sentence);
                       onboarding->setEnrollmentBusy(false);
                   });
}

void VoiceSamplesStepPage::readPhrases()
{
    const QStringList phrases = VoiceEnrollmentService::enrollmentPhrases();
    m_phraseCount = phrases.size();
    // Once no phrase remains, the first one is offered again. The phrase list must not be empty,
    // because first() is evaluated even when its result is not used.
    m_phrase = enrollment().remainingPhrases(m_onboarding.voiceSamplesSince()).value(0, phrases.first());
    Q_EMIT changed();
}

#include "moc_VoiceSamplesStepPage.cpp"
