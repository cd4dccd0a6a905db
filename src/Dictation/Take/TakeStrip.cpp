#include "Dictation/Take/TakeStrip.h"

#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"
#include "Dictation/Take/DictationTake.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

bool TakeStrip::isInView() const
{
    const DictationTake *held = m_dictation.heldTake();
    return !held || &held->strip() == this;
}

void TakeStrip::say(const QString &status)
{
    if (isInView())
        m_dictation.setStatusText(status);
}

void TakeStrip::preview(const QString &text)
{
    if (isInView())
        m_dictation.setLivePreview(m_isSecret && !text.isEmpty() ? u"••••"_s : text);
}

void TakeStrip::show()
{
    if (isInView() && m_dictation.settings().showLiveOverlay())
        m_dictation.showOverlay();
}

void TakeStrip::end(const QString &status, Clock::Duration linger)
{
    if (!m_gap.isEmpty()) {
        if (isInView())
            m_dictation.showOverlay();
        return fail({.status = m_gap, .line = m_gap + ": words may be missing"_L1, .detail = m_gap, .linger = 4s});
    }
    if (!isInView())
        return;
    m_dictation.setStatusText(status);
    m_dictation.setErrorMessage({});
    m_dictation.keepOverlayBrieflyThenHide(linger);
}

void TakeStrip::endUnseen(const QString &status)
{
    if (isInView())
        m_dictation.hideOverlay();
    end(status, 1200ms);
}

void TakeStrip::fail(const Problem &problem)
{
    if (isInView())
        m_dictation.showProblem(problem);
    if (m_dictation.takesUnderWay() > 1)
        m_dictation.keepProblem(problem);
}
