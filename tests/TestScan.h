#pragma once

#include "Platform/Storage/Files.h"
#include "Sessions/Discovery/ScanContext.h"

#include "FakeProcesses.h"
#include "TestPlatform.h"

#include <QFile>

#include <gtest/gtest.h>

/// A desktop on which scanners look for sessions: `findSomeSessions(desk.context())`.
struct TestScan
{
    TestPlatform platform;
    const QString home = platform.folders.home;
    FakeProcesses &processes = static_cast<FakeProcesses &>(*(platform.processes = std::make_unique<FakeProcesses>()));
    QProcessEnvironment environment;
    ProcessCache processCache{processes, *platform.clock};
    DiscoveryCaches caches;

    /// Sees the processes as they are now.
    ScanContext context(ScanScope scope = ScanScope::Live)
    {
        return {platform, environment, processCache, caches, scope, ProcessCache::Rebuild::Forced};
    }

    QDateTime ago(std::chrono::milliseconds age) const { return platform.clock->now().addMSecs(-age.count()); }

    /// Makes a file that was last written `age` ago, and gives its whole path.
    QString write(const QString &belowHome, const QByteArray &content, std::chrono::milliseconds age = {}) const
    {
        QFile file(home + u'/' + belowHome);
        EXPECT_TRUE(Files::replace(file.fileName(), content) && file.open(QIODevice::Append)
                    && file.setFileTime(ago(age), QFile::FileModificationTime));
        return file.fileName();
    }
};
