#include "Desktop/Workspace/HostWorkspaceTools.h"

#include "Desktop/Workspace/ToolDeadline.h"
#include "Platform/Children/ChildProcess.h"
#include "Platform/Text.h"
#include "Safety/GitPatchScreen.h"
#include "Safety/GuardedGit.h"
#include "Safety/SidecarPolicy.h"

#include <QFileInfo>
#include <QStringDecoder>

using namespace Qt::StringLiterals;

constexpr qsizetype mostCharacters = 12'000;
constexpr qsizetype mostBytes = 512 << 10;

/// Empty if it is no text. A character that was cut at the end does not count against it.
static QString textOf(const QByteArray &output)
{
    QStringDecoder decoder(QStringDecoder::Utf8);
    const QString text = decoder(output);
    return decoder.hasError() ? QString() : text;
}

static QString runBash(const QString &line, const SidecarPolicy::HostArgvCommand &command, const QString &folder,
                       const std::stop_token &stop)
{
    if (!QFileInfo(command.executable).isExecutable())
        return u"FAILED: bash — %1 is not executable"_s.arg(command.executable);
    const bool isGit = command.executable == GuardedGit::program;
    const auto finished = ChildProcess::runBlocking({.program = command.executable,
                                                     .arguments = command.arguments,
                                                     .folder = folder,
                                                     .environment = command.environment,
                                                     .limit = ToolDeadline::limit,
                                                     .keptOutput = mostBytes,
                                                     .mergesErrors = !isGit},
                                                    stop);
    if (!finished && finished.error().kind == ChildProcess::Failure::TimedOut)
        return u"FAILED: bash — timed out (8s). Use a live agent window for long commands."_s;
    if (!finished)
        return u"FAILED: bash — "_s + finished.error().sentence;

    QString output = textOf(finished->output);
    if (command.patchRoot)
        output = GitPatchScreen::withoutSecrets(output, *command.patchRoot);
    if (isGit)
        output += GitPatchScreen::harmlessComplaints(QString::fromUtf8(finished->errors));
    const QString title =
        finished->exitCode == 0 ? u"OK: bash — "_s + line : u"FAILED: bash — exit %1"_s.arg(finished->exitCode);
    return title + u'\n' + Text::first(output, mostCharacters);
}

QString HostWorkspaceTools::bash(const QString &command, const QString &cwd, const QString &workspace,
                                 const std::stop_token &stop)
{
    const QString line = command.trimmed();
    if (line.isEmpty())
        return u"FAILED: bash — command required"_s;
    const bool hasWorkspace = !workspace.trimmed().isEmpty();
    const QString root = workspaceFolder(hasWorkspace ? workspace : cwd);
    const QString folder = hasWorkspace ? resolve(cwd, root) : root;
    if (!pathIsInside(realPath(folder), realPath(root)))
        return u"FAILED: bash — cwd outside workspace"_s;
    if (const auto refusal = deny(folder))
        return *refusal;
    if (!QFileInfo(folder).isDir())
        return u"FAILED: bash — there is no folder "_s + folder;

    const auto allowed = SidecarPolicy::parseHostArgv(line, folder);
    return allowed ? runBash(line, *allowed, folder, stop) : SidecarPolicy::refuseHeavyBash(line);
}
