#pragma once

#include "App/Copies/ExtraCopyReport.h"
#include "App/Records/HealthStripItem.h"
#include "Platform/Published.h"

class AppState;

/// What keeps the program from working well: permissions, extra copies, its place.
class HealthState : public QObject
{
    Q_OBJECT
    PUBLISHED(QList<HealthStripItem>, healthStripItems, setHealthStripItems)
    PUBLISHED(bool, tccTalkBlocked, setTccTalkBlocked) ///< because of extra copies of the program
    PUBLISHED_OPTIONAL(ExtraCopyReport, tccPoisonReport, setTccPoisonReport)
    PUBLISHED(bool, showTCCPoisonModal, setShowTCCPoisonModal)

public:
    explicit HealthState(AppState &app);

    bool installPathWarningDismissed;

private:
    [[maybe_unused]] AppState &m_app;
};
