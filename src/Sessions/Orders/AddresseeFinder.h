#pragma once

#include "Sessions/Continue/ContinueStackPolicy.h"
#include "Sessions/Orders/ContinueSessionWork.h"

/// Whom the brain means when it hands on an order. If that may be several, the brain gets them as choices and calls
/// again, as it knows the conversation.
namespace AddresseeFinder {

/// Waits for the disk: not for the main thread.
OrderAddressee find(const ContinueSessionWork &work, const ContinueStackPolicy::Decision &stack, const QString &home);

} // namespace AddresseeFinder
