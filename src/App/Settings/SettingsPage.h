#pragma once

#include <QObject>

class AppState;

/// Something that a page shows: a property and its getter. Views read it again after each `changed`, so the getter must
/// be quick and read no file.
#define SHOWN(Type, name)                          \
public:                                            \
    Q_PROPERTY(Type name READ name NOTIFY changed) \
    Type name() const;

/// Something that a page shows and that never changes.
#define SHOWN_CONSTANT(Type, name)           \
public:                                      \
    Q_PROPERTY(Type name READ name CONSTANT) \
    Type name() const;

/// The rules and texts of a page of the settings, or of a part of one. It lives for as long as the page is shown. Its
/// getters read the settings anew, and its actions write them and then say `changed`.
class SettingsPage : public QObject
{
    Q_OBJECT

public:
    explicit SettingsPage(AppState &app);

    /// Also sent with each new status line: that is how other code reports that it has changed a setting.
    Q_SIGNAL void changed();

protected:
    /// Says `changed` with these signals: those of the published members that the getters read.
    template<typename Sender, typename... Signals>
    void follow(const Sender *sender, Signals... changes)
    {
        (connect(sender, changes, this, &SettingsPage::changed), ...);
    }

    /// Says `changed` on all pages, for a setting that others show too.
    void announceChange();
    /// Confirms an action in the status line.
    void report(const QString &status);

    AppState &m_app;
};
