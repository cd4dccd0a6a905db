/*
 * Registers types with QML without touching their own declarations. Each macro makes a small
 * carrier, a struct or a namespace, whose foreign entry points to the real type.
 * RECORD_FOR_QML(HealthStripItem, healthStripItem) makes HealthStripItemForQml, and
 * ENUMS_FOR_QML(HealthStripItem) makes HealthStripItemEnumsForQml; the names differ, so one type
 * can have both.
 */
#pragma once

#include "Agent/Approval/IslandConfirm.h"
#include "Agent/Inspector/BrainInspectorSnapshot.h"
#include "Agent/OrchestratorChatMessage.h"
#include "Agent/Sidecar/SessionTrackerBoard.h"
#include "App/Island/NotchDropBag.h"
#include "App/Lists/KeyedListModel.h"
#include "Channels/ChatInlinePrompt.h"
#include "Companion/Avatars/AvatarSlot.h"
#include "Island/AgentStatus.h"
#include "Island/HealthStripItem.h"
#include "Island/IslandHoverExpandPolicy.h"
#include "Settings/QuotaProvider.h"

#include <QQmlEngine>

/// Makes a record a type of QML: `required property healthStripItem item`.
#define RECORD_FOR_QML(Record, name) \
    struct Record##ForQml            \
    {                                \
        Q_GADGET                     \
        QML_FOREIGN(Record)          \
        QML_VALUE_TYPE(name)         \
    };

/// Lets QML name the enumerations of a namespace or a record: `HealthStripItem.Severity.Danger`.
#define ENUMS_FOR_QML(Scope)         \
    namespace Scope##EnumsForQml     \
    {                                \
        Q_NAMESPACE                  \
        QML_FOREIGN_NAMESPACE(Scope) \
        QML_NAMED_ELEMENT(Scope)     \
    }

// The second name must begin with a small letter, as QML demands of value types, while the
// enumerations go by the capitalised name of their scope.
RECORD_FOR_QML(BrainInspectorSnapshot, brainInspectorSnapshot)
RECORD_FOR_QML(ChatInlineAction, chatInlineAction)
RECORD_FOR_QML(ChatInlinePrompt, chatInlinePrompt)
RECORD_FOR_QML(HealthStripItem, healthStripItem)
RECORD_FOR_QML(IslandConfirm, islandConfirm)
RECORD_FOR_QML(NotchDropBag, notchDropBag)
RECORD_FOR_QML(OrchestratorChatMessage, orchestratorChatMessage)
RECORD_FOR_QML(SessionTrackerNode, sessionTrackerNode)
RECORD_FOR_QML(SessionTrackerSnapshot, sessionTrackerSnapshot)

ENUMS_FOR_QML(AgentStatuses)
ENUMS_FOR_QML(AvatarSlots)
ENUMS_FOR_QML(ChatTurnOrigins)
ENUMS_FOR_QML(HealthStripItem)
ENUMS_FOR_QML(IslandConfirm)
ENUMS_FOR_QML(IslandHoverExpandPolicy)
ENUMS_FOR_QML(OrchestratorChatMessage)
ENUMS_FOR_QML(QuotaProviders)
ENUMS_FOR_QML(SessionTrackerNode)

struct KeyedListModelForQml
{
    // QML may name this type and use a model that it is given, but can't make one itself.
    Q_GADGET
    QML_FOREIGN(KeyedListModel)
    QML_NAMED_ELEMENT(KeyedListModel)
    QML_UNCREATABLE("")
};
