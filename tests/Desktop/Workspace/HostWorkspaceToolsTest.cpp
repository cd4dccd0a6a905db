#include "Desktop/Workspace/HostWorkspaceTools.h"

#include "Desktop/Workspace/WorkspaceGrep.h"
#include "Safety/SecretText.h"

#include "TestWorkspace.h"

#include <csignal>
#include <ctime>
#include <thread>

#include <sys/resource.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

using WorkspaceTools = WorkspaceTest;

TEST_F(WorkspaceTools, noWayLeadsToASecret)
{
    prepare(uR"(
        mkdir -p ~/.aws/sub ~/dotfiles/ssh ~/settings ~/data/Brillhaven ./-d
        for file in ~/.aws/config ~/dotfiles/ssh/config ~/settings/secrets.json ~/data/Brillhaven/a .env id_rsa; do
            echo SECRET > "$file"
        done
        ln -s dotfiles/ssh ~/.ssh
        ln -s ~/.aws/config notes; ln -s ~/.aws/config 'blank '; ln -s ~/.aws/config ./-n
        ln -s ~/.aws/sub deep; ln -s ~/.aws/new dangling; ln -s circle circle
        ln -s /proc/self/environ mine; ln -s /proc/self/cwd/notes theirs)"_s);
    const QStringList ways{u"notes"_s,        u"blank /"_s,           u"-n"_s,        u"-d/../.env"_s, u"deep/../config"_s,
                           u"mine"_s,         u"theirs"_s,            u"circle"_s,    u"../.ssh/config"_s,
                           u"../dotfiles/ssh/config"_s, u"../settings/secrets.json"_s, u"../data/Brillhaven/a"_s,
                           u"id_rsa\0.md"_s,  u"/proc/self/environ"_s, u"/dev/zero"_s};
    for (const QString &way : ways) {
        SCOPED_TRACE(way.toStdString());
        EXPECT_TRUE(call(u"read"_s, {{u"path"_s, way}}).startsWith("FAILED: "_L1));
        EXPECT_TRUE(bash("head -- "_L1 + way).startsWith("FAILED: "_L1));
        EXPECT_FALSE(call(u"grep"_s, {{u"path"_s, way}, {u"pattern"_s, u"."_s}}).contains("hit(s)"_L1));
    }
    EXPECT_TRUE(call("find", R"({"pattern": "secret", "path": "~"})").startsWith(u"OK: grep — no matches for secret under "_s + home));
    EXPECT_EQ(call("write", R"({"path": "dangling", "content": "a"})"), u"FAILED: write_file — blocked path %1/.aws/new"_s.arg(home));
    const QString listed = call("ls", "{}");
    EXPECT_TRUE(listed.contains("id_rsa"_L1) && listed.endsWith(u"):\n  📁 -d/\n  · circle  (0b)"_s)) << listed.toStdString();
}

TEST_F(WorkspaceTools, readsAWindowOfLines)
{
    prepare(uR"(printf 'a\nb\nc\n' > three; printf 'caf\351 2 \200' > latin; printf 'k\0e\0y\0' > wide; mkfifo pipe; yes é | tr -d '\n' | head -c 3000000 > long)"_s);
    const std::pair<const char *, QString> cases[] = {
        {R"({"path": "three", "offset": 0})", u"OK: read_file — %1/three lines 1–4\na\nb\nc\n"_s},
        {R"({"path": "three", "offset": "2", "limit": 0})", u"OK: read_file — %1/three lines 2–2 (there are more)\nb"_s},
        {R"({"path": "three", "offset": 9.0})", u"OK: read_file — %1/three lines 9–8\n"_s},
        {R"({"path": "latin"})", u"OK: read_file — %1/latin lines 1–1\ncafé 2 €"_s},
        {R"({"path": "long"})", u"OK: read_file — %1/long lines 1–1\n"_s + QString(20'000, u'é') + u"\n…truncated"_s},
        {R"({"path": "wide"})", u"FAILED: read_file — %1/wide is no text, or in UTF-16"_s},
        {R"({"path": "pipe"})", u"FAILED: read_file — cannot read %1/pipe"_s},
        {R"({"path": "."})", u"FAILED: read_file — cannot read %1"_s},
    };
    for (const auto &[args, result] : cases)
        EXPECT_EQ(call("READ_FILE", args), result.arg(project)) << args;
    EXPECT_EQ(call("read", R"({"path": 3})"), u"FAILED: read_file — path required"_s);
}

TEST_F(WorkspaceTools, writesNoTextAsADocument)
{
    prepare(uR"(printf '{\\rtf1 Sow the leeks}' > plan.doc)"_s);
    for (const char *file : {"plan.doc", "new.docx"})
        EXPECT_TRUE(call(u"write_file"_s, {{u"path"_s, QString::fromUtf8(file)}, {u"content"_s, u"a"_s}}).startsWith("FAILED: "_L1));
    EXPECT_FALSE(QFileInfo::exists(project + "/new.docx"_L1));
}

TEST_F(WorkspaceTools, keepsWhatItReplacesUnlessGitHasIt)
{
    prepare(uR"(git init -q; echo old | tee novel committed changed settings >/dev/null; git add committed changed settings
                git -c user.name=a -c user.email=a@example.org commit -qm a; echo new | tee changed settings
                git update-index --skip-worktree settings; git config status.showUntrackedFiles no)"_s);
    const struct
    {
        const char *file, *content;
        QByteArray kept;
    } cases[] = {
        {"novel", "1", "old\n"}, {"novel", "1", {}}, {"novel", "2", "1\n"},
        {"committed", "1", {}},      {"changed", "1", "new\n"}, {"settings", "1", "new\n"},
    };
    for (const auto &[file, content, kept] : cases) {
        call(u"read"_s, {{u"path"_s, QString::fromUtf8(file)}});
        const QString result = call("write", R"({"path": ")" + QByteArray(file) + R"(", "content": ")" + content + "\"}");
        QFile copy(result.section(u" The old file is kept as "_s, 1));
        EXPECT_EQ(copy.open(QIODevice::ReadOnly) ? copy.readAll() : QByteArray(), kept) << result.toStdString();
    }
    EXPECT_EQ(QDir(project).entryList(QDir::Files), QStringList({u"changed"_s, u"committed"_s, u"novel"_s, u"settings"_s}));
}

TEST_F(WorkspaceTools, writesWithoutLosingWhatWasThere)
{
    prepare(u"echo old > script; chmod +x script; ln -s script link; mkfifo pipe"_s);
    for (const auto &[tool, args] : {std::pair("edit", R"({"path": "script", "old_string": "a", "new_string": "b"})"),
                                     {"write", R"({"path": "script", "content": 1})"},
                                     {"write", R"({"path": "script", "content": "a", "__bh_recovered": true})"},
                                     {"write", R"({"path": "script/below", "content": "a"})"},
                                     {"write", R"({"path": "pipe", "content": "a", "append": true})"}})
        EXPECT_TRUE(call(tool, args).startsWith(u"FAILED: write_file — "_s)) << args;
    EXPECT_TRUE(call(u"write"_s, {{u"path"_s, u"script"_s}, {u"content"_s, QString(200'001, u'a')}})
                    .contains("too large for the notch (200001 chars)"_L1));
    EXPECT_EQ(contentOf("script"), "old\n");

    call("read", R"({"path": "script"})");
    EXPECT_TRUE(call("write_file", R"({"path": "link", "content": "é", "append": "yes"})")
                    .startsWith(u"OK: write_file — %1/link (1 chars). The old file is kept as /"_s.arg(project)));
    call("write", R"({"path": "script", "content": "+", "append": "1"})");
    EXPECT_EQ(contentOf("script"), "é\n+");
    EXPECT_TRUE(QFileInfo(project + "/script"_L1).isExecutable());

    call("write", R"({"path": "new/folder/empty"})");
    EXPECT_EQ(contentOf("new/folder/empty"), "");
}

TEST_F(WorkspaceTools, replacesOnlyWhatHasBeenReadAsItStands)
{
    prepare(u"echo milk > list; seq 900 > long; yes $(printf %0150d 7) | head -300 > wide"_s);
    const auto replace = [this](const char *file = "list") {
        const QString result = call(u"write"_s, {{u"path"_s, QString::fromUtf8(file)}, {u"content"_s, u"milk, peas\n"_s}});
        EXPECT_EQ(result.startsWith("OK: "_L1), !result.contains("was left as it is, as not all that it holds has been read"_L1));
        return result.startsWith("OK: "_L1);
    };
    EXPECT_FALSE(replace()) << "the user may have forgotten it";
    call("read_file", R"({"path": "list"})");
    prepare(u"echo tea >> list"_s);
    for (int attempt = 0; attempt < 2; ++attempt)
        EXPECT_FALSE(replace());
    call("read_file", R"({"path": "list"})");
    EXPECT_TRUE(replace());
    EXPECT_TRUE(replace()) << "it knows what it has written";
    const QJsonObject other{{u"path"_s, u"list"_s}, {u"content"_s, u"tea\n"_s}};
    EXPECT_EQ(HostWorkspaceTools::execute(u"write_file"_s, other, project, std::stop_source().get_token()).status, MacActionResult::Status::Failed)
        << "the next request is only told that it was read";
    call("write", R"({"path": "list", "content": "tea\n", "append": true})"); // by another request than the next
    EXPECT_FALSE(replace());
    EXPECT_EQ(contentOf("list"), "milk, peas\ntea\n");

    for (const char *file : {"long", "wide"}) {
        int readings = 0;
        for (QString next = u"1"_s; !next.isEmpty(); ++readings) {
            EXPECT_FALSE(replace(file)) << next.toStdString();
            const QString read = call(u"read_file"_s, {{u"path"_s, QString::fromUtf8(file)}, {u"offset"_s, next}});
            const QString last = read.section(u'\n', 0, 0).section(u'–', 1);
            next = last.contains("there are more"_L1) ? QString::number(last.section(u' ', 0, 0).toInt() + 1) : QString();
        }
        EXPECT_EQ(readings, 3);
        EXPECT_TRUE(replace(file));
    }
}

TEST_F(WorkspaceTools, whatItWritesHasTheFormOfTheOldFile)
{
    const struct
    {
        QByteArray old;
        QString content;
        bool append;
        QByteArray now;
    } cases[] = {
        {"a\r\nb\r\n", u"c\n"_s, true, "a\r\nb\r\nc\r\n"},
        {"a\r\nb\r\n", u"a\nc\r\n"_s, false, "a\r\nc\r\n"},
        {"#!/bin/sh\r\n", u"#!/bin/sh\n"_s, false, "#!/bin/sh\n"}, // a script runs only with plain line ends
        {"Stra\xDF" "e\n", u"Köln\n"_s, true, "Stra\xDF" "e\nK\xF6ln\n"},
        {"Stra\xDF" "e\n", u"5 €\n"_s, true, "Stra\xDF" "e\n5 \x80\n"}, // as Windows writes it
        {"Stra\xDF" "e\n", u"5 ₽\n"_s, true, "Stra\xDF" "e\n"}, // it has no "₽"
        {"Stra\xDF" "e\n", u"5 ₽\n"_s, false, "5 \xE2\x82\xBD\n"},
        {"\xEF\xBB\xBF" "a\n", u"b\n"_s, false, "\xEF\xBB\xBF" "b\n"},
        {QByteArray("\xFF\xFE" "a\0\n\0", 6), u"b\n"_s, true, QByteArray("\xFF\xFE" "a\0\n\0", 6)},
        {QByteArray("\x89PNG\r\n\0", 7), u"b\n"_s, false, QByteArray("\x89PNG\r\n\0", 7)},
        {"eggs", u"milk\n"_s, true, "eggs\nmilk\n"},
        {"eggs", u"milk"_s, true, "eggs\nmilk"},
        {"eggs", u", milk"_s, true, "eggs, milk"},
        {"eggs\n", u"milk"_s, false, "milk\n"},
        {"port: 80\r\nkey: ghp_0123456789abcdef\r\n", SecretText::marked(u"port: 8080\nkey: ghp_0123456789abcdef"_s), false,
         "port: 8080\r\nkey: ghp_0123456789abcdef\r\n"},
    };
    for (const auto &each : cases) {
        const auto &[old, content, append, now] = each;
        const QString file = QString::number(&each - cases);
        ASSERT_TRUE(Files::replace(project + u'/' + file, old));
        call(u"read"_s, {{u"path"_s, file}});
        const QString result = call(u"write"_s, {{u"path"_s, file}, {u"content"_s, content}, {u"append"_s, append}});
        EXPECT_EQ(contentOf(qPrintable(file)), now) << result.toStdString();
        EXPECT_EQ(result.startsWith("OK:"_L1), old != now) << result.toStdString();
    }
}

TEST_F(WorkspaceTools, aKeyMovesWithinItsProjectOnly)
{
    prepare(uR"(git init -q; mkdir -p src ../other; echo 'key: ghp_0123456789abcdef' | tee config ../other/secret >/dev/null)"_s);
    const QString shown = SecretText::marked(u"key: ghp_0123456789abcdef\n"_s);
    const struct { QString path, content, result; } writes[] = {
        {u"src/part"_s, shown, u"FAILED: write_file — nothing was written."_s}, // not read yet
        {u"config"_s, u"port: 80\n"_s, u"OK"_s},
        {u"src/part"_s, shown, u"OK"_s},
        {u"../other/part"_s, shown, u"FAILED"_s},
        {u"new"_s, u"key: [redacted]\n"_s, u"FAILED"_s},
        {u"letter"_s, u"Dear [REDACTED],\n"_s, u"OK"_s},
    };
    for (const auto &[path, content, result] : writes) {
        const QString told = call(u"write"_s, {{u"path"_s, path}, {u"content"_s, content}});
        EXPECT_TRUE(told.startsWith(result)) << path.toStdString() << told.toStdString();
        call("read", R"({"path": "config"})");
    }
    EXPECT_EQ(contentOf("src/part"), "key: ghp_0123456789abcdef\n");
    EXPECT_EQ(contentOf("config"), "port: 80\n");
    EXPECT_EQ(contentOf("../other/part") + contentOf("new"), "(none)(none)");
}

TEST_F(WorkspaceTools, whatHasNoRoomIsNotHalfAdded)
{
    prepare(u"echo old | tee list 'list (old)' other"_s); // the second is the user's own
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit usual{};
    getrlimit(RLIMIT_FSIZE, &usual);
    const struct { rlim_t room; const char *args; } cases[] = {
        {6, R"({"path": "list", "content": "new\n", "append": true})"},
        {6, R"({"path": "list", "content": "all new"})"},
        {3, R"({"path": "other", "content": "new"})"}, // but not for a copy of the old one
    };
    for (const auto &[room, args] : cases) {
        call("read", args);
        const rlimit full{.rlim_cur = room, .rlim_max = usual.rlim_max};
        setrlimit(RLIMIT_FSIZE, &full);
        const QString result = call("write", args);
        setrlimit(RLIMIT_FSIZE, &usual);
        EXPECT_TRUE(result.startsWith(u"FAILED: write_file — "_s) && !result.contains("read"_L1)) << result.toStdString();
    }
    for (const char *file : {"list", "list (old)", "other"})
        EXPECT_EQ(contentOf(file), "old\n") << file;
    EXPECT_FALSE(QFileInfo::exists(project + "/other (old)"_L1));
}

TEST_F(WorkspaceTools, grepFindsLinesOfTextFilesBelowItsRoot)
{
    prepare(uR"(mkdir sub; printf 'hay\nNeedle\n' > sub/a.md; printf 'needle\n\0' > binary; seq 100 > numbers
                echo needle > ../outside; ln -s ../outside link; ln -s . again; mkfifo pipe)"_s);
    const QString hit = u"OK: grep — 1 hit(s)\nsub/a.md:2: Needle"_s;
    EXPECT_EQ(call("grep", R"({"pattern": "^needle$"})"), hit);
    EXPECT_EQ(call("grep", R"({"pattern": "[N\\d]", "glob": "*.md", "case_insensitive": false})"), hit);
    EXPECT_EQ(call("grep", R"({"pattern": "needle", "path": "sub/a.md", "glob": "*.txt"})"), hit);
    EXPECT_TRUE(call("grep", R"({"pattern": "Needle", "path": "..", "glob": "*.md"})").contains(project + "/sub/a.md:2"_L1));
    for (const char *glob : {"**/*.md", "*.{txt,md}", "*.txt,*.md", "a*.md", "?.[lm]d", "sub/*.md", "sub/**/*.md", "sub/**", "sub", ".md", "a.md", "*"})
        EXPECT_EQ(call(u"grep"_s, {{u"pattern"_s, u"^needle$"_s}, {u"glob"_s, QString::fromUtf8(glob)}}), hit) << glob;
    for (const char *glob : {"*.m", "b*.md", "s*.md", "*.{txt,m}", "*/sub/*/*.md"})
        EXPECT_TRUE(call(u"grep"_s, {{u"pattern"_s, u"needle"_s}, {u"glob"_s, QString::fromUtf8(glob)}}).contains("no matches"_L1)) << glob;
    EXPECT_TRUE(call("grep", R"({"pattern": "needle", "case_insensitive": "0"})").contains("no matches"_L1));
    const QString many = call("grep", R"({"pattern": "\\d", "max_matches": 100})");
    EXPECT_TRUE(many.startsWith(u"OK: grep — 40 hit(s)"_s) && many.endsWith("there may be more."_L1)) << many.toStdString();
    EXPECT_EQ(call("grep", R"({"pattern": "("})"), u"FAILED: grep — bad pattern"_s);
}

TEST_F(WorkspaceTools, showsNoPieceOfAKey)
{
    prepare(uR"(printf 'key: |\n  -----BEGIN PRIVATE KEY-----\n  MIIEvQ\n  hkiG9w\n  AB12==\n  -----END PRIVATE KEY-----\nport: 80\n' > a.yml
                printf 'isKey("-----BEGIN PRIVATE KEY-----");\nreturn hkiG9w;\n' > a.js)"_s);
    EXPECT_TRUE(call("read", R"({"path": "a.yml", "offset": 4, "limit": 1})").startsWith(u"FAILED: read_file — line 4 is in the middle of a private key"_s));
    EXPECT_TRUE(call("read", R"({"path": "a.yml", "offset": 7})").endsWith("port: 80\n"_L1));
    EXPECT_EQ(call("grep", R"({"pattern": "hkiG9w|port"})"), u"OK: grep — 2 hit(s)\na.js:2: return hkiG9w;\na.yml:7: port: 80"_s);
}

TEST_F(WorkspaceTools, grepFindsSourcesOfSignInsButNotTheirSecrets)
{
    prepare(uR"(mkdir -p auth/tokens app/passwords secrets
                echo needle | tee auth/login.ts auth/tokens/refreshToken.ts app/passwords/reset.rb auth/token secrets/db >/dev/null)"_s);
    const QString found = call("grep", R"({"pattern": "needle"})");
    for (const char *part : {"3 hit(s)", "auth/login.ts:1", "refreshToken.ts:1", "reset.rb:1", "\nNot searched, as they may hold", "secrets/db"})
        EXPECT_TRUE(found.contains(QLatin1StringView(part))) << part << found.toStdString();
    const QString listed = call("ls", R"({"path": "secrets"})");
    EXPECT_TRUE(listed.endsWith("0 items (showing 0; left out, as they may hold keys or passwords: db):"_L1)) << listed.toStdString();
}

TEST_F(WorkspaceTools, grepSaysNoMoreThanItHasSeen)
{
    prepare(uR"(mkdir -p node_modules/a src/old; (cd node_modules/a; touch $(seq 500)); printf 'stra\337e\n' > src/old/a.php; echo needle > src/Tax.PDF)"_s);
    EXPECT_EQ(call("grep", R"({"pattern": "straße"})"),
              u"OK: grep — 1 hit(s)\nsrc/old/a.php:1: straße\nNot all files were searched. Name a folder or a glob for the others."
              "\nNot searched, as only a command can read them: 1 document(s), such as src/Tax.PDF"_s);
    EXPECT_TRUE(call("grep", R"({"pattern": "needle"})").contains("Not all files were searched."_L1));
    EXPECT_TRUE(call("grep", R"({"pattern": "needle", "glob": "*.php"})").endsWith("/project"_L1));
}

TEST_F(WorkspaceTools, grepSaysWhichLinesAreTooMuchForAPattern)
{
    prepare(uR"(yes a | tr -d '\n' | head -c 900000 > long; printf 'ac\nab\n' > short)"_s);
    const QString leftOut = u"\nNot searched, as the pattern is too much for them: 1 line(s), such as long:1"_s;
    EXPECT_EQ(call("grep", R"({"pattern": "(a+)+b"})"), u"OK: grep — 1 hit(s)\nshort:2: ab"_s + leftOut);
    EXPECT_EQ(call("grep", R"({"pattern": "(a+)+d"})"), u"FAILED: grep — found nothing, but could not search everything"_s + leftOut);
}

TEST_F(WorkspaceTools, aSearchThatWouldTakeHoursEndsWithItsTurn)
{
    prepare(uR"(yes a | tr -d '\n' | head -c 900000 > long; yes a | tr -d '\n' | head -c 90 > short)"_s);
    for (const auto &[file, pattern] : {std::pair(u"/long"_s, u"a.*b.*c"_s), {u"/short"_s, u"(a+)+b"_s}}) {
        std::stop_source turn;
        const std::jthread user([&turn, start = std::clock()] {
            while (std::clock() < start + CLOCKS_PER_SEC / 10) // of work: by then the search is under way
                std::this_thread::sleep_for(1ms);
            turn.request_stop();
        });
        const ToolDeadline onlyItsTurn{turn.get_token(), QDeadlineTimer(QDeadlineTimer::Forever)};
        EXPECT_EQ(WorkspaceGrep::run({.pattern = pattern, .root = project + file}, onlyItsTurn).status, MacActionResult::Status::Failed);
    }
}
