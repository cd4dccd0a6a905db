/*
 * Stands in for a system language model where there is none, so that callers get an ordinary error
 * instead of needing a special case.
 */
#include "Voice/Brains/AppleFoundationLLMClient.h"

using namespace ChatCompletionsClient;
using namespace Qt::StringLiterals;

AppleFoundationLLMClient::AvailabilityInfo AppleFoundationLLMClient::availability()
{
    return {false, u"No brain yet"_s, u"unsupportedOS"_s};
}

// The request goes unread. Nothing is awaited, so the task has already finished when the caller
// gets it, with the same sentence that availability gives.
QCoro::Task<ChatResult> AppleFoundationLLMClient::chat(Request)
{
    co_return ClientError{ClientError::Unavailable, availability().message};
}
