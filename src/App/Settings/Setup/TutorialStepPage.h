#pragma once

#include "App/Settings/Setup/SetupPage.h"

/// The present drill, with its test field.
class TutorialStepPage : public SetupPage
{
    Q_OBJECT
    /// The raw value of a `TutorialDrill`.
    SHOWN(QString, drill)
    SHOWN(QString, title)
    SHOWN(QString, instruction)
    SHOWN(QString, keyChip)
    SHOWN(QString, completionTitle)
    SHOWN(QString, counterLine)
    SHOWN(QString, greeting)
    /// These two show words while they are being heard, before they are in the draft.
    SHOWN(QString, typePasteText)
    SHOWN(QString, talkText)
    /// Where on the screen the open island ends, which covers the top of the setup; 0 for drills without it.
    SHOWN(double, islandBottom)

public:
    explicit TutorialStepPage(AppState &app);

    Q_INVOKABLE void editTypePasteText(const QString &text);
    Q_INVOKABLE void editTalkText(const QString &text);
    Q_INVOKABLE void markDrillComplete();

private:
    void holdIslandIfSessionsDrillBegins();
    void makeRoomForIsland();

    std::optional<TutorialDrill> m_shownDrill;
    double m_islandBottom = 0;
};
