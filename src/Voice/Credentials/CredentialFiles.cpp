#include "Voice/Credentials/CredentialFiles.h"

#include "Platform/Background.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Files.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Storage/PrivateFile.h"

#include <QHash>

using namespace std::chrono_literals;

namespace {

constexpr auto freshFor = 2s;

struct Memory
{
    struct Entry
    {
        QByteArray content;
        Clock::Duration askedAt;
    };

    static Memory &shared() { return Platform::current().shared<Memory>(); }

    std::mutex reading; ///< so that an older content never replaces a newer one
    std::mutex guard;
    QHash<QString, Entry> entries;
};

} // namespace

QByteArray CredentialFiles::read(const QString &path)
{
    if (QThread::currentThread() != QCoreApplication::instance()->thread())
        return reread(path);

    Memory &memory = Memory::shared();
    std::unique_lock lock(memory.guard);
    const auto known = memory.entries.find(path);
    if (known == memory.entries.end()) {
        lock.unlock();
        return reread(path);
    }
    if (const auto now = Platform::current().clock->elapsed(); now - known->askedAt >= freshFor) {
        known->askedAt = now;
        Background::run(nullptr, [path] { return reread(path); }, [](const QByteArray &) {});
    }
    return known->content;
}

QByteArray CredentialFiles::reread(const QString &path)
{
    Memory &memory = Memory::shared();
    const std::scoped_lock oneAtATime(memory.reading);
    // the modes of other tools' files stay as they are
    if (Paths::isWithin(path, Platform::current().folders.dotFolder()))
        PrivateFile::closeToOthers(path);
    const QByteArray content = Files::read(path).value_or(QByteArray());
    const std::scoped_lock lock(memory.guard);
    memory.entries.insert(path, {content, Platform::current().clock->elapsed()});
    return content;
}

void CredentialFiles::forgetAll()
{
    Memory &memory = Memory::shared();
    const std::scoped_lock lock(memory.reading, memory.guard);
    memory.entries.clear();
}
