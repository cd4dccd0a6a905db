#pragma once

#include "Sessions/Continue/ContinueStackPolicy.h"

#include <QCoroTask>

#include <stop_token>

/// Asks the ranking service Quennet which session to continue. Main thread only.
namespace DravoKeystepClient {

/// Never fails: a problem is a verdict with an error code. Sends nothing until the service's address is set.
[[nodiscard]] QCoro::Task<ContinueStackPolicy::DravoVerdict> evaluate(QList<ContinueStackPolicy::Candidate> candidates,
                                                                      QString apiKey, std::stop_token stop = {});

} // namespace DravoKeystepClient
