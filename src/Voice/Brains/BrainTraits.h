#pragma once

#include "Voice/Brains/BrainFailurePolicy.h"
#include "Voice/Brains/BrainManners.h"

/// What one brain takes, as its server tells or its refusals have shown. Main thread only.
struct BrainTraits
{
    int window = 0; ///< in tokens, for question and answer together; 0 if unknown
    double density = 1; ///< how many tokens it counts for one that we estimate
    std::optional<bool> seesPictures;
    bool takesTools = true;
    int longestAnswer = 0; ///< in tokens, with the thoughts; 0 if unknown
    BrainManners manners;
    bool beginsInThoughts = false; ///< the model begins in its thoughts, and marks only their end

    /// Servers add to the name that they are asked by: a folder, a file's ending, or ":latest".
    static bool isSameModel(const QString &offered, const QString &wanted);

    /// What is known of this brain by now. The reference stays valid for the life of the program.
    static BrainTraits &of(const BrainConfig &brain);
    /// Asks the server of a local model, unless it has told lately.
    [[nodiscard]] static QCoro::Task<> askServer(BrainConfig brain, std::stop_token stop);

    /// `window` of the brain that a turn asks; 0 if unknown.
    [[nodiscard]] static QCoro::Task<int> windowOf(OrchestratorBrainScope::Snapshot brain, std::stop_token stop);

    /// Whether the refusal of this request shows how to ask in another way.
    bool learnFrom(const BrainFailure &refusal, const ChatCompletionsClient::Request &request);
};
