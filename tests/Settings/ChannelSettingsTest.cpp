#include "Settings/ChannelSettings.h"

#include "Settings/SettingsTest.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;

using ChannelSettings = SettingsTest;

TEST_F(ChannelSettings, countAPairingWithoutDeadlineAsExpired)
{
    const QDateTime deadline = QDateTime::fromMSecsSinceEpoch(1'800'000'000'250);
    telegramPairingExpiresAt.set(deadline);
    EXPECT_EQ(store.number(telegramPairingExpiresAt.key), 1'800'000'000.25);
    EXPECT_EQ(telegramPairingExpiresAt(), deadline);

    telegramPairingExpiresAt.set(std::nullopt);
    EXPECT_FALSE(store.value(telegramPairingExpiresAt.key));
    EXPECT_EQ(telegramPairingExpiresAt(), QDateTime::fromSecsSinceEpoch(0));
}

TEST_F(ChannelSettings, keepTheBotTokenAmongTheSecrets)
{
    telegramBotToken.set(u"12:ab\n"_s);
    EXPECT_EQ(telegramBotToken(), u"12:ab"_s);
    EXPECT_FALSE(store.value(telegramBotToken.key));
}
