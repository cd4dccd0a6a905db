#pragma once

#include <QFutureWatcher>
#include <QtConcurrentRun>

namespace Background {

/// Runs `work` on another thread and gives its result to `done` on the thread of `context`, unless that is gone by then.
/// `work` must not use `context`.
template<typename Work, typename Done>
void run(QObject *context, Work work, Done done, QThreadPool *threads = QThreadPool::globalInstance())
{
    auto *watcher = new QFutureWatcher<std::invoke_result_t<Work>>(context);
    QObject::connect(watcher, &QFutureWatcherBase::finished, context, [watcher, done = std::move(done)] {
        watcher->deleteLater();
        done(watcher->result());
    });
    watcher->setFuture(QtConcurrent::run(threads, std::move(work)));
}

} // namespace Background
