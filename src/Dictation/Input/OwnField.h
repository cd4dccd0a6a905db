#pragma once

#include "Dictation/Input/TextAnchors.h"

#include <QPointer>

/// The text field of ours that the user was typing in when he began to speak, and his place in it. Main thread only.
class OwnField
{
public:
    OwnField() = default;
    /// None of ours has the keys: it is empty.
    static OwnField typedIn();

    explicit operator bool() const { return m_item; }
    bool isSecret() const { return m_isSecret; }
    QString selectedText() const { return m_selected; }
    /// As if it were typed there, wherever the user is by now. False if the field is gone.
    bool insert(const QString &text) const;

private:
    QPointer<QObject> m_item;
    bool m_isSecret = false;
    QString m_selected;
    TextAnchors::Held m_anchor; ///< none in a secret one
};
