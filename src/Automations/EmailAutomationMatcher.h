#pragma once

#include "Automations/EmailAutomationRule.h"

#include <QStringList>

struct EmailMessageSnapshot;

struct EmailSenderFilter
{
    QStringList addresses; ///< in lower case, each once
    QStringList names; ///< what is no address
};

/// Which rules may be saved, and which fire for a mail.
namespace EmailAutomationMatcher {

/// In lower case, if the text is one address and nothing else.
std::optional<QString> exactEmail(const QString &text);
EmailSenderFilter parseSenderFilter(const QString &field);
/// The field as it is stored.
QString normalizedSenderFilter(const QString &field);
QStringList angleBracketInners(const QString &text);
/// None if the text names no sender, or more than one.
std::optional<QString> parsedSenderAddress(const QString &sender);

std::optional<QString> rejectionForSave(const EmailAutomationRule &rule);
bool fires(const EmailAutomationRule &rule, const EmailMessageSnapshot &message, const QDateTime &now);

} // namespace EmailAutomationMatcher
