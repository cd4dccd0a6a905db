#pragma once

#include "Channels/ChatTurnOrigin.h"
#include "Language/Utterance.h"
#include "Voice/Brains/OrchestratorBrainScope.h"

#include <QDateTime>
#include <QJsonObject>
#include <QStringList>

#include <memory>
#include <optional>

class OpenQuestion;

/// All that one turn knows of its question. Nothing of it is shared with another turn.
struct TurnRequest
{
    QString userText; ///< as the brain gets it
    ChatTurnOrigin origin = ChatTurnOrigin::Unknown;
    bool fromVoice = false;
    /// The brain for the whole turn, whatever the user chooses meanwhile.
    OrchestratorBrainScope::Snapshot brain = OrchestratorBrainScope::effective();

    bool isolateOrchestratorHistory = false; ///< the brain sees no earlier chat
    bool browserUnderlayTurn = false; ///< about the page beneath the companion
    bool sessionUnderlayTurn = false; ///< about the coding session beneath the companion
    bool hudSurfaceAct = false; ///< acts on the window beneath the companion
    bool mayActOnWindow = false; ///< if that is what the user means
    std::optional<QString> intentSourceText; ///< the user's own words, when `userText` wraps them in evidence
    Utterance said = {}; ///< these words, once they are read
};

/// A turn that also writes the question into the chat and finishes the answer there.
struct ChatTurnRequest
{
    TurnRequest turn;
    std::shared_ptr<OpenQuestion> question = {}; ///< one that goes on, and stands in the chat already
    bool expandIsland = true;
    bool isFromHud = false; ///< about the window beneath the companion, and answered aloud
    std::optional<QString> displayUserText;
    QStringList attachImagePaths;
    std::optional<QDateTime> saidAt = {}; ///< of spoken words, which are heard and wait some time
};

struct ChatTurnResult
{
    QString display;
    QString spoken;
    qint64 ms = 0;
    QString model;
    QStringList tools;
    std::optional<QJsonObject> verification;
};
