#include "Platform/Storage/StorageNews.h"

#include <QPointer>
#include <QStringList>

#include <mutex>

namespace {

struct Listener
{
    std::mutex guard;
    QStringList untold;
    QPointer<QObject> context;
    std::function<void(const QString &)> show;
};

} // namespace

static Listener &listener()
{
    static Listener one;
    return one;
}

/// Under the guard.
static void pass(Listener &to)
{
    if (!to.context)
        return;
    for (const QString &sentence : std::exchange(to.untold, {}))
        QMetaObject::invokeMethod(to.context, [show = to.show, sentence] { show(sentence); }, Qt::QueuedConnection);
}

void StorageNews::tell(const QString &sentence)
{
    Listener &to = listener();
    const std::scoped_lock lock(to.guard);
    if (!to.untold.contains(sentence))
        to.untold << sentence;
    pass(to);
}

void StorageNews::listen(QObject *context, std::function<void(const QString &)> show)
{
    Listener &to = listener();
    const std::scoped_lock lock(to.guard);
    to.context = context;
    to.show = std::move(show);
    pass(to);
}
