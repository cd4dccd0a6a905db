#pragma once

#include "Agent/Inspector/BrainInspectorSnapshot.h"
#include "Platform/DelayedWork.h"
#include "Platform/Published.h"
#include "Voice/Brains/BrainSwitchPolicy.h"

#include <QtQml/qqmlregistration.h>

class AppState;

/// What the Brain pane shows. It rests while the pane isn't seen.
class BrainInspectorModel : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    PUBLISHED(bool, isSeen, setIsSeen)
    PUBLISHED(BrainInspectorSnapshot, snapshot, setSnapshot)
    PUBLISHED(QString, activeLabel, setActiveLabel)
    PUBLISHED(QString, mismatchNote, setMismatchNote)
    PUBLISHED(QStringList, chipLabels, setChipLabels) ///< empty if there is only one choice
    PUBLISHED(int, activeChip, setActiveChip, -1)

public:
    BrainInspectorModel();

    Q_INVOKABLE void choose(int chip);

private:
    void refresh();
    void showBrain(const BrainSwitchState &state);

    AppState &m_app;
    std::optional<BrainSwitchState> m_brain;
    QList<BrainChip> m_chips;
    DelayedWork m_nextRefresh;
};
