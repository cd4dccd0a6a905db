/*
 * Asks `AppleFoundationLLMClient` again at each read whether the model can be used, and passes on
 * its flag and message.
 */
#include "App/Settings/Brain/AppleModelPage.h"

#include "Voice/Brains/AppleFoundationLLMClient.h"

bool AppleModelPage::isAvailable() const
{
    return AppleFoundationLLMClient::availability().available;
}

QString AppleModelPage::availability() const
{
    return AppleFoundationLLMClient::availability().message;
}

#include "moc_AppleModelPage.cpp"
