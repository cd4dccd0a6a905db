/*
 * Takes one spoken phrase at a time from the microphone to the stored voice profile. `startSample`
 * opens the recording, and `finishSample` stops it, has it transcribed by the function its caller
 * passes, and adds it to the profile folder; `cancelRecording` drops it instead. The phase guards
 * this order, and the folder is read and written in the background. After a wait, members are
 * touched only if `m_life` hasn't been stopped.
 */
#include "Voice/Enrollment/VoiceEnrollmentService.h"

#include "Platform/Background.h"
#include "Platform/Platform.h"
#include "Settings/SpeechLexicon.h"
#include "Voice/Enrollment/VoiceProfileFolder.h"
#include "Voice/Hearing/AudioCaptureService.h"
#include "Voice/Persona/VessaPersonality.h"

#include <QFile>
#include <QUuid>

using namespace Qt::StringLiterals;

using Stored = Result<VoiceSample, EnrollmentError>;

static QDateTime now()
{
    return Platform::current().clock->now();
}

VoiceEnrollmentService &VoiceEnrollmentService::shared()
{
    return Platform::current().shared<VoiceEnrollmentService>();
}

VoiceEnrollmentService::VoiceEnrollmentService()
    : m_profile(VoiceProfile::empty(now())), m_audio(std::make_unique<AudioCaptureService>(Platform::current()))
{
    m_audio->onLevel = [this](float level) { setLiveLevel(level); };
}

VoiceEnrollmentService::~VoiceEnrollmentService() = default;

QStringList VoiceEnrollmentService::enrollmentPhrases()
{
    // The first phrase contains the current name, so after a change of name it counts as not yet
    // read.
    return {u"Hey "_s + VessaPersonality::currentName(), u"Open Brillhaven"_s, u"Take a quick note"_s,
            u"What's on my calendar"_s, u"Push to type please"_s};
}

QStringList VoiceEnrollmentService::remainingPhrases(const QDateTime &since) const
{
    QStringList phrases = enrollmentPhrases();
    // Samples are matched by their prompt, not by what was heard, and case is ignored: a sample
    // for "take a quick note" removes "Take a quick note".
    for (const VoiceSample &sample : profile().since(since).samples)
        phrases.removeIf([&sample](const QString &phrase) { return phrase.toLower() == sample.prompt.toLower(); });
    return phrases;
}

void VoiceEnrollmentService::load()
{
    const auto read = [folder = VoiceProfileFolder(), time = now()] { return folder.load(time); };
    // `publishChanged` stops this token, so a profile read before a change can't replace the newer
    // one.
    Background::run(this, read, [this, stop = m_load.renew()](const VoiceProfile &stored) {
        if (!stop.stop_requested())
            setProfile(stored);
    });
}

std::optional<EnrollmentError> VoiceEnrollmentService::startSample()
{
    if (phase() != Phase::Idle)
        return {};
    setLastError({});
    if (const auto started = m_audio->start({.speechLocale = u"en"_s, .voiceIsolation = true}); !started)
        return EnrollmentError{started.error().errorDescription()};
    m_recordStarted = now();
    // Set only after the microphone has started, so that a failed start leaves the service idle.
    setPhase(Phase::Recording);
    return {};
}

QCoro::Task<Stored> VoiceEnrollmentService::finishSample(QString prompt, Transcribe transcribe)
{
    if (phase() != Phase::Recording)
        co_return EnrollmentError{u"Not recording"_s};
    // Set before the first wait, so that a second `finishSample` or a `cancelRecording` in the
    // meantime is turned away.
    setPhase(Phase::Transcribing);
    const std::stop_token stop = m_life.token();
    const Stored stored = co_await storeSample(prompt, transcribe);
    if (!stop.stop_requested())
        becomeIdle();
    co_return stored;
}

QCoro::Task<Stored> VoiceEnrollmentService::storeSample(QString prompt, Transcribe transcribe)
{
    const std::stop_token stop = m_life.token();
    // Measured before the recorder is stopped, so that the time this takes isn't counted: 2500 ms
    // give 2.5.
    const double seconds = double(m_recordStarted.msecsTo(now())) / 1000;
    const auto recording = co_await m_audio->stop();
    if (!recording)
        co_return EnrollmentError{recording.error().errorDescription()};
    if (!recording->interruption.isEmpty()) {
        AudioCaptureService::removeRecording(recording->url);
        co_return EnrollmentError{recording->interruption};
    }

    std::optional<QString> heard;
    if (!stop.stop_requested())
        heard = co_await transcribe(recording->url, stop);
    // Nobody will store this recording any more, so its file is deleted here.
    if (stop.stop_requested()) {
        QFile::remove(recording->url);
        co_return EnrollmentError{u"Cancelled."_s};
    }
    // The sample is kept all the same, and this only tells the user that the phrase stands in for
    // what was heard.
    if (!heard)
        setLastError(u"Could not transcribe — using the phrase text"_s);

    const QString id = QUuid::createUuid().toString(QUuid::WithoutBraces).toUpper();
    const QString words = heard.value_or(QString()).trimmed();
    // Blank text also falls back to the prompt. The one id names both the sample and its file,
    // which ties them together.
    const VoiceSample sample{id, prompt, words.isEmpty() ? prompt : words, u"samples/%1.wav"_s.arg(id), seconds, now()};
    const auto saved = co_await Background::ResultOf(
        [folder = VoiceProfileFolder(), sample, path = recording->url] { return folder.add(sample, path); });
    if (!saved)
        co_return EnrollmentError{saved.error().sentence};
    // The sample is already on disk at this point; after a stop only the publishing is left out.
    if (!stop.stop_requested())
        publishChanged(*saved);
    co_return sample;
}

void VoiceEnrollmentService::cancelRecording()
{
    if (phase() != Phase::Recording)
        return;
    m_audio->cancel();
    becomeIdle();
}

QCoro::Task<bool> VoiceEnrollmentService::deleteAll()
{
    const std::stop_token stop = m_life.token();
    const auto deletion =
        co_await Background::ResultOf([folder = VoiceProfileFolder(), time = now()] { return folder.deleteAll(time); });
    if (!stop.stop_requested())
        publishChanged(deletion.profile);
    co_return deletion.isComplete;
}

void VoiceEnrollmentService::publishChanged(const VoiceProfile &profile)
{
    // A load still under way may have read the folder before this change, so its result is
    // discarded.
    m_load.stop();
    setProfile(profile);
    SpeechLexicon::reloadProfileAliases();
}

void VoiceEnrollmentService::becomeIdle()
{
    setPhase(Phase::Idle);
    setLiveLevel(0);
}

#include "moc_VoiceEnrollmentService.cpp"
