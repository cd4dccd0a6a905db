#include "Quota/TerminalLoginOpener.h"

#include "Platform/Children/ShellWord.h"
#include "Platform/Facilities/Opener.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Files.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

static bool writeScript(const QString &path, const QString &script)
{
    constexpr auto mode755 = QFile::Permissions::fromInt(0x7755);
    return Files::replace(path, script.toUtf8()) && QFile::setPermissions(path, mode755);
}

bool TerminalLoginOpener::open(const QString &command, const QString &slug, const QString &preface)
{
    const QString shell = loginShell();
    QStringList lines{u"#!"_s + shell};
    if (!preface.isEmpty())
        lines << u"echo "_s + ShellWord::quoted(preface);
    lines << command << u"signed_in=$?"_s << u"echo"_s
          << u"if [ $signed_in -eq 0 ]; then echo 'Done — return to Brillhaven.'"_s
          << u"else echo 'The sign-in did not finish: see above, and try it again from Brillhaven.'; fi"_s
          << u"exec "_s + ShellWord::quoted(shell);
    const QString script = lines.join(u'\n') + u'\n';

    // A login shell, since the tools and npm are often on its search path only.
    const Platform &platform = Platform::current();
    const QString path = u"%1/login/%2.command"_s.arg(platform.folders.dotFolder(), slug);
    KeyFocus::shared().beforeOpening(KeyFocus::Opening::ForRequest);
    return platform.opener->runInTerminal(
        shell, writeScript(path, script) ? QStringList{u"-l"_s, path} : QStringList{u"-l"_s, u"-c"_s, script});
}

QString TerminalLoginOpener::loginShell()
{
    const QFileInfo shell(qEnvironmentVariable("SHELL"));
    const QStringList known{u"sh"_s, u"bash"_s, u"dash"_s, u"ksh"_s, u"zsh"_s};
    return known.contains(shell.fileName()) && shell.isExecutable() ? shell.filePath() : u"/bin/bash"_s;
}
