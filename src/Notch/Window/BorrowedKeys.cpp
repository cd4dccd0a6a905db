/*
 * Moves the keyboard focus to an overlay window and later back to the window that had it. All
 * borrowers share one pointer to the latest of them, so that an earlier one can't take the keys
 * from its successor.
 */
#include "Notch/Window/BorrowedKeys.h"

#include <QWindow>

#include <algorithm>
#include <utility>

/// The window that had the keys still counts as active until the desktop's notice has come.
static const BorrowedKeys *latestBorrower = nullptr;

BorrowedKeys::~BorrowedKeys()
{
    giveBack();
    if (latestBorrower == this)
        latestBorrower = nullptr;
}

void BorrowedKeys::take()
{
    const BorrowedKeys *previous = std::exchange(latestBorrower, this);
    if (m_window.isActive())
        return;
    // If no window is known to be active, the keys may be between two overlays, so the previous
    // borrower's window is taken over.
    if (const WindowId active = m_windows.active())
        m_former = active;
    else if (previous)
        m_former = previous->m_former;
    m_window.requestActivate();
}

void BorrowedKeys::takeAgain()
{
    if (latestBorrower)
        latestBorrower->m_window.requestActivate();
}

bool BorrowedKeys::isLatest() const
{
    return latestBorrower == this;
}

void BorrowedKeys::giveBack()
{
    if (!m_window.isActive() || (latestBorrower && latestBorrower != this))
        return; // the user has already gone elsewhere
    const QList<DesktopWindow> shown = m_windows.onScreen();
    const bool isFormerShown = std::ranges::find(shown, m_former, &DesktopWindow::id) != shown.end();
    // If the former window is no longer on screen, the first one listed gets the keys.
    m_windows.activate(isFormerShown ? m_former : shown.value(0).id);
}
