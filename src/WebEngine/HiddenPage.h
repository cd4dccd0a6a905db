#pragma once

#include "Platform/DelayedWork.h"

#include <QCoroTask>
#include <QUrl>

#include <stop_token>

class QQmlEngine;

/// A web page that nobody sees, and that keeps nothing. It is gone when its text has been read.
class HiddenPage : public QObject
{
    Q_OBJECT

public:
    /// What it shows a few seconds after it has loaded. Empty if it fails, takes more than 14 seconds in all, or would be
    /// read as root.
    [[nodiscard]] static QCoro::Task<QString> loadInnerText(QQmlEngine *engine, QUrl url, std::stop_token stop);

private:
    Q_SLOT void readOnceSettled();
    Q_SLOT void finish(const QString &text);
    Q_SIGNAL void finished();

    QObject *m_view = nullptr;
    std::optional<QString> m_text;
    DelayedWork m_settle;
};
