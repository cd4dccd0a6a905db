#include "Platform/Linux/Terminals/TmuxPane.h"

#include "Platform/Linux/LinuxProcesses.h"

#include <QFileInfo>
#include <QUuid>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

std::unique_ptr<TmuxPane> TmuxPane::of(const TerminalSeat &seat)
{
    if (seat.host != TerminalSeat::Host::Tmux)
        return {};
    auto pane = std::make_unique<TmuxPane>();
    const QString server = LinuxProcesses().executable(seat.hostPid); // another version may not speak with it
    pane->m_program = QFileInfo(server).isExecutable() ? server : ChildProcess::find(u"tmux"_s);
    // "socket,server,session". A process may hide its variables; the rows below tell whether the usual server is its own.
    const QString socket = seat.variable("TMUX").section(u',', 0, -3);
    pane->m_server = socket.isEmpty() ? QStringList{u"-L"_s, u"default"_s} : QStringList{u"-S"_s, socket};

    const QString format = u"#{pane_tty} #{pane_pid} #{pane_id} #{session_id} #{window_id}"_s;
    for (const QStringList &row : pane->rows({u"list-panes"_s, u"-a"_s, u"-F"_s, format})) {
        if (row.size() == 5 && row[0] == seat.devicePath() && row[1].toInt() == seat.leader) {
            pane->m_id = row[2];
            pane->m_windows.insert(row[3], row[4]);
        }
    }
    return pane->m_id.isEmpty() ? nullptr : std::move(pane);
}

int TmuxPane::select() const
{
    QString session = m_windows.firstKey();
    int client = 0;
    qint64 lastUsed = -1;
    for (const QStringList &row :
         rows({u"list-clients"_s, u"-F"_s, u"#{client_pid} #{session_id} #{client_activity}"_s})) {
        if (row.size() == 3 && m_windows.contains(row[1]) && row[2].toLongLong() > lastUsed) {
            client = row[0].toInt();
            session = row[1];
            lastUsed = row[2].toLongLong();
        }
    }
    const auto selected = run(
        {u"select-window"_s, u"-t"_s, session + u':' + m_windows[session], u";"_s, u"select-pane"_s, u"-t"_s, m_id});
    return selected && selected->exitCode == 0 ? client : 0;
}

TerminalRoad::Handover TmuxPane::paste(const QByteArray &text, const IsReady &isReady)
{
    return isReady() ? put(text, {u"-p"_s}) : Handover();
}

TerminalRoad::Handover TmuxPane::pressReturn(const IsReady &isReady)
{
    return isReady() ? put("\r", {}) : Handover(); // not `send-keys`: synchronised panes would all get it
}

TerminalRoad::Handover TmuxPane::put(const QByteArray &bytes, const QStringList &options) const
{
    const QString buffer = "brillhaven-"_L1 + QUuid::createUuid().toString(QUuid::Id128);
    const auto pasted =
        run(QStringList{u"copy-mode"_s, u"-q"_s, u"-t"_s, m_id, u";"_s, u"load-buffer"_s, u"-b"_s, buffer, u"-"_s,
                        u";"_s, u"paste-buffer"_s, u"-d"_s, u"-b"_s, buffer, u"-t"_s, m_id}
                + options,
            bytes);
    if (pasted && pasted->exitCode == 0)
        return {Handover::All};
    if (!pasted && pasted.error().kind == ChildProcess::Failure::TimedOut)
        return {Handover::Unknown, u"tmux did not answer"_s};
    std::ignore = run({u"delete-buffer"_s, u"-b"_s, buffer});
    return {};
}

ChildProcess::Outcome TmuxPane::run(const QStringList &arguments, const QByteArray &input) const
{
    return ChildProcess::runBlocking(
        {.program = m_program, .arguments = m_server + arguments, .input = input, .limit = 2s});
}

QList<QStringList> TmuxPane::rows(const QStringList &arguments) const
{
    QList<QStringList> rows;
    if (const auto listed = run(arguments)) {
        for (const QString &line : QString::fromUtf8(listed->output).split(u'\n', Qt::SkipEmptyParts))
            rows << line.split(u' ');
    }
    return rows;
}
