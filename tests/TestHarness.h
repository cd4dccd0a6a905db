#pragma once

#include "Platform/Storage/Files.h"

#include "TestPlatform.h"

#include <QFile>

#include <gtest/gtest.h>

/// Installs a harness that defines `functions` and then runs the script on its input, without its pauses.
inline void installHarness(const TestPlatform &platform, const char *name, const QByteArray &functions)
{
    const QString path = platform.folders.home + QLatin1String("/.local/bin/") + QLatin1String(name);
    ASSERT_TRUE(Files::replace(path,
                               "#!/usr/bin/python3\nimport os, sys, time\ntime.sleep = lambda seconds: None\n" + functions
                                   + "\nexec(sys.stdin.read())\n"));
    QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
}
