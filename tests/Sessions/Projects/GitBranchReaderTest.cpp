#include "Sessions/Projects/GitBranchReader.h"

#include "Platform/Children/ChildProcess.h"
#include "Platform/Storage/Files.h"

#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using GitBranchReader::Head;

TEST(GitBranchReader, readsWhatGitWrites)
{
    const TestPlatform platform;
    const QString home = platform.folders.home;
    const auto shell = ChildProcess::runBlocking(
        {.program = u"/bin/sh"_s,
         .arguments = {u"-ec"_s, u"git init -q -b fix/login app; cd app; mkdir -p src/deep;"
                                 "git -c user.name=w -c user.email=w@x commit -q --allow-empty -m a;"
                                 "git worktree add -q -b side ../side; git worktree add -q --detach ../loose;"
                                 "git rev-parse HEAD"_s},
         .folder = home});
    ASSERT_TRUE(shell && shell->exitCode == 0);
    EXPECT_EQ(GitBranchReader::read(u"~/app/src/deep/"_s, home), (Head{u"fix/login"_s, false}));
    EXPECT_EQ(GitBranchReader::read(u"~/side"_s, home), (Head{u"side"_s, true}));
    EXPECT_EQ(GitBranchReader::read(u"~/loose"_s, home), (Head{QString::fromUtf8(shell->output.first(7)), true}));
    EXPECT_FALSE(GitBranchReader::read(u"~/app/1/2/3/4/5/6/7/8/9/10/11/12"_s, home));
}

TEST(GitBranchReader, followsARelativePointerAndRefusesOddHeads)
{
    const TestPlatform platform;
    const QString home = platform.folders.home;
    ASSERT_TRUE(Files::replace(home + u"/app/lib/.git"_s, "gitdir: ../.git/modules/lib\n"));
    const struct { QByteArray content; std::optional<Head> head; } cases[] = {
        {"ref: refs/tags/v1\n", Head{u"refs/tags/v1"_s}}, {"ref: refs/heads/", {}}, {"abc123", {}}, {"abc1234x", {}},
    };
    for (const auto &[content, head] : cases) {
        ASSERT_TRUE(Files::replace(home + u"/app/.git/modules/lib/HEAD"_s, content));
        EXPECT_EQ(GitBranchReader::read(u"~/app/lib"_s, home), head) << content.toStdString();
    }
}
