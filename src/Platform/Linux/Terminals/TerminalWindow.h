#pragma once

#include "Platform/Linux/Terminals/TitleMark.h"

class Accessibility;
struct AccessibleElement;

/// Finds and raises the window and tab of one terminal device. Titles repeat and one process owns many windows, so the
/// tab shows a random word for as long as this lives. It waits: never on the main thread.
class TerminalWindow
{
public:
    TerminalWindow(TerminalSeat seat, Windows &windows, Accessibility &accessibility, Terminals::Reach reach);

    /// Either, once. The answer has no title. What is found may lie behind others.
    TerminalFront find();
    TerminalFront raise();
    /// Gives the tab its title back, and returns the window's.
    QString unmark();

    /// Whether the raised window shows the tab. The first does without the terminal's help, if it can.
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
