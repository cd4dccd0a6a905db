#pragma once

#include <QPointer>
#include <QString>

/// The text field of ours that the user was typing in when he began to speak. Main thread only.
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
    int m_start = 0; ///< of that
};
