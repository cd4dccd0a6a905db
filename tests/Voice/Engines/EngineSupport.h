#pragma once

#include "Voice/Engines/SpeechError.h"
#include "Voice/Engines/ToneModel.h"

#include <QFile>

/// The text, or the sentence of the failure after a "!".
inline QString said(QCoro::Task<Transcription> task)
{
    const Transcription heard = wait(std::move(task));
    return heard ? *heard : u'!' + heard.error().sentence;
}

inline QString writeFile(const QString &path, const QByteArray &content)
{
    EXPECT_TRUE(Files::replace(path, content));
    return path;
}

inline QString writeProgram(const QString &path, const QByteArray &script)
{
    QFile::setPermissions(writeFile(path, "#!/bin/sh\n" + script), QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    return path;
}

inline QByteArray contentOf(const QString &path)
{
    return Files::read(path).value_or(QByteArray());
}
