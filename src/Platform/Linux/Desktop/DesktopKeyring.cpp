/*
 * Keeps one text in the desktop's keyring by way of QKeychain. `read` and `write` run their job in
 * an event loop of their own, so they return only when it is done, while other events are still
 * handled. `read` tells apart an entry that does not exist, which gives empty bytes, and a keyring
 * that cannot be read, which gives a reason. Meanwhile `look` follows the signals of the secret
 * service and emits `opened` when the keyring turns out to be unlocked.
 */
#include "Platform/Linux/Desktop/DesktopKeyring.h"

#include "Platform/Linux/BusQuestion.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>
#include <QDBusServiceWatcher>
#include <QEventLoop>
#include <qt6keychain/keychain.h>

using namespace Qt::StringLiterals;

static const QString secretService = u"org.freedesktop.secrets"_s;
static const QString entryName = u"Brillhaven"_s;

static QDBusPendingReply<QDBusVariant> askWhetherLocked()
{
    QDBusMessage question = QDBusMessage::createMethodCall(secretService, u"/org/freedesktop/secrets/aliases/default"_s,
                                                           u"org.freedesktop.DBus.Properties"_s, u"Get"_s);
    question << u"org.freedesktop.Secret.Collection"_s << u"Locked"_s;
    // Merely asking should not start a keyring service.
    question.setAutoStartService(false);
    return QDBusConnection::sessionBus().asyncCall(question, 2000);
}

// An error or a missing answer counts as locked.
static bool saysOpen(const QDBusPendingReply<QDBusVariant> &reply)
{
    return reply.isValid() && !reply.value().variant().toBool();
}

/// The reason why the job failed, if it did.
static std::optional<QString> run(QKeychain::Job &job)
{
    // The job is a local variable of the caller, so it must not delete itself.
    job.setAutoDelete(false);
    job.setKey(u"secrets"_s);
    bool isDone = false;
    QEventLoop loop;
    QObject::connect(&job, &QKeychain::Job::finished, &loop, [&] {
        isDone = true;
        loop.quit();
    });
    job.start();
    loop.exec();
    // The loop can also end because the program quits. The job may then show no error, though
    // nothing was read or written.
    if (!isDone)
        return u"It gave no answer."_s;
    return job.error() == QKeychain::NoError ? std::nullopt : std::optional(job.errorString());
}

DesktopKeyring::DesktopKeyring()
{
    QDBusConnection bus = QDBusConnection::sessionBus();
    const auto *watcher = new QDBusServiceWatcher(secretService, bus, QDBusServiceWatcher::WatchForRegistration, this);
    connect(watcher, &QDBusServiceWatcher::serviceRegistered, this, &DesktopKeyring::look);
    // Unlocking a keyring that is already running registers no service, so the watcher alone would
    // miss it.
    bus.connect(secretService, u"/org/freedesktop/secrets"_s, u"org.freedesktop.Secret.Service"_s,
                u"CollectionChanged"_s, this, SLOT(look()));
}

/// KDE has no wallet yet. Reading from it would ask the user to create one.
bool DesktopKeyring::isMissing()
{
    const QString version = qEnvironmentVariable("KDE_SESSION_VERSION");
    if (version.isEmpty())
        return false;
    // With version 6 this asks org.kde.kwalletd6 at /modules/kwalletd6.
    const QVariant wallets = BusQuestion{.service = u"org.kde.kwalletd"_s + version,
                                         .path = u"/modules/kwalletd"_s + version,
                                         .interface = u"org.kde.KWallet"_s,
                                         .method = u"wallets"_s,
                                         .limitMs = 5000}
                                 .answer(QDBusConnection::sessionBus());
    // Without a valid answer the wallet does not count as missing, and reading goes ahead.
    return wallets.isValid() && wallets.toStringList().isEmpty();
}

Result<QByteArray, QString> DesktopKeyring::read()
{
    if (isMissing())
        return QByteArray();
    QKeychain::ReadPasswordJob job(entryName);
    const auto problem = run(job);
    if (!problem)
        return job.textData().toUtf8();
    if (job.error() != QKeychain::EntryNotFound)
        return *problem;
    // The keyring says "not found" also when the user refuses to unlock it.
    auto reply = askWhetherLocked();
    reply.waitForFinished();
    // "Not found" is believed only if the keyring is surely open.
    if (!saysOpen(reply))
        return u"There is none, or it is locked."_s;
    return QByteArray();
}

// The content passes through a QString, so only valid UTF-8 comes back from `read` unchanged.
std::optional<QString> DesktopKeyring::write(const QByteArray &content)
{
    QKeychain::WritePasswordJob job(entryName);
    job.setTextData(QString::fromUtf8(content));
    return run(job);
}

// Does not wait for the answer, as it is called by signals. `opened` may come repeatedly, since
// each change to an open keyring leads here.
void DesktopKeyring::look()
{
    auto *watcher = new QDBusPendingCallWatcher(askWhetherLocked(), this);
    connect(watcher, &QDBusPendingCallWatcher::finished, this, [this, watcher] {
        watcher->deleteLater();
        if (saysOpen(*watcher))
            Q_EMIT opened();
    });
}
