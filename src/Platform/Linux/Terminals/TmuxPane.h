#pragma once

#include "Platform/Children/ChildProcess.h"
#include "Platform/Linux/Terminals/TerminalRoad.h"
#include "Platform/Linux/Terminals/TerminalSeat.h"

/// The pane of tmux in which a process runs, whether a client shows it or not.
class TmuxPane : public TerminalRoad
{
public:
    /// None if the host is no tmux, or does not answer.
    static std::unique_ptr<TmuxPane> of(const TerminalSeat &seat);

    /// Makes this the current pane. Returns the process of the client that shows it; 0 if there is none.
    int select() const;
    /// The processes of the clients that show the pane now.
    QList<int> viewers() const;
    bool isActive() const { return !m_currentIn.isEmpty(); }
    bool isScrolled() const;
    void leaveMode() const;
    std::optional<TerminalScreen> screen() const;
    /// The title that the pane's process has set; the window of a client seldom shows it.
    QString title() const { return m_title; }

    TerminalDelivery::Road kind() const override { return TerminalDelivery::Road::Tmux; }
    Handover paste(const QByteArray &text, const IsReady &isReady) override;
    Handover press(TerminalKey key, const IsReady &isReady) override;

private:
    struct Client
    {
        int pid;
        QString session;
        qint64 lastUsed;
    };

    ChildProcess::Outcome run(const QStringList &arguments, const QByteArray &input = {}) const;
    Handover put(const QByteArray &bytes, const QStringList &options) const;

    QString m_program;
    QStringList m_server; ///< the options that name the server to tmux
    QString m_id;
    QString m_title;
    QList<Client> m_clients;
    QStringList m_shownIn; ///< the sessions that show the pane's window
    QStringList m_currentIn; ///< those of them in which the pane also gets the keys
    QMap<QString, QString> m_windows; ///< the window that holds the pane, in each session: sessions can share windows
};
