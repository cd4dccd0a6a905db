#pragma once

#include "App/KeyedListModel.h"

#include <QtQml/qqmlregistration.h>

/// The sections of a reply. While it streams, its pieces are read in batches.
class ChatBodyModel : public KeyedListModel
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString text READ text WRITE setText NOTIFY textChanged)

public:
    QString text() const { return m_text; }
    void setText(const QString &text);
    Q_SIGNAL void textChanged();

private:
    void read();

    QString m_text;
    QString m_readText;
    bool m_isResting = false;
};
