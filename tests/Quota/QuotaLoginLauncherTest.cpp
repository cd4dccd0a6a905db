#include "Quota/QuotaLoginLauncher.h"

#include "Platform/Children/ChildProcess.h"
#include "Platform/Storage/Files.h"
#include "Settings/QuotaSettings.h"

#include "FakeAlerts.h"
#include "FakeOpener.h"
#include "FakePasteboard.h"
#include "FakeWindows.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;

TEST(QuotaLogin, saysThatItOpenedOnlyWhatItOpened)
{
    TestPlatform platform;
    auto &alerts = platform.use<FakeAlerts>(platform.alerts);
    auto &opener = platform.use<FakeOpener>(platform.opener);
    platform.use<FakePasteboard>(platform.pasteboard);
    const auto begin = [](QuotaProvider provider) { return wait(QuotaLoginLauncher::begin(provider)).section(u" — "_s, 0, 0); };

    alerts.answer = 1;
    EXPECT_EQ(begin(QuotaProvider::Grok), u"Grok connect cancelled."_s);
    EXPECT_TRUE(opener.terminalCommands.isEmpty());
    alerts.answer = 0;
    EXPECT_EQ(begin(QuotaProvider::Codex), u"Opened Terminal"_s);
    EXPECT_EQ(begin(QuotaProvider::Cursor), u"Cursor app not found"_s);

    opener.succeeds = false;
    EXPECT_EQ(begin(QuotaProvider::Cursor), u"Copied Cursor dashboard link"_s);
    EXPECT_EQ(begin(QuotaProvider::Grok), u"Could not open Terminal"_s);
}

TEST(QuotaLogin, runsGroksInstallerOnlyWholeAndAfterAYes)
{
    TestPlatform platform;
    const QString home = platform.folders.home;
    ASSERT_TRUE(Files::replace(home + "/curl"_L1, "#!/bin/sh\necho 'touch ~/ran' > \"$5\"; echo \"$7\" > ~/address; exit $STATUS"));
    QFile::setPermissions(home + "/curl"_L1, QFile::ReadOwner | QFile::ExeOwner);
    BrillhavenSettings::grokInstallScript.set(u"https://example.org/it's;$(touch ~/ran)"_s);

    const struct { QString status; QByteArray answer; bool runs; } cases[] = {
        {u"0"_s, "\n", false}, {u"0"_s, "", false}, {u"18"_s, "y\n", false}, {u"0"_s, "y\n", true}};
    for (const auto &[status, answer, runs] : cases) {
        const QStringList arguments{"HOME="_L1 + home, u"PATH=%1:/usr/bin:/bin"_s.arg(home), "STATUS="_L1 + status,
                                    u"sh"_s, u"-c"_s, QuotaLoginLauncher::grokLoginBody({})};
        ASSERT_TRUE(ChildProcess::runBlocking({.program = u"/usr/bin/env"_s, .arguments = arguments, .input = answer}));
        EXPECT_EQ(QFile::exists(home + "/ran"_L1), runs) << status.toStdString() << answer.toStdString();
    }
    EXPECT_EQ(Files::read(home + "/address"_L1), "https://example.org/it's;$(touch ~/ran)\n");
}
