#include "Dictation/DictationController.h"

#include "Dictation/DictationSettings.h"
#include "Dictation/DictationSurfaces.h"
#include "Platform/Platform.h"

void DictationController::showOverlay()
{
    if (isAwaitingApproval() || !m_settings->enabled())
        hideOverlay();
    else if (m_overlay)
        m_overlay->show();
}

void DictationController::hideOverlay()
{
    if (m_overlay)
        m_overlay->hide();
}

void DictationController::noteOverlayContentChanged()
{
    if (m_overlay)
        m_overlay->refresh();
}

void DictationController::keepOverlayBrieflyThenHide(Clock::Duration delay)
{
    m_linger.start(*Platform::current().clock, delay, [this] {
        if (phase() == DictationPhase::Idle && !isAwaitingApproval() && !talkPreviewActive())
            hideOverlay();
    });
}

void DictationController::setTalkPreview(const QString &text, Preview preview)
{
    const bool isActive = preview == Preview::Active;
    if (!isActive && isAwaitingApproval())
        return;
    setTalkPreviewText(text.trimmed());
    setTalkPreviewActive(isActive);

    if (isActive && !wizard().isTalkConfirmDrillActive()) {
        showOverlay();
    } else {
        if (isActive && !talkPreview().isEmpty())
            wizard().setTutorialTalkDraft(talkPreview());
        if (phase() == DictationPhase::Idle && !isAwaitingApproval()) {
            clearTalkPreview();
            hideOverlay();
        }
    }
    noteOverlayContentChanged();
}

void DictationController::clearTalkPreview()
{
    setTalkPreviewText({});
    setTalkPreviewActive(false);
}
