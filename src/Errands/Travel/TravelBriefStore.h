#pragma once

#include "Errands/Travel/TravelBrief.h"

#include <QDateTime>
#include <QObject>

#include <functional>
#include <mutex>

/// The one trip that is being planned. It is forgotten two hours after its last change. Safe from any thread.
class TravelBriefStore : public QObject
{
    Q_OBJECT

public:
    static TravelBriefStore &shared();

    TravelBrief snapshot() const;
    /// Changes the trip in one step, and answers with the changed one.
    TravelBrief update(const std::function<void(TravelBrief &)> &change);
    Q_SIGNAL void changed();

private:
    mutable std::recursive_mutex m_guard;
    TravelBrief m_current;
    QDateTime m_updatedAt;
};
