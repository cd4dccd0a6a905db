#pragma once

#include "Platform/Facilities/Frame.h"

#include <QtGlobal>

#include <chrono>
#include <optional>

/// Lets one change of the panel's frame run at a time. All requests that come meanwhile become a single one after it.
class PanelFrameApplyPolicy
{
public:
    using Generation = quint64;

    struct Request
    {
        Frame target;
        bool animated = false;
        bool expanded = false;
    };
    struct Action
    {
        enum Kind { Queued, ApplyTarget, Unchanged };
        Kind kind;
        std::chrono::milliseconds duration{}; ///< 0 for a change at once
        Generation generation = 0;
    };
    struct FollowUp
    {
        bool animated = false;
    };

    Action request(const Request &request);
    /// Tells that a change has ended. Does nothing unless that generation is the running one.
    std::optional<FollowUp> complete(Generation generation);
    /// Forgets all requests, so that the next one is applied whatever its target.
    void supersede();

    bool isApplying() const { return m_applyingGeneration != 0; }
    const Frame &lastApplied() const { return m_lastApplied; }

    static bool framesEqual(const Frame &one, const Frame &other, double epsilon = 0.5);

private:
    Generation m_generation = 0;
    Generation m_applyingGeneration = 0;
    bool m_inFlightAnimated = false;
    Frame m_lastApplied;
    std::optional<FollowUp> m_pending;
};
