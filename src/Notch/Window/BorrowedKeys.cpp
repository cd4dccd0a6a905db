#include "Notch/Window/BorrowedKeys.h"

#include <QWindow>

#include <algorithm>

void BorrowedKeys::take()
{
    if (m_window.isActive())
        return;
    if (const WindowId active = m_windows.active())
        m_former = active;
    m_window.requestActivate();
}

void BorrowedKeys::giveBack()
{
    if (!m_window.isActive())
        return; // the user has already gone elsewhere
    const QList<DesktopWindow> shown = m_windows.onScreen();
    const bool isFormerShown = std::ranges::find(shown, m_former, &DesktopWindow::id) != shown.end();
    m_windows.activate(isFormerShown ? m_former : shown.value(0).id);
}
