#include "Dictation/Talk/TalkReview.h"

#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"
#include "Dictation/DictationSurfaces.h"
#include "Dictation/Talk/DictationLearning.h"
#include "Dictation/Text/DictionaryStore.h"
#include "Dictation/Text/TranscriptFormatter.h"
#include "Platform/Facilities/Keys.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"
#include "Settings/HotkeySettings.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

TalkReview::~TalkReview()
{
    if (m_approval)
        m_approval->fulfil(std::nullopt);
}

QCoro::Task<std::optional<QString>> TalkReview::requestTalkApproval(QString transcript, std::stop_token stop)
{
    const QString text = cleaned(transcript);
    if (text.isEmpty() || stop.stop_requested())
        co_return std::nullopt;
    if (m_dictation.hooks().shouldSkipTalkConfirm()) {
        m_dictation.hooks().onTalkApprovalPresented();
        co_return co_await m_dictation.hud().presentTalkReview(text, stop);
    }
    const DictationSettings &settings = m_dictation.settings();
    if (!DictationLearning::shouldConfirmTalk(
            text, {settings.confirmTalkBeforeSend(), settings.cleanupEnabled(), settings.softSkipTalkConfirm()}))
        co_return text;

    if (m_approval)
        close(std::nullopt);
    const Approval approval = m_approval.emplace();
    const std::stop_token life = m_life.token();
    enterTalkApproval(text);
    const auto answer = co_await approval.wait(stop);
    if (!life.stop_requested() && m_approval == approval)
        cancelApproval();
    co_return answer.value_or(std::nullopt);
}

QString TalkReview::cleaned(const QString &transcript) const
{
    QString text = transcript.trimmed();
    if (m_dictation.settings().cleanupEnabled() && m_dictation.settings().stripLightFillers())
        text = TranscriptFormatter::restripCoreFillers(text);
    return DictionaryStore::shared().apply(text).trimmed();
}

void TalkReview::enterTalkApproval(const QString &text)
{
    m_dictation.setApprovalDraft(text);
    m_dictation.setIsAwaitingApproval(true);
    m_dictation.setLivePreview(text);
    m_dictation.setTalkPreviewText(text);
    m_dictation.setTalkPreviewActive(true);
    m_dictation.setStatusText({});
    m_dictation.hideOverlay();
    Keys &keys = *Platform::current().keys;
    m_keyMonitor = connect(&keys, &Keys::keyEvent, this, &TalkReview::handleKey);
    keys.keep(this, {Key::enter, Key::keypadEnter, Key::escape}); // else a shell behind it would run its line
    m_isUserElsewhere = false;
    m_dictation.noteOverlayContentChanged();
    m_dictation.hooks().onTalkApprovalPresented();
}

void TalkReview::handleKey(KeyEvent &event)
{
    if (event.kind != KeyEvent::Kind::KeyDown || (event.flags & (Modifier::command | Modifier::control)))
        return;
    const bool isInField = KeyFocus::shared().field();
    const bool beginsLine = isInField && (event.flags & Modifier::shift);
    const bool isReturn = Key::isReturn(event.keyCode);
    const bool isAnswer = event.isEscape() || (isReturn && !beginsLine);
    if (!isInField) {
        // A user who goes on writing in another program means that one with Return, too.
        if (!isAnswer && !KeyCombination{event.keyCode, event.flags}.isSpare()) {
            m_isUserElsewhere = true;
            Platform::current().keys->keep(this, {});
        }
        if (m_isUserElsewhere)
            return;
    }
    if (!isAnswer)
        return;
    event.isSwallowed = true;
    if (event.isEscape())
        cancelApproval();
    else
        confirmApproval();
}

void TalkReview::confirmApproval()
{
    if (!m_approval)
        return;
    const QString draft = m_dictation.approvalDraft().trimmed();
    if (draft.isEmpty())
        return m_dictation.setStatusText(u"Empty — type something or esc"_s);
    m_dictation.setStatusText(u"Sending…"_s);
    m_dictation.setLivePreview(draft);
    close(draft);
}

void TalkReview::cancelApproval()
{
    if (!m_approval)
        return;
    m_dictation.setStatusText(BrillhavenSettings::withHotkeys(u"Cancelled — hold {talk} to talk"));
    m_dictation.setLivePreview({});
    close(std::nullopt);
    m_dictation.keepOverlayBrieflyThenHide(800ms);
}

void TalkReview::close(const std::optional<QString> &answer)
{
    const std::optional<Approval> approval = std::exchange(m_approval, std::nullopt);
    disconnect(m_keyMonitor);
    Platform::current().keys->keep(this, {});
    m_dictation.setIsAwaitingApproval(false);
    m_dictation.setApprovalDraft({});
    m_dictation.hideOverlay();
    m_dictation.clearTalkPreview();
    if (approval)
        approval->fulfil(answer);
}
