#pragma once

#include "Platform/Linux/Terminals/TitleMark.h"

class Accessibility;
struct AccessibleElement;

/// Finds and raises the window and tab of one terminal device. Titles repeat and one process owns many windows, so the
/// tab shows a random word in its title for as long as this object lives. Waits, so never on the main thread.
class TerminalWindow
{
public:
    TerminalWindow(TerminalSeat seat, Windows &windows, Accessibility &accessibility, Terminals::Reach reach);

    // Call one of these two, once. The answer has no title.
    /// The window that is found may lie behind others.
    TerminalFront find();
    TerminalFront raise();
    /// Gives the tab its title back, and returns the window's.
    QString unmark();

    // Both tell whether the raised window shows the tab. The first looks for the word that the title has already, and
    // sets a new one only if that is gone.
    bool stillShowsTab();
    bool showsTabAfresh();

private:
    QList<DesktopWindow> hostWindows() const;
    WindowId windowInUse() const;
    WindowId windowWithWord() const;
    WindowId lookForWord(std::chrono::milliseconds limit);
    WindowId findInKonsole();
    WindowId findInKitty();
    WindowId findInTabLists(bool mayChangeUsersTab);
    bool selectTabWithWord(const AccessibleElement &list);
    WindowId tryEachTab(const AccessibleElement &list);
    WindowId bestGuess() const;
    bool activate(WindowId window);

    const TerminalSeat m_seat;
    const QList<int> m_owners;
    Windows &m_windows;
    Accessibility &m_accessibility;
    const Terminals::Reach m_reach;
    std::unique_ptr<TitleMark> m_mark;
    QString m_word;
    WindowId m_raised = 0;
};
