/*
 * Keeps secrets in memory and saves them from a worker thread, in the keyring if possible and
 * otherwise in a private file. What the keyring holds is in m_values, and what it has yet to take
 * is in m_changes, which wins when a value is asked for. The worker first reads the file into
 * m_changes, then sleeps in m_idle until the keyring opens, a secret is set or the object ends.
 * The lock m_guard covers the state that the threads share, and is released before anything that
 * may wait for the keyring.
 */
#include "Platform/Linux/Desktop/KeyringSecrets.h"

#include "Platform/Log.h"
#include "Platform/Storage/JsonFile.h"
#include "Platform/Storage/PrivateFile.h"
#include "Platform/Storage/StorageNews.h"

#include <QFile>
#include <QTimer>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

using Entries = QMap<QString, QString>;

static QByteArray written(const Entries &entries)
{
    QJsonObject object;
    for (auto entry = entries.begin(); entry != entries.end(); ++entry)
        object.insert(entry.key(), entry.value());
    return Json::text(object);
}

// Nothing means an unknown form, which must stay distinct from an object without entries: the
// keyring may be written after the latter only.
static std::optional<Entries> entriesIn(const QJsonValue &value)
{
    if (!value.isObject())
        return {};
    Entries entries;
    const QJsonObject object = value.toObject();
    for (auto entry = object.begin(); entry != object.end(); ++entry)
        entries.insert(entry.key(), entry.value().toString());
    return entries;
}

KeyringSecrets::KeyringSecrets(std::unique_ptr<Keyring> keyring, QString file, std::chrono::milliseconds patience)
    : m_keyring(std::move(keyring)),
      m_file(std::move(file)),
      m_patience(patience),
      m_worker(QThread::create([this] { work(); }))
{
    // Its queued calls and timers have to run in the worker's thread.
    m_idle.moveToThread(m_worker.get());
    connect(m_keyring.get(), &Keyring::opened, this, [this] {
        const std::scoped_lock lock(m_guard);
        m_hasOpened = true;
        wakeWorker();
    });
    m_worker->start();
}

KeyringSecrets::~KeyringSecrets()
{
    bool isSafe = false;
    {
        const std::scoped_lock lock(m_guard);
        m_isEnding = true;
        isSafe = m_changes.isEmpty();
        wakeWorker();
    }
    // With changes pending, the worker gets some time to save them. After that, or if there are
    // none, its wait for the keyring is cut short.
    if (isSafe || !m_worker->wait(QDeadlineTimer(m_patience)))
        m_worker->quit(); // ends a wait for the keyring
    // Without a limit, because the worker uses the members until it returns.
    m_worker->wait();
}

QString KeyringSecrets::value(const QString &name) const
{
    const std::scoped_lock lock(m_guard);
    const auto change = m_changes.find(name);
    return change == m_changes.end() ? m_values.value(name) : *change;
}

void KeyringSecrets::set(const QString &name, const QString &value)
{
    const std::scoped_lock lock(m_guard);
    // An empty value stands for removal: it hides the keyring's value at once, and writeKeyring
    // drops the entry.
    m_changes.insert(name, value);
    m_hasChanged = true;
    wakeWorker();
    // The worker may be waiting for a user who never unlocks the keyring.
    const auto checkLater = [this] { QTimer::singleShot(m_patience, &m_idle, [this] { writeFile(); }); };
    QMetaObject::invokeMethod(&m_idle, checkLater, Qt::QueuedConnection);
}

bool KeyringSecrets::isReady() const
{
    const std::scoped_lock lock(m_guard);
    return m_isReady;
}

void KeyringSecrets::wakeWorker()
{
    // Set the flags before this call. A quit that arrives before the worker sleeps stays queued
    // and ends the next sleep, or is used up by another event loop, after which work looks at the
    // flags again.
    QMetaObject::invokeMethod(&m_idle, &QEventLoop::quit, Qt::QueuedConnection);
}

void KeyringSecrets::work()
{
    readFile();
    bool isKeyringRead = false; // before that, writing would destroy what it holds
    while (true) {
        std::unique_lock lock(m_guard);
        // The flags are taken and cleared in one go, so a change that comes during the work below
        // leads to another round.
        const bool hasOpened = std::exchange(m_hasOpened, false);
        const bool hasChanged = std::exchange(m_hasChanged, false);
        const bool isEnding = m_isEnding;
        lock.unlock();
        if (!hasOpened && !hasChanged) {
            if (isEnding) {
                if (m_isFileBehind)
                    writeFile();
                return;
            }
            m_idle.exec();
            continue;
        }
        // A keyring that has been read isn't read again, unless it refused a write: that resets
        // isKeyringRead, and the next opening starts afresh.
        if (hasOpened && !isKeyringRead)
            isKeyringRead = readKeyring();
        // A user who declined to create a keyring is asked again only when there is a new secret.
        if (isKeyringRead && (hasChanged || !m_keyring->isMissing()))
            isKeyringRead = writeKeyring();
        if (!isKeyringRead && hasChanged)
            writeFile();
    }
}

void KeyringSecrets::readFile()
{
    if (!QFile::exists(m_file))
        return;
    PrivateFile::closeToOthers(m_file);
    std::optional<Entries> earlier = entriesIn(JsonFile::read(m_file));
    if (!earlier) {
        (void)Files::moveAside(m_file); // where that fails, nothing can be written either
        return;
    }
    const std::scoped_lock lock(m_guard);
    // What was set since the start is newer than the file: with a=1 and b=2 in the file and b=3
    // set, a=1 and b=3 remain. All of it then counts as not yet in the keyring.
    earlier->insert(m_changes);
    m_changes = *std::move(earlier);
}

bool KeyringSecrets::readKeyring()
{
    const auto content = m_keyring->read();
    const auto entries = !content ? std::nullopt : content->isEmpty() ? Entries() : entriesIn(Json::parse(*content));
    std::unique_lock lock(m_guard);
    // The wait was cut short by the destructor, which is no failure to report.
    if (m_isEnding && !entries)
        return false;
    if (entries)
        m_values = *entries;
    // Ready even if reading failed: the values from the file are all there is then, and nobody
    // should wait longer.
    m_isReady = true;
    lock.unlock();
    QMetaObject::invokeMethod(this, &Secrets::ready, Qt::QueuedConnection);
    if (!entries)
        log(u"[Secrets] The keyring can't be read, so new secrets go to a file that only you can read: "_s
            + (content ? u"its entry has an unknown form"_s : content.error()));
    return entries.has_value();
}

/// False if the keyring refused.
bool KeyringSecrets::writeKeyring()
{
    std::unique_lock lock(m_guard);
    if (m_changes.isEmpty())
        return true;
    // A copy, since set may change the original while the keyring waits for the user.
    const Entries changes = m_changes;
    Entries all = m_values;
    all.insert(changes);
    // From a=1 and b=2, with the changes b="" and c=3, this leaves a=1 and c=3.
    all.removeIf([](const auto &entry) { return entry.value().isEmpty(); });
    const bool isNews = all != m_values; // otherwise the user might be asked to create a keyring that stays empty
    lock.unlock();

    if (const auto problem = isNews ? m_keyring->write(written(all)) : std::nullopt) {
        log(u"[Secrets] The keyring took no change, so it goes to a file that only you can read: "_s + *problem);
        return false;
    }
    // Only now that the keyring has everything may the file go; before, a crash could lose the
    // secrets.
    QFile::remove(m_file);

    lock.lock();
    m_values = all;
    // If b=3 was written and b has become 5 meanwhile, the values differ, so 5 stays for the next
    // round.
    m_changes.removeIf([&changes](const auto &entry) { // what was set meanwhile stays
        return changes.contains(entry.key()) && changes.value(entry.key()) == entry.value();
    });
    return true;
}

// Runs in the worker's thread only, so m_isFileBehind and m_willTryAgain need no lock.
void KeyringSecrets::writeFile()
{
    std::unique_lock lock(m_guard);
    const Entries changes = m_changes;
    lock.unlock();
    if (changes.isEmpty() && !m_isFileBehind)
        return;
    const auto saved = changes.isEmpty() ? std::monostate() // the keyring has taken them meanwhile
                                         : Files::replace(m_file, written(changes), Files::Readers::OwnerOnly);
    // The user is told when saving begins to fail and when it works again, not at each attempt
    // between.
    const bool wasBehind = std::exchange(m_isFileBehind, !saved);
    if (saved && wasBehind)
        StorageNews::tellSaved(m_file, u"Keys are saved now."_s);
    if (!saved && !wasBehind) {
        log(u"[Secrets] "_s + saved.error().sentence);
        StorageNews::tellUnsaved(m_file, u"Keys are not saved yet: "_s + saved.error().sentence);
    }
    // One timer at most is under way: if the flag was already set, the pending attempt will do.
    if (saved || std::exchange(m_willTryAgain, true))
        return;
    QTimer::singleShot(5s, &m_idle, [this] {
        // Cleared first, or a renewed failure couldn't start the next timer.
        m_willTryAgain = false;
        writeFile();
    });
}
