#pragma once

#include "Platform/Linux/Terminals/TitleMark.h"

/// A tab of Konsole, which by default does not show the title that its process sets, but answers on the session bus.
class KonsoleTab : public TitleMark
{
public:
    struct Titles
    {
        QString localFormat, remoteFormat, shown;
    };

    /// Now the one that its window shows, unless that is `left` as it is. None if the host is no Konsole, or does not
    /// answer.
    static std::unique_ptr<KonsoleTab> of(const TerminalSeat &seat, WindowId left);
    /// The name of a Konsole on the session bus; empty if that process has none.
    static QString serviceOf(int pid);

    KonsoleTab(QString service, QString path, Titles before, bool isLeft);
    ~KonsoleTab() override;

    void show(const QString &word) override;

    const bool isLeft; ///< perhaps behind another

private:
    void set(const Titles &titles) const;

    const QString m_service;
    const QString m_path;
    const Titles m_before;
};
