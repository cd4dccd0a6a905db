#include "Safety/GuardedGit.h"

#include "Platform/Storage/RemoteFolders.h"
#include "Platform/Text.h"

#include <QUuid>

using namespace Qt::StringLiterals;

constexpr qsizetype longestListing = 64 << 10;

static QStringList gitSafetyArgs()
{
    QStringList arguments;
    for (const QStringView setting : std::initializer_list<QStringView>{u"core.fsmonitor=",
                                                                        u"core.quotePath=false",
                                                                        u"core.hooksPath=/dev/null",
                                                                        u"core.sshCommand=",
                                                                        u"protocol.allow=never",
                                                                        u"core.pager=",
                                                                        u"sequence.editor=",
                                                                        u"core.editor=",
                                                                        u"credential.helper=",
                                                                        u"log.showSignature=false",
                                                                        u"gpg.program=",
                                                                        u"gpg.openpgp.program=",
                                                                        u"gpg.x509.program=",
                                                                        u"gpg.ssh.program=",
                                                                        u"gpg.ssh.allowedSignersFile=",
                                                                        u"status.submoduleSummary=false",
                                                                        u"diff.submodule=short",
                                                                        u"alias.status=",
                                                                        u"alias.diff=",
                                                                        u"alias.log=",
                                                                        u"alias.show=",
                                                                        u"alias.branch=",
                                                                        u"alias.rev-parse="})
        arguments << u"-c"_s << setting.toString();
    return arguments;
}

/// A submodule has drivers of its own, so none is entered: only its commit is compared.
static QStringList injectedFlags(const QString &subcommand)
{
    if (subcommand == "status"_L1)
        return {u"--ignore-submodules=dirty"_s};
    if (Text::isAmong(subcommand, {u"diff", u"log", u"show"}))
        return {u"--no-ext-diff"_s, u"--no-textconv"_s, u"--ignore-submodules=dirty"_s};
    return {};
}

/// Git lists section and name in lower case.
static bool isDriverKey(const QString &key)
{
    const QString section = key.section(u'.', 0, 0);
    const QString name = key.section(u'.', -1);
    return key == "diff.external"_L1 || (section == "diff"_L1 && Text::isAmong(name, {u"textconv", u"command"}))
        || (section == "filter"_L1 && Text::isAmong(name, {u"clean", u"smudge", u"process"}))
        || (section == "merge"_L1 && name == "driver"_L1);
}

GuardedGit::GuardedGit(QString folder, QProcessEnvironment environment)
    : m_folder(std::move(folder)), m_environment(std::move(environment))
{
    // A partial clone would fetch what it lacks. Git versions that don't know the first variable still ask whether the
    // protocol is allowed: only one is, whose name no repository can foresee. An empty list would allow a protocol
    // without a name.
    m_environment.insert(u"GIT_NO_LAZY_FETCH"_s, u"1"_s);
    m_environment.insert(u"GIT_ALLOW_PROTOCOL"_s, QUuid::createUuid().toString(QUuid::Id128));
    m_environment.insert(u"GIT_OPTIONAL_LOCKS"_s, u"0"_s);
}

std::optional<GuardedGit> GuardedGit::in(const QString &folder, const QProcessEnvironment &environment,
                                         std::chrono::milliseconds probeLimit, const std::stop_token &stop)
{
    GuardedGit git(folder, environment);
    if (folder.isEmpty())
        return git;
    if (!RemoteFolders::answer(folder))
        return std::nullopt;

    // Only git itself knows all the files and spellings that its settings can come from.
    ChildProcess::Command probe =
        git.command({u"config"_s, u"-z"_s, u"--name-only"_s, u"--get-regexp"_s, uR"(^(diff|filter|merge)\.)"_s});
    probe.arguments = QStringList{u"-c"_s, u"alias.config="_s} + probe.arguments;
    probe.limit = probeLimit;
    probe.keptOutput = longestListing;
    const auto listed = ChildProcess::runBlocking(probe, stop);
    constexpr int nothingFound = 1;
    if (!listed || listed->exitCode > nothingFound || listed->output.size() >= longestListing)
        return std::nullopt;

    QStringList settings;
    for (const QByteArray &bytes : listed->output.split('\0')) {
        const QString key = QString::fromUtf8(bytes);
        if (!isDriverKey(key))
            continue;
        // Git cuts a "-c" at its first "=", and bytes that are no text would not come back to it as they are.
        if (key.contains(u'=') || key.toLocal8Bit() != bytes)
            return std::nullopt;
        settings << key + u'=';
        if (key.startsWith("filter."_L1))
            settings << key.section(u'.', 0, -2) + ".required=false"_L1;
    }
    settings.removeDuplicates();
    for (const QString &setting : std::as_const(settings))
        git.m_driverDisables << u"-c"_s << setting;
    return git;
}

ChildProcess::Command GuardedGit::command(const QStringList &words) const
{
    const QString subcommand = words.value(0).toLower();
    return {.program = program.toString(),
            .arguments =
                gitSafetyArgs() + m_driverDisables + QStringList{subcommand} + injectedFlags(subcommand) + words.mid(1),
            .folder = m_folder,
            .environment = m_environment};
}
