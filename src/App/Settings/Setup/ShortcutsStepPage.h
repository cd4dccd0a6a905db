#pragma once

#include "App/Settings/Setup/SetupPage.h"

/// Another program, and the keys that it may use.
struct NeighborRow
{
    Q_GADGET
    FIELD(QString, id)
    FIELD(QString, name)
    FIELD(bool, clashes)
    FIELD(QString, mayUseLine)
    FIELD(QString, freeLine)
    FIELD(QStringList, rebindSteps)
};

/// The three steps about the hotkeys: programs that use the same ones, the choice who gets them, and the result.
class ShortcutsStepPage : public SetupPage
{
    Q_OBJECT
    SHOWN(QList<NeighborRow>, dictationApps)
    SHOWN(bool, hasClash)
    SHOWN(QString, situationLine)
    SHOWN(QString, defaultKeys)
    SHOWN(QString, keepOtherDetail)
    SHOWN(bool, choseBrillhaven)
    SHOWN(bool, choseOther)
    SHOWN(QString, resolvedTypeLabel)
    SHOWN(QString, resolvedTalkLabel)
    /// Programs that still use the keys that the user has chosen for Brillhaven.
    SHOWN(QList<NeighborRow>, appsToFix)

public:
    using SetupPage::SetupPage;

    Q_INVOKABLE void chooseBrillhaven();
    Q_INVOKABLE void keepOtherApp();
    Q_INVOKABLE void noteRebound(const QString &id);

private:
    QStringList clashingNames() const;
};
