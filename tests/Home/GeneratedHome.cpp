#include "Home/GeneratedHome.h"

#include "Home/MadeUpTranscripts.h"
#include "Home/OpencodeWriter.h"
#include "Platform/Json.h"
#include "Platform/Linux/LinuxProcesses.h"

#include <QDir>
#include <QFileInfo>
#include <QUuid>

#include <array>
#include <cmath>
#include <csignal>

#include <fcntl.h>
#include <spawn.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace Qt::StringLiterals;
using Tool = MadeUpSession::Tool;
using Doing = MadeUpSession::Doing;

namespace {

struct Topic
{
    QStringView project, branch, title, prompt, answer;
};

constexpr Topic topics[] = {
    {u"seed-list", u"main", u"Sort by sowing month", u"Sort the list by sowing month.",
     u"Sorted. Leeks and onions now come first, winter spinach last."},
    {u"harbour.api", u"fix/retry-after", u"Honour Retry-After", u"The client ignores Retry-After. Fix it and add a test.",
     u"The delay now comes from `Retry-After`, in **seconds or as a date**.\n\n- `client.py`: new `delay_for`\n"
     u"- `test_retry.py`: four cases\n\nAll 212 tests pass."},
    {u"מחשבון-משכנתא", u"main", u"תיקון חישוב הריבית", u"למה הריבית החודשית יוצאת שלילית?",
     u"הסימן התהפך בפונקציה rate(). תיקנתי והוספתי בדיקה."},
    {u"Garden Plans", u"south-bed", u"South bed 🍅🌿", u"What grows well beside tomatoes? 🍅",
     u"Basil 🌿 and marigolds 🌼 do. The whole family 👨‍👩‍👧‍👦 can help with planting 🇳🇱."},
    {u"regional-timetable-importer-for-the-northern-ferry-lines-second-attempt",
     u"feature/import-seasonal-timetables-with-overlapping-validity-periods",
     u"Import the seasonal timetables whose periods of validity overlap, without losing the night crossings",
     u"Some crossings vanish when two timetables overlap, but only those that leave before midnight and arrive after it. "
     u"Find out why, and keep the importer's output the same for everything else.",
     u"The importer chose the timetable by the day of arrival. It now goes by the day of departure, and the 38 night "
     u"crossings are back. The fixture is tests/fixtures/overlapping_validity_periods_with_night_crossings_2026.csv."},
    {u"متجر-الكتب", u"search", u"تحسين البحث", u"اجعل البحث يتجاهل التشكيل.", u"أصبح البحث يتجاهل التشكيل في 3 ملفات."},
    {u"tide_tables", u"main", u"Faster start", u"Why does the start take four seconds?",
     u"It parsed every station at launch. Stations now load on demand: 0.3 s."},
    {u"家計簿", u"develop", u"月次レポート", u"月ごとの合計を表示してください。", u"月次レポートを追加しました。"},
    {u"lantern", u"release/2.4", u"Release notes", u"Draft the release notes for 2.4.",
     u"They are in CHANGES.md: three features and eleven fixes."},
};

// As many as share no factor with the topics and the ways of doing, so that each meets each.
constexpr Tool tools[] = {Tool::ClaudeCode, Tool::Grok,     Tool::ClaudeCode, Tool::Cursor, Tool::OpenCode,  Tool::Codex,
                          Tool::ClaudeCode, Tool::OpenGrok, Tool::Cursor,     Tool::Pi,     Tool::ClaudeCode};
constexpr Doing doings[] = {Doing::Working, Doing::Waiting, Doing::Waiting, Doing::Working, Doing::Resting};
constexpr int mostProjects = 108;

/// `cat`, reading a pipe that only it could write to.
int spawnIdle(const QString &executable, QByteArray name, const QString &folder)
{
    if (!QFileInfo::exists(executable)) {
        QDir().mkpath(QFileInfo(executable).path());
        QFile::copy(u"/bin/cat"_s, executable);
    }
    std::array<int, 2> ends{};
    if (pipe2(ends.data(), O_CLOEXEC) != 0)
        return 0;
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, ends[0], STDIN_FILENO);
    posix_spawn_file_actions_adddup2(&actions, ends[1], STDOUT_FILENO);
    posix_spawn_file_actions_adddup2(&actions, ends[1], STDERR_FILENO);
    posix_spawn_file_actions_addchdir_np(&actions, QFile::encodeName(folder).constData());
    const std::array<char *, 2> arguments{name.data(), nullptr};
    pid_t pid = 0;
    const int error = posix_spawn(&pid, QFile::encodeName(executable).constData(), &actions, nullptr, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    close(ends[0]);
    close(ends[1]);
    return error == 0 ? pid : 0;
}

} // namespace

GeneratedHome::GeneratedHome(QString home) : m_home(std::move(home)) {}

GeneratedHome::~GeneratedHome()
{
    for (const int pid : std::as_const(m_processes)) {
        if (waitpid(pid, nullptr, WNOHANG) == 0 && kill(pid, SIGKILL) == 0)
            waitpid(pid, nullptr, 0);
    }
}

QString GeneratedHome::addProject(const QString &name, const QString &branch) const
{
    const QString folder = m_home + u"/Projects/"_s + name;
    write(folder + u"/.git/HEAD"_s, "ref: refs/heads/" + branch.toUtf8() + '\n');
    write(folder + u"/.git/config"_s, "[core]\n\trepositoryformatversion = 0\n\tbare = false\n");
    QDir(folder).mkpath(u".git/objects"_s);
    QDir(folder).mkpath(u".git/refs/heads"_s);
    return folder;
}

QString GeneratedHome::add(const MadeUpSession &session)
{
    switch (session.tool) {
    case Tool::ClaudeCode: return MadeUpTranscripts::writeClaudeCode(m_home, session);
    case Tool::Cursor: return MadeUpTranscripts::writeCursor(m_home, session);
    case Tool::Grok: return MadeUpTranscripts::writeGrok(m_home + u"/.grok"_s, session);
    case Tool::OpenGrok: return MadeUpTranscripts::writeGrok(m_home + u"/.opengrok"_s, session);
    case Tool::Codex: return MadeUpTranscripts::writeCodex(m_home, session);
    case Tool::Pi: return MadeUpTranscripts::writePi(m_home, session);
    case Tool::OpenCode: break;
    }
    const QString database = m_home + u"/.local/share/opencode/opencode.db"_s;
    if (!m_opencode)
        m_opencode = std::make_unique<OpencodeWriter>(database);
    m_opencode->add(session);
    return database;
}

QString GeneratedHome::executable(Tool tool) const
{
    static const QMap<Tool, QString> places = {
        {Tool::ClaudeCode, u"/.local/share/claude/versions/2.1.358"_s},
        {Tool::Cursor, u"/.local/share/cursor-agent/versions/2026.10.14/node"_s},
        {Tool::Grok, u"/.grok/downloads/grok-linux-x86_64"_s},
        {Tool::OpenGrok, u"/.opengrok/bin/opengrok"_s},
        {Tool::OpenCode, u"/.opencode/bin/opencode"_s},
        {Tool::Codex, u"/.npm-global/lib/node_modules/@openai/codex/vendor/x86_64-unknown-linux-musl/bin/codex"_s},
        {Tool::Pi, u"/.nvm/versions/node/v24.11.0/bin/node"_s},
    };
    return m_home + places[tool];
}

int GeneratedHome::start(const MadeUpSession &session)
{
    const QString program = executable(session.tool);
    const int pid = spawnIdle(program, session.tool == Tool::Pi ? "pi"_ba : QFile::encodeName(program), session.folder);
    if (pid == 0)
        return 0;
    m_processes << pid;
    if (const auto status = LinuxProcesses().status(pid))
        listAsLive(session, pid, status->startTicks, status->startedAt);
    return pid;
}

void GeneratedHome::startBystanders(int count)
{
    for (int number = 0; number < count; ++number) {
        const QByteArray name = number % 10 == 0 ? "python3" : "daemon";
        if (const int pid = spawnIdle(m_home + u"/bin/"_s + QString::fromLatin1(name), name, m_home))
            m_processes << pid;
    }
}

void GeneratedHome::listAsLive(const MadeUpSession &session, int pid, quint64 startTicks, const QDateTime &startedAt)
{
    if (session.tool == Tool::ClaudeCode) {
        static const QMap<Doing, QString> words = {{Doing::Resting, u"idle"_s}, {Doing::Working, u"busy"_s}, {Doing::Waiting, u"waiting"_s}};
        QJsonObject entry{{"pid"_L1, pid},
                          {"sessionId"_L1, session.id},
                          {"cwd"_L1, session.folder},
                          {"startedAt"_L1, startedAt.toMSecsSinceEpoch()},
                          {"procStart"_L1, QString::number(startTicks)},
                          {"kind"_L1, "interactive"_L1},
                          {"status"_L1, words[session.doing]},
                          {"promptedAt"_L1, startedAt.toMSecsSinceEpoch()},
                          {"updatedAt"_L1, session.lastActive.toMSecsSinceEpoch()}};
        if (session.doing == Doing::Waiting)
            entry["waitingFor"_L1] = "permission prompt"_L1;
        write(m_home + u"/.claude/sessions/%1.json"_s.arg(pid), Json::text(entry, QJsonDocument::Indented));
    } else if (session.tool == Tool::Grok || session.tool == Tool::OpenGrok) {
        QJsonArray &active = m_activeGrokSessions[session.tool];
        active << QJsonObject{{"session_id"_L1, session.id},
                              {"pid"_L1, pid},
                              {"cwd"_L1, session.folder},
                              {"opened_at"_L1, startedAt.toString(Qt::ISODateWithMs)}};
        write(m_home + (session.tool == Tool::Grok ? u"/.grok"_s : u"/.opengrok"_s) + u"/active_sessions.json"_s,
              Json::text(active, QJsonDocument::Indented));
    }
}

QList<MadeUpSession> GeneratedHome::fill(const Plan &plan)
{
    QList<MadeUpSession> sessions;
    for (int number = 0; number < plan.sessions; ++number) {
        const Topic &topic = topics[number % std::size(topics)];
        const qsizetype round = number % mostProjects / std::ssize(topics);
        const QString project = topic.project.toString() + (round > 0 ? u"-%1"_s.arg(round + 1) : QString());
        const bool isLive = number < plan.live;
        const double share = double(number + 1 - plan.live) / std::max(plan.sessions - plan.live, 1);
        const qint64 age = isLive ? 0 : 120 + qint64(std::pow(share, 3) * double(plan.span.count() - 120));
        const Tool tool = tools[number % std::size(tools)];
        const QUuid uuid = QUuid::createUuidV5({}, QByteArray::number(number));
        sessions << MadeUpSession{
            .tool = tool,
            .id = tool == Tool::OpenCode ? u"ses_"_s + uuid.toString(QUuid::Id128) : uuid.toString(QUuid::WithoutBraces),
            .folder = addProject(project, topic.branch.toString()),
            .lastActive = plan.now.addSecs(-age).addMSecs(-number),
            .doing = isLive ? doings[number % std::size(doings)] : Doing::Resting,
            .title = topic.title.toString(),
            .prompt = topic.prompt.toString(),
            .answer = topic.answer.toString(),
            .bytes = plan.bytes / plan.sessions};
    }
    // Processes first: a transcript from before the start of its process is taken for an earlier session's.
    for (int number = 0; number < std::min(plan.live, plan.sessions); ++number)
        start(sessions[number]);
    std::for_each(sessions.crbegin(), sessions.crend(), [this](const MadeUpSession &session) { add(session); });
    return sessions;
}

void GeneratedHome::write(const QString &path, const QByteArray &content, const QDateTime &modified)
{
    QDir().mkpath(QFileInfo(path).path());
    QFile file(path);
    if (!file.open(QIODevice::WriteOnly) || file.write(content) != content.size() || !file.flush())
        qFatal("%s: %s", qPrintable(path), qPrintable(file.errorString()));
    if (modified.isValid())
        setModified(path, modified);
}

void GeneratedHome::setModified(const QString &path, const QDateTime &modified)
{
    const timespec time{.tv_sec = modified.toSecsSinceEpoch(), .tv_nsec = modified.time().msec() * 1'000'000L};
    const std::array times{time, time};
    utimensat(AT_FDCWD, QFile::encodeName(path).constData(), times.data(), 0);
}
