#pragma once

#include "Platform/Linux/Terminals/TitleMark.h"

/// A tab of Konsole. By default Konsole does not show the title that a process sets, but it takes one over the session
/// bus.
class KonsoleTab : public TitleMark
{
public:
    struct Titles
    {
        QString localFormat, remoteFormat, shown;
    };

    /// The tab of this seat, which its window then shows, unless the window is `left`: that one stays as it is. None if
    /// the host is no Konsole, or does not answer.
    static std::unique_ptr<KonsoleTab> of(const TerminalSeat &seat, WindowId left);
    /// The name of a Konsole on the session bus; empty if that process has none.
    static QString serviceOf(int pid);

    KonsoleTab(QString service, QString path, Titles before, bool isLeft);
    ~KonsoleTab() override;

    void show(const QString &word) override;

    const bool isLeft; ///< the window was left as it is, and may show another tab

private:
    void set(const Titles &titles) const;

    const QString m_service;
    const QString m_path;
    const Titles m_before;
};
