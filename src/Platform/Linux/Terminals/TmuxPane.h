#pragma once

#include "Platform/ChildProcess.h"
#include "Platform/Linux/Terminals/TerminalRoad.h"
#include "Platform/Linux/Terminals/TerminalSeat.h"

/// The pane of tmux in which a process runs, whether a client shows it or not.
class TmuxPane : public TerminalRoad
{
public:
    /// None if the host is no tmux, or does not answer.
    static std::unique_ptr<TmuxPane> of(const TerminalSeat &seat);

    /// Makes it the current one. Returns the process of the client that shows it; 0 if there is none.
    int select() const;

    TerminalDelivery::Road kind() const override { return TerminalDelivery::Road::Tmux; }
    Handover paste(const QByteArray &text, const IsReady &isReady) override;
    Handover pressReturn(const IsReady &isReady) override;

private:
    ChildProcess::Outcome run(const QStringList &arguments, const QByteArray &input = {}) const;
    QList<QStringList> rows(const QStringList &arguments) const;
    Handover put(const QByteArray &bytes, const QStringList &options) const;

    QString m_program;
    QStringList m_server; ///< the options that name it
    QString m_id;
    QMap<QString, QString> m_windows; ///< that hold it, by session: sessions can share windows
};
