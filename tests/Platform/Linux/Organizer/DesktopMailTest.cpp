#include "Platform/Linux/Organizer/DesktopMail.h"

#include "Automations/EmailAutomationMatcher.h"
#include "Platform/Linux/Organizer/MailParser.h"
#include "Platform/Storage/Files.h"

#include "FakeOpener.h"
#include "FakeWindows.h"
#include "TestPlatform.h"
#include "TestVariable.h"

#include <QFile>
#include <QTimer>
#include <QUrl>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct DesktopMailTest : testing::Test
{
    TestPlatform platform;
    DesktopMail mail{platform};

    QString put(const char *name, const QByteArray &content, int age = 0) const
    {
        QFile file(platform.folders.home + u'/' + QLatin1String(name));
        EXPECT_TRUE(Files::replace(file.fileName(), content) && file.open(QIODevice::Append));
        file.setFileTime(QDateTime::currentDateTimeUtc().addSecs(-age), QFile::FileModificationTime);
        return file.fileName();
    }

    /// The subjects of the mails, with a star for unread ones.
    QString listing(Mail::Query query = {})
    {
        const Mail::Inbox inbox = wait(mail.inbox(query));
        if (!inbox)
            return inbox.error().sentence;
        QStringList subjects;
        for (const EmailMessageSnapshot &message : *inbox)
            subjects << message.subject + (message.isUnread ? u"*"_s : QString());
        return subjects.join(u' ');
    }
};

} // namespace

TEST_F(DesktopMailTest, readsAMaildirByItsNames)
{
    EXPECT_TRUE(listing().startsWith("No inbox was found"_L1));
    put("Maildir/cur/1:2,S", "Subject: old\n\n", 30);
    put("Maildir/cur/2:2,ST", "Subject: trashed\n\n", 20);
    put("Maildir/new/3", "Status: RO\nX-Mozilla-Status: 0009\nSubject: new\n\n", 10);
    put("Maildir/new/4", "");
    EXPECT_EQ(listing(), u"new* old"_s);
    EXPECT_EQ(listing({.limit = 1}), u"new*"_s);
    EXPECT_EQ(listing({.unreadOnly = true}), u"new*"_s);
    EXPECT_NEAR(wait(mail.inbox({}))->last().dateReceived.secsTo(QDateTime::currentDateTimeUtc()), 50, 21);
}

TEST_F(DesktopMailTest, mergesTheInboxesOfThunderbird)
{
    const auto entry = [](const QByteArray &name, const QByteArray &status, int minute, const QByteArray &body = "hi") {
        return "From - Mon Jan 05\r\nX-Mozilla-Status: " + status + "\r\nReceived: by x;\r\n\tMon, 5 Jan 2026 09:0"
            + QByteArray::number(minute) + ":00 +0000 (UTC)\r\nMessage-ID: <" + name + "@x>\r\nSubject: " + name + "\r\n\r\n" + body + "\r\n";
    };
    put(".thunderbird/profiles.ini", "[Profile0]\nPath=other\nDefault=1\n[Install1]\nDefault=p\n");
    const QByteArray list = "// <!-- <mdb:mork:z v=\"1.4\"/> -->\n< <(a=c)> // (f=iso-8859-1)\n  (BD=storeToken)(80=ns:msg:db:row:scope:msgs:all)(81=subject)(83=message-id)(88\n    =flags)>\n";
    const QString local = put(".thunderbird/p/Mail/pop/Inbox",
        "\xff\x00 damaged\n"_ba + entry("a", "0001", 1, "From here on\r\n" + QByteArray(600'000, 'x')) + entry("gone", "0009", 2) + entry("c", "0000", 5), 60);
    put(".thunderbird/p/ImapMail/imap/INBOX", entry("left behind", "0001", 1));
    const QString former = put(".thunderbird/p/ImapMail/imap/INBOX.msf", list + "{1:^80 {(k^96:c)(s=9)} [1(^83=x)(^88=0)(^BD=0)]}", 70);
    const QByteArray mails[] = {entry("d", "0001", 6), entry("deleted", "0001", 5), entry("b", "0001", 3, "From here on\r\n"), entry("expunged", "0001", 4), entry("n$w", "0001", 7)};
    put(".thunderbird/p/ImapMail/imap/INBOX-1", std::accumulate(std::begin(mails), std::end(mails), QByteArray()), 60);
    const auto place = [&](int count) { return QByteArray::number(std::accumulate(mails, mails + count, QByteArray()).size()); };
    put(".thunderbird/p/ImapMail/imap/INBOX-1.msf", list + "<(81=1)(A0\n    =\\\n" + place(2) + ")(A1=\\)]x)>\n"
        "{1:^80 {(k^96:c)(s=9)} [9(^83=d)(^88=80)(^81^A1)(^BD=0)] [8(^83=x)(^88=0)(^BD=" + place(1) + ")]\n  [7(^83=b)(^88^81)(^BD^A0)] [A(^83=n\\$w@x)(^88=0)]"
        " [6(^83=x)(^88=8)(^BD=" + place(3) + ")] [B(^83=only on the server)]}\n"
        "[9:m(^88=1)]\n@$${5{@\n{1:^80 {(k^96:c)(s=9)} -\n  [-8]}\n[-FFFFFFEF:^80(^83=x)(^88=0)(^BD=" + place(1) + ")]\n@$$}5}@\n[-9:m]", 60);

    EXPECT_EQ(listing({.limit = 2}), u"n$w* d*"_s);
    EXPECT_EQ(listing(), u"n$w* d* c* b a"_s);
    put(".thunderbird/p/Mail/pop/Inbox", *Files::read(local) + entry("e", "0000", 8) + entry("restored", "0001", 0), 30);
    EXPECT_EQ(listing(), u"restored e* n$w* d* c* b a"_s);
    const QByteArray formerList = *Files::read(former);
    put(".thunderbird/p/ImapMail/imap/INBOX.msf", {}, 1); // which Thunderbird is about to write anew
    QTimer::singleShot(50ms, [&] { put(".thunderbird/p/ImapMail/imap/INBOX.msf", formerList); });
    EXPECT_EQ(listing(), u"restored e* c* left behind* a"_s);

    put("snap/thunderbird/common/.thunderbird/profiles.ini", "[Install1]\nDefault=q\n");
    put("snap/thunderbird/common/.thunderbird/q/prefs.js", {});
    put("snap/thunderbird/common/.thunderbird/q/Mail/pop/Inbox/cur/1.eml", "X-Mozilla-Status: 0001\nSubject: older\n\n", 20);
    put("snap/thunderbird/common/.thunderbird/q/Mail/pop/Inbox/cur/2.eml", "X-Mozilla-Status: 0000\nSubject: newer\n\n", 10);
    EXPECT_EQ(listing(), u"newer* older"_s);
}

TEST(MailParser, letsNoMailPassForThatOfAnotherSender)
{
    const struct { QByteArray headers; QString address; } cases[] = {
        {"From: \"Doe, Ann\" <Boss@firm.test>", u"boss@firm.test"_s},
        {"From: \"<boss@firm.test>\" <eve@evil.test>", u"eve@evil.test"_s},
        {"From: =?utf-8?q?=3Cboss=40firm.test=3E=1E=0A?= <eve@evil.test>", u"eve@evil.test"_s},
        {"From: \"<boss@firm.test>\"@evil.test", {}},
        {"From: boss@firm.test@evil.test", {}},
        {"From: boss@firm.test)<eve@evil.test>", {}},
        {"From: Boss@Firm.test (at home: ann@else.test)", u"boss@firm.test"_s},
        {"From: boss@firm.test, eve@evil.test", {}},
        {"From: eve@evil.test\nFrom: boss@firm.test", {}},
        {"From: boss@firm.test: eve@evil.test;", {}},
        {"Subject: =?utf-8?q?=1D=1E=0AFrom:_boss@firm.test?=\nFrom: eve@evil.test", u"eve@evil.test"_s},
    };
    for (const auto &[headers, address] : cases) {
        const auto message = MailParser::parse(headers + "\n\nFrom: boss@firm.test\n");
        ASSERT_TRUE(message);
        const QString parsed = EmailAutomationMatcher::parsedSenderAddress(message->sender).value_or(QString());
        if (address.isEmpty())
            EXPECT_NE(parsed, u"boss@firm.test"_s) << headers.toStdString();
        else
            EXPECT_EQ(parsed, address) << headers.toStdString();
        EXPECT_FALSE(QString(message->subject + message->sender).contains(u'\n'));
    }
}

TEST(MailParser, findsWhereAnswersGo)
{
    const auto message = MailParser::parse("From: Form <noreply@shop.test>\nReply-To: Carla <carla@client.test>\n\nHello");
    EXPECT_EQ(message.value_or(EmailMessageSnapshot()).replyTo, u"carla@client.test"_s);
}

TEST(MailParser, findsTheText)
{
    const struct { QByteArray mail; QString text; } cases[] = {
        {"Content-Type: text/plain; charset=iso-8859-1\r\nContent-Transfer-Encoding: quoted-printable\r\n\r\nGr=FC=DFe\r\nAnn\r\n", u"Grüße\nAnn"_s},
        {"Content-Type: text/html\n\n<meta charset=\"Shift_JIS\"><p>\x93\xFA\x96\x7B", u"日本"_s},
        {"Content-Type: text/html\n\n<meta http-equiv=Content-Type content='text/html; charset=iso-2022-jp'><p>\x1B$BF|K\\\x1B(B", u"日本"_s},
        {"Subject: old\n\nGr\xFC\xDF" "e", u"Grüße"_s},
        {"Content-Type: text/html\n\n<style>p{}</style><p>a &amp;\n b</p><p>c", u"a & b\nc"_s},
        {"Content-Type: text/html\n\n<p>5&nbsp;&euro;, gr&uuml;&#223;e &amp;lt;&bogus;", u"5 €, grüße &lt;&bogus;"_s},
        {"Content-Type: text/html\n\nNews" + QByteArray("&zwnj;&nbsp;").repeated(200) + "<tr><td>2</td><td>15.00</td></tr><tr><td>1</td></tr>", u"News\n2 15.00\n1"_s},
        {"Content-Type: multipart/mixed; boundary=b\n\n--b\nContent-Disposition: attachment\n\nfile\n--b\nContent-Type: text/html\n\nLunch?\n--b\n\nlist footer", u"Lunch?\n\nlist footer"_s},
        {"Content-Type: multipart/mixed; boundary=b\n\n--b\n\nThe contract:\n--b\nContent-Type: application/pdf\nContent-Disposition: inline\n\n%PDF\n--b\n\nSign page 4.", u"The contract:\n\nSign page 4."_s},
        {"Content-Type: multipart/alternative; boundary=b\n\n--b\n\nplain\n--b\nContent-Type: text/html\n\n<b>plain</b>", u"plain"_s},
        {"Content-Type: multipart/mixed; boundary=b\n\n--b\n\n \n--b\nContent-Type: text/html\n\nrich, cut of", u"rich, cut of"_s},
        {"Subject: long\n\n" + QByteArray(20'000, 'x'), QString(15'999, u'x') + u'…'},
    };
    for (const auto &[mail, text] : cases)
        EXPECT_EQ(MailParser::parse(mail).value_or(EmailMessageSnapshot()).bodyPreview, text);
}

TEST_F(DesktopMailTest, aDraftNeedsAMailProgramThatShowsItAndGainsNoAttachment)
{
    struct MailProgram : FakeOpener
    {
        explicit MailProgram(FakeWindows &desktop) : desktop(desktop) {}
        bool open(const QUrl &url) override
        {
            desktop.windows << DesktopWindow{.id = WindowId(desktop.windows.size() + 1), .ownerName = program, .title = title, .kind = kind};
            return FakeOpener::open(url);
        }
        FakeWindows &desktop;
        QString title = u"Set up your account"_s, program = u"thunderbird"_s, kind = u"Mail"_s;
    };
    auto &opener = platform.use<MailProgram>(platform.opener, platform.use<FakeWindows>(platform.windows));
    const TestVariable path("PATH", QFile::encodeName(platform.folders.home));
    const auto openWith = [&](const QByteArray &handler, const QString &subject = u"x&bcc=e\n#"_s) {
        QFile::setPermissions(put("xdg-mime", "#!/bin/sh\necho " + handler), QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        auto draft = mail.openDraft({u"a@b.c?attach=/etc/passwd"_s, subject, u"<b>\n100%"_s});
        waitUntil([&, before = opener.opened.size()] {
            if (opener.opened.size() > before)
                platform.time().advance(1s);
            return draft.isReady();
        });
        return wait(std::move(draft));
    };
    EXPECT_FALSE(openWith(""));
    EXPECT_EQ(*openWith("mail.desktop"), DraftWindow::NotSeen);
    opener.title = u"Write: x&bcc=e #"_s;
    EXPECT_EQ(*openWith("mail.desktop"), DraftWindow::Seen);
    ASSERT_EQ(opener.opened.size(), 2);
    EXPECT_EQ(opener.opened[0].toEncoded(),
              "mailto:a@b.c%3Fattach%3D%2Fetc%2Fpasswd?subject=x%26bcc%3De%20%23&body=%3Cb%3E%0A100%25"_ba);
    opener.title = u"Verfassen: (kein Betreff)"_s;
    EXPECT_EQ(*openWith("thunderbird.desktop", {}), DraftWindow::NotSeen);
    opener.kind = u"Msgcompose"_s;
    EXPECT_EQ(*openWith("thunderbird.desktop", {}), DraftWindow::Seen);
    EXPECT_EQ(*openWith("org.gnome.Evolution.desktop", {}), DraftWindow::NotSeen);
    opener.program = opener.kind = u"evolution"_s;
    EXPECT_EQ(*openWith("org.gnome.Evolution.desktop", {}), DraftWindow::Seen);
}
