#pragma once

#include "Platform/Facilities/Windows.h"

class QWindow;

/// The desktop doesn't move the keys to an overlay, nor back from it to the user's window. This does.
class BorrowedKeys
{
public:
    BorrowedKeys(QWindow &window, Windows &windows) : m_window(window), m_windows(windows) {}
    ~BorrowedKeys();
    BorrowedKeys(const BorrowedKeys &) = delete;
    BorrowedKeys &operator=(const BorrowedKeys &) = delete;

    void take();
    void giveBack();

    /// Whoever took them last gets them once more, and later gives them back to the same window as before.
    static void takeAgain();
    bool isLatest() const;

private:
    QWindow &m_window;
    Windows &m_windows;
    WindowId m_former = 0;
};
