/*
 * Gives held talk a recorder of its own and a review by the user before the words are sent. The
 * first openRecorder builds the engine, and later presses use it again. closeRecorder and
 * dropRecording use it without a null check, so a press must have come before them.
 */
#include "App/Talk/Sessions/RivuderoSession.h"

#include "Dictation/DictationController.h"
#include "Dictation/Talk/TalkReview.h"
#include "Platform/Platform.h"
#include "Voice/Hearing/VoiceCommandEngine.h"
#include "Voice/Talk/PhraseTelemetry.h"

using namespace Qt::StringLiterals;

RivuderoSession::RivuderoSession()
    : HeldTalkSession({.name = u"Rivudero",
                       .recording = u"Hold to talk — release when done",
                       .nothingHeard = u"Didn't catch that — hold {talk} and try again"})
{
}

RivuderoSession::~RivuderoSession() = default;

void RivuderoSession::openRecorder()
{
    if (!m_stt) {
        m_stt = std::make_unique<VoiceCommandEngine>(Platform::current(), warmTalkSTT);
        m_stt->onMicLevel = [this](float level) { onMicLevel(level); };
        m_stt->onError = [this](const QString &message) { abortHold(message); };
    }
    m_stt->beginPushToTalk();
}

QCoro::Task<HeldTalkSession::Take> RivuderoSession::closeRecorder(std::stop_token /*stop*/)
{
    // Read before the release and the wait, so the reason belongs to this hold.
    const QString problem = nothingHeard();
    // The release hands out the pending recording first. It is awaited only after the engine has
    // let go of it.
    auto recording = m_stt->releaseListening();
    m_stt->clearRecording(); // the file is the turn's alone, and a newer press is safe from it
    const std::optional<QString> path = co_await recording;
    co_return path ? Take{*path} : Take{{}, problem};
}

void RivuderoSession::dropRecording()
{
    m_stt->stopCapture();
    m_stt->clearRecording();
}

// Takes the base's reading unchanged and logs it beside the raw words, so the two can be compared.
QString RivuderoSession::understood(const QString &heard) const
{
    const QString meant = HeldTalkSession::understood(heard);
    PhraseTelemetry::log({.recognized = heard, .normalized = meant, .source = u"rivudero_stt"_s});
    return meant;
}

QCoro::Task<std::optional<QString>> RivuderoSession::review(QString words, std::stop_token stop)
{
    // The session must be in review before the request, which may wait for the user as long as it
    // likes.
    beginReview(words);
    co_return co_await DictationController::shared().review().requestTalkApproval(words, stop);
}
