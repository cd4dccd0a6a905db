#include "Desktop/AccessibilityGate.h"

#include "Platform/Facilities/Applications.h"

#include "FakeOpener.h"
#include "FakePermissions.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace AccessibilityGate;

TEST(AccessibilityGate, asksOnceUntilTheTrustWasHadAndLost)
{
    TestPlatform platform;
    auto &permissions = platform.use<FakePermissions>(platform.permissions);
    const auto &opener = platform.use<FakeOpener>(platform.opener);
    const auto asked = [&] { return QList{permissions.requested.size(), opener.opened.size()}; };
    permissions.missing = {Permission::Accessibility};
    installActivationObserverIfNeeded();

    EXPECT_FALSE(recoverTrustInteractively(OpenSettings::Yes, Force::No));
    EXPECT_FALSE(recoverTrustInteractively(OpenSettings::Yes, Force::No));
    EXPECT_EQ(asked(), (QList<qsizetype>{1, 1}));
    EXPECT_FALSE(recoverTrustInteractively(OpenSettings::Yes, Force::Yes));
    EXPECT_EQ(asked(), (QList<qsizetype>{2, 1}));

    permissions.missing = {};
    Q_EMIT platform.applications->becameActive();
    permissions.missing = {Permission::Accessibility};
    EXPECT_FALSE(recoverTrustInteractively(OpenSettings::Yes, Force::No));
    EXPECT_EQ(asked(), (QList<qsizetype>{3, 2}));
}

TEST(AccessibilityGate, theSetupTriesEveryAddressAndUsesUpNoPrompt)
{
    TestPlatform platform;
    platform.bundle = {.path = u"/x/Brillhaven.app"_s};
    auto &permissions = platform.use<FakePermissions>(platform.permissions);
    auto &opener = platform.use<FakeOpener>(platform.opener);
    permissions.missing = {Permission::Accessibility};
    opener.succeeds = false;

    EXPECT_FALSE(repromptForSetup());
    EXPECT_EQ(opener.opened.size(), 3);
    EXPECT_FALSE(requestUserPromptIfNeeded(Force::No));
    EXPECT_EQ(permissions.requested.size(), 2);
    EXPECT_EQ(statusLine(), u"Accessibility: not granted for com.corvanel.brillhaven @ /x/Brillhaven.app"_s);
}
