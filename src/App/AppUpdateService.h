#pragma once

#include "Platform/Published.h"

#include <QUrl>

/// Whether there is a newer version. Nothing looks for one yet.
class AppUpdateService : public QObject
{
    Q_OBJECT
    PUBLISHED(bool, isOutdated, setIsOutdated)
    PUBLISHED(QString, lastCheckDetail, setLastCheckDetail)
    PUBLISHED(QUrl, downloadURL, setDownloadURL)

public:
    static AppUpdateService &shared();

    Q_INVOKABLE void openDownload() const;
};
