#include "Safety/SidecarPolicy.h"

#include "TestWorkspace.h"

using namespace Qt::StringLiterals;

using InspectOnlyShell = WorkspaceTest;

TEST_F(InspectOnlyShell, saysWhyACommandMayNotRun)
{
    prepare(u"git init -q; ln -s /var/tmp out"_s);
    const std::pair<const char *, const char *> cases[] = {
        {"LS \t -la\n", ""},
        {" ", "empty command"},
        {"ls | wc", ""},
        {"ls -la 2>/dev/null | grep -iv 'a|b' | sort -k 5 -rn | uniq -c | head -n5", ""},
        {"ls | tee x", "only a plain wc, head, tail, sort, uniq or grep may follow a |"},
        {"ls | sort -o x", "only a plain wc, head, tail, sort, uniq or grep may follow a |"},
        {"ls | uniq - x", "only a plain wc, head, tail, sort, uniq or grep may follow a |"},
        {"ls | grep a .env", "only a plain wc, head, tail, sort, uniq or grep may follow a |"},
        {"ls | grep -f x", "only a plain wc, head, tail, sort, uniq or grep may follow a |"},
        {"ls || wc", "only a plain wc, head, tail, sort, uniq or grep may follow a |"},
        {"ls | wc; rm x", "only a plain wc, head, tail, sort, uniq or grep may follow a |"},
        {"cat .env | wc", "blocked file .env"},
        {"rm x | wc", "program not allowlisted"},
        {"git log | head", "its output can't be piped"},
        {"ls\r\nls", "shell metacharacter newline"},
        {"./build.sh", "program path not allowed"},
        {"rm x", "program not allowlisted"},
        {"mkdir -p build/out", ""},
        {"mkdir ../x", "mkdir outside workspace"},
        {"mkdir desktop", "mkdir outside workspace"},
        {"mkdir out/x", "mkdir outside workspace"},
        {"mkdir -p -- -a/../../x", "mkdir outside workspace"},
        {"head --file=.env", "blocked file .env"},
        {"date -u -dfriday -Iseconds", ""},
        {"date -d 20240101 +%s", ""},
        {"date -uf/a", "date option not allowed"},
        {"date --fi a", "date option not allowed"},
        {"date -s tomorrow", "date option not allowed"},
        {"wc --files0-from a", "wc option not allowed"},
        {"tail -qc 24 a", "tail option not allowed"},
        {"tail -n 5 a-c", ""},
        {"git STATUS --untracked-files=no", ""},
        {"git log -n5 --oneline -- -ofile", ""},
        {"git log --since=\"1 week ago\" --format='%h (%an)'", ""},
        {"echo don't", "quotation mark without its end"},
        {"echo \"$HOME\"", "shell metacharacter $"},
        {"echo 'a\nb'", "shell metacharacter newline"},
        {"git log --oneline --graph --all", ""},
        {"git log --follow -S key -- a.txt", ""},
        {"git log -p --graph", "git flag not allowlisted: --graph"},
        {"git log --patch --format=%B", "git flag not allowlisted: --format=%B"},
        {"git blame -L10,+5 a.txt", ""},
        {"git blame --contents .env a.txt", "git flag not allowlisted: --contents"},
        {"git ls-files -o --exclude-standard", ""},
        {"git remote -v", ""},
        {"git remote get-url origin", ""},
        {"git remote remove origin", "git remote is list-only"},
        {"git tag", ""},
        {"git tag -l v1* --sort=-creatordate", ""},
        {"git tag v2", "git tag is list-only"},
        {"git tag -d v1", "git flag not allowlisted: -d"},
        {"git stash list", ""},
        {"git stash", "git stash is list-only"},
        {"git stash -- list a.txt", "git stash takes no “--”"},
        {"git reflog expire", "git reflog is list-only"},
        {"docker ps -a", ""},
        {"docker compose ps", ""},
        {"docker rm web", "docker only lists"},
        {"docker ps --no-trunc", "docker only lists"},
        {"free -h", ""},
        {"which node && node --version", ""},
        {"java --version 2>&1; g++ --version", ""},
        {"deploy -v", "program not allowlisted"},
        {"which node\nrm --version", "shell metacharacter newline"},
        {"uptime", ""},
        {"playerctl -a pause", ""},
        {"playerctl open https://a.test", "playerctl only lists"},
        {"pactl set-sink-volume @DEFAULT_SINK@ +10%", ""},
        {"pactl set-sink-volume @DEFAULT_SINK@ 400%", "pactl only lists"},
        {"wmctrl -a letter.txt", ""},
        {"wmctrl -a 'letter.txt - Writer'", ""},
        {"wmctrl -r letter -e 0,0,0,800,900", ""},
        {"wmctrl -a letter -c letter", "wmctrl only lists"},
        {"wmctrl -xc letter", "wmctrl only lists"},
        {"xdotool key Next ctrl+f ctrl+p", ""},
        {"xdotool key Next Return", "xdotool only lists"},
        {"xdotool search --onlyvisible --name letter windowminimize", ""},
        {"hostname -I", ""},
        {"hostname other", "hostname only lists"},
        {"find ~ . -iname '*offer*' -not -type d -mtime -7 -size +2M", ""},
        {"find / -name *.pdf 2>/dev/null", ""},
        {R"(find . -name out -prune -o \( -name my\ a.txt -o -newermt 2026-12-30 \) -printf "%s %p\n")", ""},
        {R"(cat \.env)", "blocked file .env"},
        {"find . -delete", "find option not allowed"},
        {"find . -type f -exec cat", "find option not allowed"},
        {"find -files0-from .env", "find option not allowed"},
        {"find .env", "blocked file .env"},
        {"grep -rn key .", "the tool “grep” searches files at once"},
        {"file a.txt", ""},
        {"file -bf a.txt", "file option not allowed"},
        {"git show --stat HEAD~2", ""},
        {"git show HEAD:a.txt", "git show is for commits only"},
        {"ss -ltnp sport = :3000", ""},
        {"ss -tn 'dst 10.0.0.1'", ""},
        {"ss -K dst 10.0.0.1", "ss only lists"},
        {"ss dst key.evil.test:80", "ss only lists"},
        {"du -sh --files0-from=a", "du option not allowed"},
        {"ps -ef", ""},
        {"ps -eo pid,comm,%mem --sort=-%mem", ""},
        {"ps -eo args", "ps lists names only"},
        {"git branch --list topic", ""},
        {"git", "git subcommand not allowlisted"},
        {"git -C / status", "git subcommand not allowlisted"},
        {"git log -- -c", "git config override not allowed"},
        {"git diff --output=a", "git --output is not allowed"},
        {"git diff -n5", "git flag not allowlisted: -n5"},
        {"git log -n5x", "git flag not allowlisted: -n5x"},
        {"git branch --list -- -D a", "git branch mutation not allowed"},
        {"git branch topic", "git branch is list-only"},
        {"git branch -- topic --list", "git branch takes no “--”"},
    };
    for (const auto &[command, reason] : cases) {
        const auto decision = SidecarPolicy::parseHostArgv(QString::fromUtf8(command), project);
        EXPECT_EQ(decision ? QString() : decision.error().reason, QString::fromUtf8(reason)) << command;
    }
    const auto window = SidecarPolicy::parseHostArgv(u"wmctrl -r 'Mozilla Firefox' -b add,above"_s, project);
    EXPECT_EQ(window->arguments, (QStringList{u"-r"_s, u"Mozilla Firefox"_s, u"-b"_s, u"add,above"_s})) << "Thunderbird is Mozilla's too";
}

TEST_F(InspectOnlyShell, answersWithWhatTheProgramWrote)
{
    prepare(u"mkdir sub; yes é | head -c 3000001 > long"_s);
    EXPECT_EQ(bash(u" echo  a ~ "_s), u"OK: bash — echo  a ~\na %1\n"_s.arg(home));
    EXPECT_TRUE(bash(u"ls nothing"_s).startsWith(u"FAILED: bash — exit 2\n/bin/ls: "_s));
    EXPECT_EQ(bash(u"head -c 3000001 long"_s).section(u'\n', 1), u"é\n"_s.repeated(6000));
    prepare(uR"(printf 'caf\351\né\n' > old; printf 'a\377\0' > picture; printf 'k\0e\0y\0' > wide)"_s);
    EXPECT_EQ(bash(u"cat old"_s).section(u'\n', 1), u"café\né\n"_s);
    for (const QString &name : {u"picture"_s, u"wide"_s})
        EXPECT_EQ(bash(u"cat "_s + name).section(u'\n', 1), u"(this is no text; read_file reads documents)"_s) << name.toStdString();

    EXPECT_TRUE(call("shell", R"({"command": "pwd", "cwd": "sub"})").endsWith("/project/sub\n"_L1));
    EXPECT_EQ(HostWorkspaceTools::bash(u"pwd"_s, {}, {}).toolLine(), u"OK: bash — pwd\n%1\n"_s.arg(home)) << "without a Desktop";
}

TEST_F(InspectOnlyShell, takesTildesAndWildcardsAsAShellDoes)
{
    prepare(uR"(mkdir -p ~/Projects/one ~/Projects/two src/a src/b; touch ./-la src/a/x.cpp src/b/y.cpp src/b/.hidden.cpp
                echo SECRET > .env; echo SECRET > token.txt; echo plain > notes.txt)"_s);
    const std::pair<const char *, QString> cases[] = {
        {"ls ~/Projects", u"one\ntwo\n"_s},
        {"echo src/*/*.cpp", u"src/a/x.cpp src/b/y.cpp\n"_s},
        {"echo ~/Proj*/t?o", home + "/Projects/two\n"_L1},
        {"echo *", u"./-la notes.txt src\n"_s},
        {"echo *.none", u"*.none\n"_s},
        {"cat *.txt", u"plain\n"_s},
        {"echo '*.txt' s'r'c/\"a\"/*", u"*.txt src/a/x.cpp\n"_s},
        {"ls \"~/Projects\"", u"one\ntwo\n"_s},
    };
    for (const auto &[command, output] : cases)
        EXPECT_EQ(bash(QString::fromUtf8(command)).section(u'\n', 1), output) << command;
    for (const char *command : {"cat .e*", "cat .env", "cat ~/project/token.txt"})
        EXPECT_FALSE(bash(QString::fromUtf8(command)).contains("SECRET"_L1)) << command;
}

TEST_F(InspectOnlyShell, saysHowALookIsWritten)
{
    prepare(u"echo plain > 'my notes.txt'"_s);
    const std::pair<const char *, const char *> cases[] = {
        {"ls | tee x", "plainly"},
        {"cat .env", "blocked file .env"},
        {"cat ~/.ssh/id_rsa", "blocked path"},
    };
    for (const auto &[command, part] : cases) {
        const QString refusal = bash(QString::fromUtf8(command));
        EXPECT_TRUE(refusal.startsWith("FAILED: bash"_L1) && refusal.contains(QString::fromUtf8(part)))
            << refusal.toStdString();
    }
    EXPECT_EQ(bash(u"cat 'my notes.txt'"_s).section(u'\n', 1), u"plain\n"_s);
    EXPECT_EQ(bash(u"cat *.txt | grep \"plain\\|it's\" | wc -l"_s).section(u'\n', 1), u"1\n"_s);
    EXPECT_EQ(bash(u"ls | grep nothing"_s), u"OK: bash — ls | grep nothing\n"_s);
}

TEST_F(InspectOnlyShell, knowsALookByItsFirstWords)
{
    for (const char *look : {"ls | wc", "wmctrl -l 2>/dev/null | grep letter", "git log -3", "grep -rn a .", "rg a", "git branch", "git stash list", "docker ps | wc", "mkdir a"})
        EXPECT_FALSE(SidecarPolicy::needsShell(QString::fromUtf8(look))) << look;
    for (const char *change : {"mv a b", "cat a > b", "ls | xargs wc -l", "find . -exec wc -l {} +", "cd src; make", "npm test | tail", "./run", "grep a x.log | tail", "git log | head", "git status && git log", "git commit -m 'a'", "git add . && git commit", "git branch new", "git stash", "docker restart web", "deploy --version x", "node --version & rm a", "mkdir a && mv b a", "wmctrl -a a && xdotool key Return", "wmctrl -a \"$(rm a)\" && xdotool key F5", "wmctrl -a a && xdotool key F5\nEnd"})
        EXPECT_TRUE(SidecarPolicy::needsShell(QString::fromUtf8(change))) << change;
    EXPECT_FALSE(SidecarPolicy::needsShell(u"rm -r a\0/b"_s)) << "a shell would remove all of a";
}

TEST_F(InspectOnlyShell, aShellRunsWhatTheUserAgreedToButNamesNoSecret)
{
    const auto shell = [this](const QString &command) {
        return HostWorkspaceTools::shell(command, project, {}).toolLine();
    };
    prepare(u"echo SECRET > .env; echo plain > a.txt"_s);
    EXPECT_EQ(shell(u"mv a.txt b.txt && cat b.txt"_s), u"OK: bash — Ran mv a.txt b.txt && cat b.txt\nplain\n"_s);
    EXPECT_EQ(shell(u"echo no >&2; exit 3"_s), u"FAILED: bash — exit 3\nno\n"_s);
    EXPECT_EQ(shell(u"sort<'.env'"_s), u"FAILED: bash — blocked file .env"_s);
    EXPECT_EQ(shell(u"sort a.txt b.txt 2>/dev/null"_s), u"FAILED: bash — exit 2\n"_s);
    prepare(u"mkdir ~/.ssh; echo SECRET > ~/.ssh/a; echo \"alias mv='echo asked'\" > ~/.bashrc"_s);
    EXPECT_TRUE(shell(u"sort ~/.ssh/*"_s).startsWith(u"FAILED: bash — blocked path "_s));
    EXPECT_TRUE(HostWorkspaceTools::shell(u"make"_s, home + u"/.ssh"_s, {}).toolLine().startsWith(u"FAILED: bash — blocked path "_s));
    const TestVariable user("HOME", home.toUtf8()), usual("SHELL", "/bin/bash");
    EXPECT_EQ(shell(u"mv b.txt c.txt"_s), u"OK: bash — Ran mv b.txt c.txt\n"_s) << "as the card shows it";
    prepare(u"mkdir ~/tools; cp /bin/true ~/tools/lamp; echo 'PATH=~/tools:$PATH' > ~/.bashrc"_s);
    EXPECT_TRUE(bash(u"which lamp"_s).endsWith("/tools/lamp\n"_L1)) << "the user has it";
}

TEST_F(InspectOnlyShell, listsProcessesWithoutTheirArguments)
{
    const QString list = bash(u"ps aux --sort=-%mem"_s);
    EXPECT_TRUE(list.startsWith("OK: bash"_L1) && list.contains("COMMAND\n"_L1)) << list.toStdString();
    EXPECT_FALSE(list.contains("gtest_filter"_L1));
    EXPECT_TRUE(bash(u"df -h ."_s).startsWith("OK: bash"_L1));
}

TEST_F(InspectOnlyShell, endsAProgramThatWaitsForEver)
{
    prepare(u"mkfifo pipe"_s);
    EXPECT_EQ(bash(u"head pipe"_s), u"FAILED: bash — timed out (8s). open_terminal gives a command more time."_s);
}

TEST_F(InspectOnlyShell, gitShowsNoSecretFile)
{
    prepare(uR"(
        mkdir -p ~/.ssh ~/empty .aws; echo SECRET > ~/.ssh/config
        git init -q
        files() { for name in .env 'my token é' .aws/config; do printf 'SECRET\n\n-- a/x\n%s\n' "SECRET $1" > "$name"; done
                  echo "plain $1" | tee a.txt > z.txt; }
        files 1; git add -A; git commit -qm one
        files 2; git commit -qam two
        files 3
        git tag first HEAD~1:.aws/config; git tag -a -m tag second HEAD:.aws/config
        git tag old HEAD~1:.aws; git tag new HEAD:.aws
        git config color.diff always; git config diff.noprefix true; git config diff.suppressBlankEmpty true)"_s);

    for (const QString &command : {u"git diff"_s, u"git log -p"_s, u"git show HEAD"_s, u"git diff HEAD~1..HEAD -- ."_s}) {
        const QString result = bash(command);
        EXPECT_FALSE(result.contains("SECRET"_L1)) << result.toStdString();
        EXPECT_GE(result.count("plain 2"_L1), 2) << result.toStdString();
    }
    EXPECT_TRUE(bash(u"git blame a.txt"_s).contains("plain 3"_L1));
    EXPECT_FALSE(bash(u"git blame .env"_s).contains("SECRET"_L1));
    for (const QString &command : {u"git diff first second"_s, u"git diff second a.txt"_s, u"git diff old..new"_s,
                                   u"git diff HEAD~1:.aws HEAD:.aws"_s, u"git show first"_s, u"git show second"_s, u"git show new"_s, u"git diff .. ../empty"_s,
                                   u"git diff -- %1 %1/empty"_s.arg(home)})
        EXPECT_FALSE(SidecarPolicy::parseHostArgv(command, project)) << command.toStdString();
    EXPECT_FALSE(HostWorkspaceTools::bash(u"git diff . empty"_s, {}, home).detail.contains("SECRET"_L1));

    prepare(u"touch config; git add config; git config core.worktree ~/.ssh; git diff | grep -q SECRET"_s);
    EXPECT_FALSE(bash(u"git diff"_s).contains("SECRET"_L1));
    EXPECT_FALSE(bash(u"git blame config"_s).contains("SECRET"_L1));
}

TEST_F(InspectOnlyShell, gitQuotesNoSecretThatIsPassedOffAsOneOfItsOwnFiles)
{
    prepare(u"mkdir ~/.aws; echo 'word SECRET!' > ~/.aws/config"_s);
    EXPECT_TRUE(bash(u"git status"_s).contains("not a git repository"_L1));
    for (const char *trap : {
             "ln -s $secret .git/packed-refs",
             "ln -s $secret .git/info/grafts",
             "git config core.attributesFile $secret",
             "touch .git/BISECT_LOG; ln -s $secret .git/BISECT_START",
             "mkdir m; touch m/interactive m/git-rebase-todo; ln -s $secret m/done; ln -s ../m .git/rebase-merge",
             "git commit -qam SECRET; mv .git ~/.aws; echo gitdir: ~/.aws/.git > .git",
         }) {
        SCOPED_TRACE(trap);
        prepare(u"find . -mindepth 1 -delete; secret=~/.aws/config; git init -q\n"
                "echo 1 > a; git add a; git commit -qm one; echo 2 > a\n"_s
                + QString::fromUtf8(trap) + u"\n(git status || true; git log -p) 2>&1 | grep -q SECRET"_s);
        for (const QString &command : {u"git status"_s, u"git log -p"_s})
            EXPECT_FALSE(bash(command).contains("SECRET"_L1));
    }
}
