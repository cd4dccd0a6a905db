/*
 * Times two ways to read a mailbox of more than 1 GB whose thirty mails lie at its very end. One
 * reads the inbox straight from the store, the other polls it through the automation service when
 * nothing new has come. Both write the mailbox into the test home before the timing and check in
 * each turn that mails were really read.
 */
#include "Automations/EmailAutomationService.h"
#include "Platform/Linux/Organizer/DesktopMail.h"
#include "Platform/Linux/Organizer/MailStore.h"
#include "Platform/Storage/Files.h"
#include "Settings/ChannelSettings.h"

#include "TestPlatform.h"

#include <QFile>

#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;

/// The older mail is a hole in the file: a reader that went through it would still pay for each byte.
static void writeMailboxOf1GB(const QString &home)
{
    QFile mbox(home + "/.thunderbird/p/Mail/pop/Inbox"_L1);
    // The order counts: the file is created empty, grown to 1,073,741,824 bytes without writing
    // them, and only then opened for appending, so that the mails land behind the hole.
    if (!Files::replace(home + "/.thunderbird/profiles.ini"_L1, "[Install1]\nDefault=p\n")
        || !Files::replace(mbox.fileName(), {}) || !mbox.resize(1 << 30) || !mbox.open(QIODevice::Append))
        return;
    // 77 bytes a line times 13,000 lines make about 1 MB for each mail, so some 30 MB for all
    // thirty.
    const QByteArray attachment = QByteArray(76, 'A').append('\n').repeated(13'000);
    for (int number = 0; number < 30; ++number) {
        mbox.write("\nFrom - Mon Jan 05\nFrom: Ann <ann@firm.test>\nSubject: Plan " + QByteArray::number(number)
                   + "\nContent-Type: multipart/mixed; boundary=b\n\n--b\n\nSee the picture.\n--b\n"
                     "Content-Type: image/png\nContent-Transfer-Encoding: base64\n\n"
                   + attachment + "--b--\n");
    }
    // Without the flush, what is still buffered would be written on closing and replace the time
    // set next.
    mbox.flush();
    mbox.setFileTime(QDateTime::currentDateTimeUtc().addSecs(-60), QFile::FileModificationTime);
}

static void newest20MailsOf1GBMailbox(benchmark::State &state)
{
    const TestPlatform platform;
    writeMailboxOf1GB(platform.folders.home);
    for (auto _ : state) {
        const Mail::Inbox inbox = MailStore::find(platform.folders.home).read({});
        if (!inbox || inbox->size() != 20)
            state.SkipWithError("the mails were not read");
    }
}
BENCHMARK(newest20MailsOf1GBMailbox)->Iterations(3)->Unit(benchmark::kMillisecond);

static void pollWithoutNewMail(benchmark::State &state)
{
    TestPlatform platform;
    writeMailboxOf1GB(platform.folders.home);
    platform.mail = std::make_unique<DesktopMail>(platform);
    BrillhavenSettings::emailAutomationsEnabled.set(true);
    // The subjects read "Plan 0" to "Plan 29", so this rule finds no "invoice" among them.
    EmailAutomationStore().upsert({.id = u"1"_s, .subjectContains = u"invoice"_s, .createdAt = platform.clock->now()});
    const auto poll = [] { return QCoro::waitFor(EmailAutomationService::shared().poll(u"timer"_s)); };
    // The first poll meets all the mails as new. It stays outside the timing, so that the loop
    // measures only repeated polls.
    poll();
    for (auto _ : state) {
        if (!poll().startsWith("scanned 12"_L1))
            state.SkipWithError("the inbox was not scanned");
    }
}
BENCHMARK(pollWithoutNewMail)->Iterations(20)->UseRealTime()->Unit(benchmark::kMillisecond);
