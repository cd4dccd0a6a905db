#include "Voice/Brains/AppleFoundationLLMClient.h"

using namespace ChatCompletionsClient;
using namespace Qt::StringLiterals;

AppleFoundationLLMClient::AvailabilityInfo AppleFoundationLLMClient::availability()
{
    return {false, u"Apple Intelligence requires macOS 26+"_s, u"unsupportedOS"_s};
}

QCoro::Task<ChatResult> AppleFoundationLLMClient::chat(Request)
{
    co_return ClientError{ClientError::Unavailable, availability().message};
}
