#pragma once

#include <QHash>
#include <QObject>

#include <optional>

/// Where in the settings the user is. It is kept while they are closed.
class SettingsUIState : public QObject
{
    Q_OBJECT
    Q_PROPERTY(QString tabRaw READ tabRaw NOTIFY tabSelected)
    Q_PROPERTY(double scrolled MEMBER m_scrolled) ///< down the tab, when the settings closed

public:
    static SettingsUIState &shared();

    /// Always the id of a tab.
    const QString &tabRaw() const { return m_tabRaw; }
    /// Revealed each time its tab is shown, until the next `selectTab`.
    const std::optional<QString> &foldedSection() const { return m_foldedSection; }

    /// Takes the id of a tab or the name of a page, such as "guardrails". It does not open the settings.
    Q_INVOKABLE void selectTab(const QString &name);
    void prepareOnOpen();
    /// Of its tab, or at the section that was asked for.
    void startAtTop() { m_scrolled = 0; }

    /// What stands in a form that only its button hands in. Panes end when they are left.
    Q_INVOKABLE QStringList unfinished(const QString &form) const { return m_unfinished.value(form); }
    Q_INVOKABLE void keepUnfinished(const QString &form, const QStringList &texts) { m_unfinished[form] = texts; }

Q_SIGNALS:
    /// Also if it is the tab that was shown.
    void tabSelected();
    /// All pages that are shown are to read their settings again.
    void settingChanged();
    void quitChosen();

private:
    QString m_tabRaw = QStringLiteral("voice");
    std::optional<QString> m_foldedSection;
    double m_scrolled = 0;
    QHash<QString, QStringList> m_unfinished;
};
