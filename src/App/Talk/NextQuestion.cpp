#include "App/Talk/NextQuestion.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Talk/TalkLevels.h"
#include "App/Talk/TalkState.h"
#include "Dictation/DictationController.h"
#include "Dictation/Talk/TalkTranscriber.h"
#include "Platform/Platform.h"
#include "Settings/HotkeySettings.h"
#include "Voice/Hearing/AudioCaptureService.h"

using namespace Qt::StringLiterals;

constexpr double shortestSpeech = 0.25;

static AudioCaptureService &audio()
{
    return DictationController::shared().audio();
}

NextQuestion::NextQuestion(AppState &app, TalkState &talk) : m_app(app), m_talk(talk), m_line(*app.activity())
{
    // Queued: not in the midst of the change that makes room for the question.
    connect(&talk, &TalkState::talkFlagsChanged, this, &NextQuestion::askIfDue, Qt::QueuedConnection);
}

NextQuestion::~NextQuestion()
{
    dropAll();
}

void NextQuestion::begin(TalkSurface surface)
{
    const auto failure = DictationController::shared().talk().startTalkCapture(
        {.onLevel = [this](float level) { m_talk.levels().applyMicLevel(level); },
         .onLost = [this](const QString &reason) { m_line.show(StatusHold::Importance::Listening, reason); }});
    if (failure)
        return m_app.activity()->setStatusMessage(failure->errorDescription());
    m_isHeld = true;
    m_surface = surface;
    m_line.show(StatusHold::Importance::Listening, u"Recording your question…"_s);
    Q_EMIT m_talk.talkFlagsChanged();
}

void NextQuestion::end()
{
    if (m_isHeld)
        keep();
}

void NextQuestion::discard()
{
    if (!std::exchange(m_isHeld, false))
        return;
    audio().onLevel = {};
    audio().cancel();
    m_talk.levels().applyMicLevel(0);
    showWaiting();
    Q_EMIT m_talk.talkFlagsChanged();
}

void NextQuestion::dropAll()
{
    m_life.stop();
    discard();
    const QList<Question> waiting = std::exchange(m_waiting, {});
    for (const Question &question : waiting)
        AudioCaptureService::removeRecording(question.recording);
    showWaiting();
}

QCoro::Task<> NextQuestion::keep()
{
    const std::stop_token stop = m_life.token();
    const QDateTime now = Platform::current().clock->now();
    m_isHeld = false;
    audio().onLevel = {};
    m_talk.levels().applyMicLevel(0);
    const TalkCaptureExport take = (co_await audio().stopForTalk()).value_or(TalkCaptureExport());
    if (stop.stop_requested())
        co_return AudioCaptureService::removeRecording(take.url);
    QString problem = take.interruption;
    if (problem.isEmpty() && (take.url.isEmpty() || take.seconds < shortestSpeech))
        problem = BrillhavenSettings::withHotkeys(u"Didn't catch that — hold {talk}, speak clearly, release");
    else if (problem.isEmpty() && take.isSilent())
        problem = AudioCaptureError{AudioCaptureError::Silent}.errorDescription();
    if (problem.isEmpty()) {
        m_waiting << Question{take.url, now};
    } else {
        AudioCaptureService::removeRecording(take.url);
        m_app.activity()->setStatusMessage(problem);
    }
    showWaiting();
    Q_EMIT m_talk.talkFlagsChanged();
}

void NextQuestion::showWaiting()
{
    if (m_waiting.isEmpty())
        m_line.end();
    else
        m_line.show(StatusHold::Importance::Work, u"Your question waits for its turn"_s);
}

void NextQuestion::askIfDue()
{
    if (m_waiting.isEmpty() || m_isHeld || !m_talk.isTurnOver())
        return;
    const Question question = m_waiting.takeFirst();
    showWaiting();
    m_talk.talkSurface = m_surface;
    m_talk.askRecorded(question.recording, question.saidAt);
}
