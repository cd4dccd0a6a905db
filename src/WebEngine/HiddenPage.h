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
    /// The text that the page shows a few seconds after it has loaded. Empty if it fails or takes more than 14 seconds
    /// in all, and for root, as the engine then has no sandbox.
    [[nodiscard]] static QCoro::Task<QString> loadInnerText(QQmlEngine *engine, QUrl url, std::stop_token stop);

private:
    Q_SLOT void readOnceSettled();
    Q_SLOT void finish(const QString &text);
    Q_SIGNAL void finished();

    QObject *m_view = nullptr;
    std::optional<QString> m_text;
    DelayedWork m_settle;
};
