/*
 * Holds the jobs that talk turns left behind and picks out the unfinished ones.
 */
#include "Voice/Talk/BackgroundTalkWork.h"

#include "Platform/Platform.h"

BackgroundTalkWork &BackgroundTalkWork::shared()
{
    return Platform::current().shared<BackgroundTalkWork>();
}

QList<BackgroundTalkJob> BackgroundTalkWork::active() const
{
    using enum BackgroundTalkJob::Status;
    QList<BackgroundTalkJob> found = jobs();
    // This filters a copy, so finished jobs stay in the stored list.
    found.removeIf([](const BackgroundTalkJob &job) { return job.status != Queued && job.status != Running; });
    return found;
}

#include "moc_BackgroundTalkWork.cpp"
