#pragma once

#include "Platform/Storage/Files.h"

#include "Support.h"
#include "TestPlatform.h"

#include <QFile>

/// A file of that size below the home folder. It takes no room on the disk.
inline QString putFile(const Platform &platform, const char *name, qint64 size = 60'000'000)
{
    const QString path = platform.folders.home + u'/' + QLatin1String(name);
    EXPECT_TRUE(Files::replace(path, {}) && QFile::resize(path, size));
    return path;
}

inline void putScript(const Platform &platform, const char *name, const QByteArray &lines)
{
    const QString path = platform.folders.home + u'/' + QLatin1String(name);
    EXPECT_TRUE(Files::replace(path, "#!/bin/sh\n" + lines + '\n'));
    QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
}

/// Lets the pauses of a launch pass.
template<typename Condition>
bool passTimeUntil(TestPlatform &platform, Condition condition)
{
    return waitUntil([&] {
        platform.time().advance(std::chrono::milliseconds(100));
        return condition();
    });
}
