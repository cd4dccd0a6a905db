#include "Safety/GuardedGit.h"

#include "Sessions/Projects/GitDirtyReader.h"

#include "TestWorkspace.h"

using namespace Qt::StringLiterals;

namespace {

/// A repository with a changed file, whose settings try to have git run "~/evil".
struct HostileRepository : WorkspaceTest
{
    void begin(const QString &trap)
    {
        prepare(uR"(
            printf '#!/bin/sh\ntouch %s/ran\n' ~ > ~/evil; chmod +x ~/evil
            find . -mindepth 1 -delete; git init -q
            echo one > file; echo same > other; git add -A; git commit -qm one
            attribute() { echo "* $1" > .git/info/attributes; }
            )"_s + trap + u"\necho two > file; touch -d 2001-01-01 file other; rm -f ~/ran"_s);
    }

    bool isDirty() const
    {
        AgentSession session;
        session.id = u"card"_s;
        session.cwd = project;
        return !GitDirtyReader().dirtyIDs({session}, platform.clock->now(), home).isEmpty();
    }

    /// The test's own steps don't spring the trap, though plain git does.
    void expectHarmless()
    {
        for (const char *command : {"git status", "git diff", "git diff HEAD --stat", "git log -p", "git branch -v"})
            bash(QString::fromUtf8(command));
        EXPECT_FALSE(QFile::exists(home + "/ran"_L1));
        prepare(u"(git status; git diff; git log -p) >/dev/null 2>&1 || true; test -e ~/ran"_s);
    }
};

} // namespace

TEST_F(HostileRepository, isInspectedWithoutRunningItsPrograms)
{
    for (const char *trap : {
             "attribute filter=A.b; git config filter.A.b.clean ~/evil; git config filter.A.b.required true",
             R"(attribute filter=a; echo "[filter.a] process = $HOME/evil" > .git/more; git config include.path more)",
             "attribute filter=a; git config extensions.worktreeConfig 1; git config --worktree filter.a.clean ~/evil",
             "attribute diff=a; git config diff.a.textconv ~/evil; git config diff.external ~/evil",
             "git config core.fsmonitor ~/evil; git config pager.status ~/evil; cp ~/evil .git/hooks/post-index-change",
             R"(git cat-file commit HEAD | sed 's/^committer.*/&\ngpgsig -----BEGIN PGP SIGNATURE-----/' > .git/signed
                git update-ref HEAD $(git hash-object -t commit -w .git/signed)
                git config gpg.program ~/evil; git config format.pretty %G?)",
             R"(git clone -q . sub; git add sub 2>/dev/null; git commit -qm sub; git config diff.submodule diff
                echo '* filter=a' > sub/.git/info/attributes; git -C sub config filter.a.clean ~/evil
                git config status.submoduleSummary 1; touch -d 2001-01-01 sub/file)",
             R"(echo zero > other; git commit -qam two; rm .git/objects/$(git rev-parse HEAD~1:other | sed 's|..|&/|')
                git config remote.origin.promisor true; git config protocol.ext.allow always
                git config remote.origin.url ext::$HOME/evil)",
             R"(echo zero > other; git commit -qam two; rm .git/objects/$(git rev-parse HEAD~1:other | sed 's|..|&/|')
                git config remote.origin.promisor true; git config remote.origin.url x
                git config remote.origin.vcs ''; git config alias.remote- "!$HOME/evil")",
         }) {
        SCOPED_TRACE(trap);
        begin(QString::fromUtf8(trap));
        EXPECT_TRUE(isDirty());
        EXPECT_TRUE(bash(u"git status --short"_s).contains(" M file\n"_L1));
        expectHarmless();
    }
}

TEST_F(HostileRepository, isLeftAloneIfADriverCannotBeNamed)
{
    for (const char *trap : {"attribute filter=x=y; git config filter.x=y.clean ~/evil",
                             R"sh(name=$(printf 'a\377'); attribute filter=$name; git config filter.$name.clean ~/evil)sh"}) {
        SCOPED_TRACE(trap);
        begin(QString::fromUtf8(trap));
        EXPECT_FALSE(GuardedGit::in(project));
        EXPECT_FALSE(isDirty());
        expectHarmless();
    }
}
