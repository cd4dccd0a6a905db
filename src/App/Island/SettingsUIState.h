#pragma once

#include <QHash>
#include <QObject>

#include <optional>

/// The place in the settings where the user is. It is kept while they are closed.
class SettingsUIState : public QObject
{
    Q_OBJECT
    Q_PROPERTY(double scrolled MEMBER m_scrolled) ///< how far down the tab the user was when the settings closed

public:
    static SettingsUIState &shared();

    /// Always the id of a tab.
    const QString &tabRaw() const { return m_tabRaw; }
    /// The section that `selectTab` asked for. It is shown whenever its tab is.
    const std::optional<QString> &foldedSection() const { return m_foldedSection; }

    /// Takes the id of a tab or the name of a page, such as "guardrails". Doesn't open the settings.
    Q_INVOKABLE void selectTab(const QString &name);
    void prepareOnOpen();
    /// The settings next open at the top of their tab, or at the section that was asked for.
    void startAtTop() { m_scrolled = 0; }

    /// The texts of a form whose button was not pressed yet. A page forgets them when it is left, so they are kept here.
    Q_INVOKABLE QStringList unfinished(const QString &form) const { return m_unfinished.value(form); }
    Q_INVOKABLE void keepUnfinished(const QString &form, const QStringList &texts) { m_unfinished[form] = texts; }

Q_SIGNALS:
    /// Also if the tab was shown already.
    void tabSelected();
    /// Has all pages that are shown read their settings again.
    void settingChanged();
    void quitChosen();

private:
    QString m_tabRaw = QStringLiteral("voice");
    std::optional<QString> m_foldedSection;
    double m_scrolled = 0;
    QHash<QString, QStringList> m_unfinished;
};
