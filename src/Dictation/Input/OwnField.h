#pragma once

#include <QPointer>
#include <QString>

#include <memory>

/// The text field of this program that was typed in when the dictation began. Main thread only.
class OwnField
{
public:
    OwnField() = default;
    /// Empty if no field of this program has the keys.
    static OwnField typedIn();

    explicit operator bool() const { return m_item; }
    bool isSecret() const { return m_isSecret; }
    QString selectedText() const { return m_selected; }
    struct Sides
    {
        QString before, replaced, after;
    };
    /// What a text that is inserted now would stand between.
    Sides sides() const;
    /// Inserts the text where it was spoken, in front of what was typed since. False if the field is gone.
    bool insert(const QString &text) const;

private:
    QPointer<QObject> m_item;
    bool m_isSecret = false;
    QString m_selected;
    std::shared_ptr<QString> m_before; ///< what stood before it; one for all texts that were spoken at that place
};
