#pragma once

#include <QString>

/// Keeps lines of Qt that tell of no fault from standard error. Calling it again changes nothing.
template<bool (*isHarmless)(const QMessageLogContext &, QtMsgType, const QString &)>
void dropHarmlessQtMessages()
{
    static QtMessageHandler former =
        qInstallMessageHandler([](QtMsgType type, const QMessageLogContext &context, const QString &message) {
            if (former && !isHarmless(context, type, message))
                former(type, context, message);
        });
}
