#pragma once

#include "App/Settings/Setup/SetupPage.h"

/// Another program, and the keys that it may hold.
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

/// The three steps about who gets the keys: the scan, the choice, and the keys as they come out.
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
    /// Those whose keys the user wants, and has not freed yet.
    SHOWN(QList<NeighborRow>, appsToFix)

public:
    using SetupPage::SetupPage;

    Q_INVOKABLE void chooseBrillhaven();
    Q_INVOKABLE void keepOtherApp();
    Q_INVOKABLE void noteRebound(const QString &id);

private:
    QStringList clashingNames() const;
};
