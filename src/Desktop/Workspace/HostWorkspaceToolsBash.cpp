#include "Desktop/Workspace/HostWorkspaceTools.h"

#include "Desktop/Workspace/ToolDeadline.h"
#include "Platform/Children/ChildProcess.h"
#include "Platform/Platform.h"
#include "Platform/Storage/FileText.h"
#include "Platform/Text.h"
#include "Quota/TerminalLoginOpener.h"
#include "Safety/GitPatchScreen.h"
#include "Safety/GuardedGit.h"
#include "Safety/HostCommand.h"

#include <QDir>
#include <QStringDecoder>

#include <csignal>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr qsizetype mostCharacters = 12'000;
constexpr qsizetype mostBytes = 512 << 10;

/// A name or a file in another encoding spoils only its own lines. A character that was cut at the end is left out.
static QString textOf(const QByteArray &output)
{
    if (output.contains('\0')) // in UTF-16, keys and passwords would not be known as such
        return u"(this is no text)"_s;
    QStringDecoder decoder(QStringDecoder::Utf8);
    const QString text = decoder(output);
    if (!decoder.hasError())
        return text;
    QStringList lines;
    for (const QByteArray &line : output.split('\n'))
        lines << FileText::decoded(line);
    return lines.join(u'\n');
}

/// A brain that isn't told takes "git log" to begin at the last commit that it sees.
static QString beginning(const QString &output)
{
    return Text::isLongerThan(output, mostCharacters)
        ? Text::first(output, mostCharacters) + u"\n…cut off here: there is more."_s
        : output;
}

static QString end(const QString &output)
{
    return Text::isLongerThan(output, mostCharacters)
        ? u"Only the end, as there was more before it:\n…"_s + Text::last(output, mostCharacters)
        : output;
}

static MacActionResult failed(const QString &reason)
{
    return MacActionResult::failed(u"bash"_s, reason);
}

static MacActionResult runLook(const HostCommand &command, const std::stop_token &stop)
{
    if (!QFileInfo(command.executable).isExecutable())
        return failed(command.executable + " is not executable"_L1);
    const bool isGit = command.executable == GuardedGit::program;
    const auto finished = ChildProcess::runBlocking({.program = command.executable,
                                                     .arguments = command.arguments,
                                                     .folder = command.folder,
                                                     .environment = command.environment,
                                                     .limit = ToolDeadline::limit,
                                                     .keptOutput = mostBytes,
                                                     .mergesErrors = !isGit},
                                                    stop);
    if (!finished && finished.error().kind == ChildProcess::Failure::TimedOut)
        return failed(u"timed out (8s). open_terminal gives a command more time."_s);
    if (!finished)
        return failed(finished.error().sentence);

    QString output = command.withoutPasswords(textOf(finished->output));
    if (command.patchRoot)
        output = GitPatchScreen::withoutSecrets(output, *command.patchRoot);
    if (isGit)
        output += GitPatchScreen::harmlessComplaints(QString::fromUtf8(finished->errors));
    output = u'\n' + beginning(output);
    if (finished->exitCode != 0)
        return failed(u"exit %1"_s.arg(finished->exitCode) + output);
    QStringList folders = command.executable.endsWith("/mkdir"_L1) ? command.arguments : QStringList();
    folders.removeIf([](const QString &argument) { return argument.startsWith(u'-'); });
    return {.action = u"bash"_s,
            .detail = command.line + output,
            .made = folders.isEmpty() ? QString() : QDir(command.folder).filePath(folders.last())};
}

MacActionResult HostWorkspaceTools::run(const HostCommand &command, const std::stop_token &stop)
{
    if (!command.executable.isEmpty())
        return runLook(command, stop);

    // Many tools are only on the search path of an interactive shell. Without a terminal it complains at its start. Its
    // aliases would make another command of the one that the user has read: "cp -i" copies nothing without an answer.
    // Its start-up file may go to another folder, or end the shell.
    const QString program = TerminalLoginOpener::loginShell();
    const QString script =
        uR"(echo begun >&2; exec 2>&1; unalias -a; unset -f cd 2>/dev/null; \cd "$2" && eval "$1")"_s;
    const auto finished =
        ChildProcess::runBlocking({.program = program,
                                   .arguments = {u"-i"_s, u"-c"_s, script, program, command.line, command.folder},
                                   .folder = command.folder,
                                   .limit = 60s,
                                   .endSignal = SIGHUP,
                                   .keptOutput = mostBytes,
                                   .keepsEnd = true},
                                  stop);
    const QString output =
        u'\n' + end(command.withoutPasswords(textOf(finished ? finished->output : finished.error().output)));
    if (!finished && finished.error().kind == ChildProcess::Failure::TimedOut)
        return failed(u"ended after 60 s, perhaps half done. open_terminal gives a command more time."_s + output);
    if (!finished)
        return failed(finished.error().sentence);
    if (!finished->errors.contains("begun\n"))
        return failed(
            u"not run: the shell's start-up file, such as ~/.bashrc, ends the shell or puts another program in its place"_s);
    if (finished->exitCode != 0) {
        MacActionResult result = failed(u"exit %1"_s.arg(finished->exitCode) + output);
        if (finished->exitCode < 126) // else the shell says that it was not started, or was ended
            result.exitCode = finished->exitCode;
        return result;
    }
    return {.action = u"bash"_s, .detail = "Ran "_L1 + command.line + output, .isChange = command.needsYes};
}
