/*
 * Reaches a terminal inside a tmux pane by running tmux commands against the server that owns it.
 * `of` takes one snapshot of panes and clients, and `select` and `viewers` answer from that
 * without listing them again, so they know nothing of later changes. `paste` and `press` first ask
 * `isReady`, then end the pane's mode and send their bytes through `put`. `screen` captures the
 * text with its styles, which lets it drop a faint hint at the cursor.
 */
#include "Platform/Linux/Terminals/TmuxPane.h"

#include "Platform/Expression.h"
#include "Platform/Linux/LinuxProcesses.h"
#include "Platform/Text.h"

#include <QFileInfo>
#include <QUuid>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

std::unique_ptr<TmuxPane> TmuxPane::of(const TerminalSeat &seat)
{
    if (seat.host != TerminalSeat::Host::Tmux)
        return {};
    auto pane = std::make_unique<TmuxPane>();
    // The server's own program, since another version of tmux may not speak with it.
    const QString server = LinuxProcesses().executable(seat.hostPid);
    pane->m_program = QFileInfo(server).isExecutable() ? server : ChildProcess::find(u"tmux"_s);
    // TMUX is "socket,server,session". If the process hides it, the usual server is asked: if that isn't the process's
    // own, no row below fits.
    const QString socket = seat.variable("TMUX").section(u',', 0, -3);
    // The fields are counted from the end, so a comma in the path survives: "/tmp/a,b,310,0" gives
    // "/tmp/a,b".
    pane->m_server = socket.isEmpty() ? QStringList{u"-L"_s, u"default"_s} : QStringList{u"-S"_s, socket};

    // The title comes last because it may contain blanks. The two flags are joined into one field:
    // "11" is the current pane of the current window, "10" another pane of that window, "01" the
    // current pane of a window that isn't shown.
    const QString panes = u"pane #{pane_tty} #{pane_pid} #{pane_id} #{session_id} #{window_id} "
                          "#{window_active}#{pane_active} #{pane_title}"_s;
    const QString clients = u"client #{client_pid} #{session_id} #{client_activity}"_s;
    // One run lists both, and the leading word tells the rows apart. If it fails, the output is
    // empty, no row fits and the result is null.
    const auto listed =
        pane->run({u"list-panes"_s, u"-a"_s, u"-F"_s, panes, u";"_s, u"list-clients"_s, u"-F"_s, clients});
    for (const QString &line : QString::fromUtf8(listed ? listed->output : QByteArray()).split(u'\n')) {
        const QStringList row = line.split(u' ');
        if (row.size() == 4 && row[0] == "client"_L1) {
            pane->m_clients << Client{row[1].toInt(), row[2], row[3].toLongLong()};
        } else if (row.size() >= 7 && row[1] == seat.devicePath() && row[2].toInt() == seat.leader) {
            // A window shared by several sessions is listed once for each, so this can run
            // repeatedly: the id stays the same while the sessions add up.
            pane->m_id = row[3];
            pane->m_windows.insert(row[4], row[5]);
            if (row[6].startsWith(u'1'))
                pane->m_shownIn << row[4];
            if (row[6] == "11"_L1)
                pane->m_currentIn << row[4];
            pane->m_title = line.section(u' ', 7);
        }
    }
    return pane->m_id.isEmpty() ? nullptr : std::move(pane);
}

int TmuxPane::select() const
{
    // The starting value loses to any real client. If no client is attached to a fitting session,
    // the pane is still selected in the first session, and the result is 0.
    Client latest{0, m_windows.firstKey(), -1};
    for (const Client &client : m_clients) {
        if (m_windows.contains(client.session) && client.lastUsed > latest.lastUsed)
            latest = client;
    }
    if (m_currentIn.contains(latest.session))
        return latest.pid;
    // The session is named too, because a shared window can be current in one session and not in
    // another.
    const QString window = latest.session + u':' + m_windows[latest.session];
    const auto selected = run({u"select-window"_s, u"-t"_s, window, u";"_s, u"select-pane"_s, u"-t"_s, m_id});
    return selected && selected->exitCode == 0 ? latest.pid : 0;
}

QList<int> TmuxPane::viewers() const
{
    QList<int> pids;
    for (const Client &client : m_clients) {
        // The pane's window being shown is enough; the keys may go to another pane in it.
        if (m_shownIn.contains(client.session))
            pids << client.pid;
    }
    return pids;
}

bool TmuxPane::isScrolled() const
{
    const auto mode = run({u"display-message"_s, u"-p"_s, u"-t"_s, m_id, u"#{pane_in_mode}"_s});
    // A failed run counts as not scrolled.
    return mode && mode->output.trimmed().toInt() > 0;
}

void TmuxPane::leaveMode() const
{
    std::ignore = run({u"copy-mode"_s, u"-q"_s, u"-t"_s, m_id});
}

namespace {

struct Row
{
    QString text;
    // Must stay as long as `text`, since `screen` looks up the cursor's column in it.
    QList<bool> isFaint; ///< for each of its characters
};

} // namespace

/// Splits what tmux captured with its styles into rows, and notes which characters are faint. A style lasts beyond the
/// end of its row.
static QList<Row> rowsOf(const QString &styled)
{
    static const Expression piece(uR"(\x1b\[([0-9;:]*)m|\n|[^\x1b\n]+|\x1b)"); // a style "ESC[0;2m", line break or text
    QList<Row> rows(1);
    bool isFaint = false;
    for (const QRegularExpressionMatch &match : piece->globalMatch(styled)) {
        const QString text = match.captured();
        if (text == "\n"_L1) {
            rows << Row();
        } else if (text.startsWith(u'\x1b')) {
            const QStringList codes = match.captured(1).split(u';');
            // In "38;2;10;20;30" the 2 announces an RGB colour and must not be read as faint.
            if (Text::isAmong(codes[0], {u"38", u"48"}))
                continue; // a colour, whose numbers mean something else
            // "ESC[m" has one empty code and resets like 0. Resets are handled before the 2, so
            // that "0;2" ends up faint.
            if (codes.contains(u""_s) || codes.contains(u"0"_s) || codes.contains(u"22"_s))
                isFaint = false;
            if (codes.contains(u"2"_s))
                isFaint = true;
        } else {
            rows.last().text += text;
            rows.last().isFaint += QList<bool>(text.size(), isFaint);
        }
    }
    return rows;
}

std::optional<TerminalScreen> TmuxPane::screen() const
{
    // Asked in one run, so that cursor and text belong together. The first line of output is the
    // cursor, such as "5 12" for row 5, column 12; the rest is the pane.
    const auto shown = run({u"display-message"_s, u"-p"_s, u"-t"_s, m_id, u"#{cursor_y} #{cursor_x}"_s, u";"_s,
                            u"capture-pane"_s, u"-p"_s, u"-e"_s, u"-t"_s, m_id});
    if (!shown || shown->exitCode != 0)
        return std::nullopt;
    const QString output = QString::fromUtf8(shown->output);
    const QString cursor = output.section(u'\n', 0, 0);
    TerminalScreen screen{{}, cursor.section(u' ', 0, 0).toInt(), cursor.section(u' ', 1).toInt()};
    for (const Row &row : rowsOf(output.section(u'\n', 1))) {
        // The number of rows added so far is the index of this one.
        const bool isCursorHere = screen.rows.size() == screen.cursorRow;
        // The cursor covers the first letter of a hint.
        const bool hasHint = row.isFaint.value(screen.cursorColumn) || row.isFaint.value(screen.cursorColumn + 1);
        // With "> Try this", the cursor in column 2 and faint text after it, "> " remains. `value`
        // gives false past the end of a row, so `first` is reached only when the row is longer
        // than the column.
        screen.rows << (isCursorHere && hasHint ? row.text.first(screen.cursorColumn) : row.text);
    }
    return screen;
}

TerminalRoad::Handover TmuxPane::paste(const QByteArray &text, const IsReady &isReady)
{
    if (!isReady())
        return {};
    leaveMode();
    // With "-p", tmux brackets the paste if the program has asked for that, so it can tell line
    // breaks in the text from Enter.
    return put(text, {u"-p"_s});
}

TerminalRoad::Handover TmuxPane::press(TerminalKey key, const IsReady &isReady)
{
    if (!isReady())
        return {};
    leaveMode();
    return put(bytesOf(key), {}); // not `send-keys`: synchronised panes would all get it
}

TerminalRoad::Handover TmuxPane::put(const QByteArray &bytes, const QStringList &options) const
{
    // A name of its own keeps the user's buffers and other pastes intact. The bytes go in by
    // standard input, and "-d" deletes the buffer once it is pasted.
    const QString buffer = "brillhaven-"_L1 + QUuid::createUuid().toString(QUuid::Id128);
    const auto pasted = run(QStringList{u"load-buffer"_s, u"-b"_s, buffer, u"-"_s, u";"_s, u"paste-buffer"_s, u"-d"_s,
                                        u"-b"_s, buffer, u"-t"_s, m_id}
                                + options,
                            bytes);
    if (pasted && pasted->exitCode == 0)
        return {Handover::All};
    // After a timeout the bytes may or may not have arrived, so the answer must not claim either.
    if (!pasted && pasted.error().kind == ChildProcess::Failure::TimedOut)
        return {Handover::Unknown, u"tmux did not answer"_s};
    // The buffer may have been loaded although pasting failed, and "-d" would then not have
    // removed it.
    std::ignore = run({u"delete-buffer"_s, u"-b"_s, buffer});
    return {};
}

ChildProcess::Outcome TmuxPane::run(const QStringList &arguments, const QByteArray &input) const
{
    // The server's options must stand before the command.
    return ChildProcess::runBlocking(
        {.program = m_program, .arguments = m_server + arguments, .input = input, .limit = 2s});
}
