#include "Notch/Window/PanelKeys.h"

#include "App/Island/IslandState.h"

#include <QQuickWindow>

PanelKeys::PanelKeys(QQuickWindow &window, const IslandState &island, Windows &windows)
    : m_keys(window, windows), m_island(island)
{
    window.installEventFilter(this);
    for (const auto changed :
         {&IslandState::surfaceChanged, &IslandState::showSettingsChanged, &IslandState::showModelPickerChanged})
        connect(&island, changed, this, &PanelKeys::update, Qt::QueuedConnection);
    update();
}

bool PanelKeys::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::FocusOut) {
        m_wasClicked = false;
    } else if (event->type() == QEvent::MouseButtonPress) {
        m_wasClicked = true;
        if (m_wantsKeys)
            m_keys.take();
        QMetaObject::invokeMethod(this, &PanelKeys::update, Qt::QueuedConnection);
    }
    return false;
}

void PanelKeys::takeAgain()
{
    if (m_keys.isLatest() && !m_island.isExpanded())
        return;
    if (m_keys.isLatest())
        m_wantsKeys = m_wasClicked = true; // as if they had never been elsewhere
    BorrowedKeys::takeAgain();
}

void PanelKeys::update()
{
    if (!m_island.isExpanded())
        m_wasClicked = false;
    const bool wasCalled = m_island.holdExpandedUntilEngaged && !m_island.hasOpenedByItself;
    const bool wantsKeys = m_island.showSettings() || m_island.showModelPicker() || wasCalled || m_wasClicked;
    if (std::exchange(m_wantsKeys, wantsKeys) == wantsKeys)
        return;
    if (wantsKeys)
        m_keys.take();
    else
        m_keys.giveBack();
}
