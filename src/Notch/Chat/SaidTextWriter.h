#pragma once

#include "Agent/OrchestratorChatMessage.h"
#include "Platform/Published.h"

#include <QPointer>
#include <QQuickTextDocument>
#include <QtQml/qqmlregistration.h>

/// Writes the words of the user or the system into a text view as they are, a long text in batches.
class SaidTextWriter : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    PUBLISHED(OrchestratorChatMessage, message, setMessage)
    PUBLISHED(double, lineSpacing, setLineSpacing)

public:
    SaidTextWriter();

    Q_INVOKABLE void writeInto(QQuickTextDocument *document);

private:
    void write();
    void writeMore();

    QPointer<QTextDocument> m_document;
    QString m_text;
    qsizetype m_writtenLength = 0;
    bool m_comesInBatches = false;
};
