#pragma once

#include <QObject>

class AppState;

/// Something that a page shows: a property and its getter. The view reads it again after each `changed`, so the getter
/// must be quick and touch no file.
#define SHOWN(Type, name)                          \
public:                                            \
    Q_PROPERTY(Type name READ name NOTIFY changed) \
    Type name() const;

/// The same for what never changes.
#define SHOWN_CONSTANT(Type, name)           \
public:                                      \
    Q_PROPERTY(Type name READ name CONSTANT) \
    Type name() const;

/// The rules and texts of a page of the settings, or of a block on one. It lives for as long as that is shown, and keeps
/// no copy of a setting: its getters read them, and its actions write them and then say `changed`.
class SettingsPage : public QObject
{
    Q_OBJECT

public:
    explicit SettingsPage(AppState &app);

    /// Also sent with each new status line, by which the owners of settings report their changes.
    Q_SIGNAL void changed();

protected:
    /// Names the published members that the getters read.
    template<typename Sender, typename... Signals>
    void follow(const Sender *sender, Signals... changes)
    {
        (connect(sender, changes, this, &SettingsPage::changed), ...);
    }

    /// In place of `changed`, for a setting that another page shows too.
    void announceChange();
    /// Confirms an action in the status line.
    void report(const QString &status);

    AppState &m_app;
};
