#pragma once

#include "App/Settings/Setup/SetupPage.h"

/// The drill that is due, with its test field.
class TutorialStepPage : public SetupPage
{
    Q_OBJECT
    /// The raw value.
    SHOWN(QString, drill)
    SHOWN(QString, title)
    SHOWN(QString, instruction)
    SHOWN(QString, keyChip)
    SHOWN(QString, completionTitle)
    SHOWN(QString, counterLine)
    SHOWN(QString, greeting)
    /// These two show what is being heard, which is not yet the draft.
    SHOWN(QString, typePasteText)
    SHOWN(QString, talkText)
    /// For the drills that open the island, which lies above the setup: where on the screen that ends. Else 0.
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
