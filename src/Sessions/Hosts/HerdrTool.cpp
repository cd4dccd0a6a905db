/*
 * Finds Herdr's executable and socket, runs the tool with a time limit and judges its reply. The
 * environment's explicit settings come before the usual places. Callers look up the binary first
 * and pass its path to runCLI, then hand the output to cliSucceeded.
 */
#include "Sessions/Hosts/HerdrTool.h"

#include "Platform/Children/ChildProcess.h"
#include "Platform/Json.h"
#include "Platform/Storage/Paths.h"

#include <QDir>
#include <QFileInfo>

using namespace Qt::StringLiterals;

static bool isExecutable(const QString &path)
{
    // Folders can carry the executable permission too, so the path must also be a file.
    const QFileInfo file(path);
    return file.isFile() && file.isExecutable();
}

std::optional<QString> HerdrTool::binaryPath(const QProcessEnvironment &environment, const QString &home)
{
    // An unusable choice is not an error: the search goes on with the folders below.
    if (const QString chosen = environment.value(u"HERDR_BIN_PATH"_s).trimmed(); isExecutable(chosen))
        return chosen;
    // The fixed folders come last, so PATH wins. They matter for an application started from the
    // Finder, which doesn't get the shell's PATH.
    const QStringList folders = environment.value(u"PATH"_s).split(u':', Qt::SkipEmptyParts)
        + QStringList{home + "/.cargo/bin"_L1, home + "/.local/bin"_L1, u"/opt/homebrew/bin"_s, u"/usr/local/bin"_s};
    for (const QString &folder : folders) {
        if (const QString candidate = QDir(folder).filePath(u"herdr"_s); isExecutable(candidate))
            return candidate;
    }
    return std::nullopt;
}

// Only works out the path and doesn't check that a socket exists there. Without either variable it
// is ".config/herdr/herdr.sock" in the home folder.
QString HerdrTool::socketPath(const QProcessEnvironment &environment, const QString &home)
{
    if (const QString chosen = environment.value(u"HERDR_SOCKET_PATH"_s).trimmed(); !chosen.isEmpty())
        return Paths::expandingTilde(chosen, home);
    const QString settings = environment.value(u"XDG_CONFIG_HOME"_s);
    return Paths::standardized(settings.isEmpty() ? u"~/.config"_s : settings, home) + "/herdr/herdr.sock"_L1;
}

std::optional<QByteArray> HerdrTool::runCLI(const QString &binary, const QStringList &arguments,
                                            std::chrono::milliseconds timeout)
{
    const auto ended = ChildProcess::runBlocking({.program = binary, .arguments = arguments, .limit = timeout});
    if (!ended)
        return std::nullopt;
    // A run that ends without printing anything gives empty bytes, not none.
    return ended->output.isEmpty() ? ended->errors : ended->output;
}

bool HerdrTool::cliSucceeded(const QByteArray &output)
{
    // A reply that isn't a JSON object has no keys and so counts as failed. The mere presence of
    // "error" also means failure, even beside a "result".
    const QJsonObject reply = Json::parse(output).toObject();
    const auto has = [&reply](QLatin1StringView key) { return reply.contains(key); };
    return !has("error"_L1) && (has("result"_L1) || has("type"_L1) || has("agents"_L1) || has("panes"_L1));
}
