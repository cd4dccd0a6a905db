#pragma once

#include "App/Automation/HTTPRequest.h"

/// Who may use the automation API.
namespace AutomationAccessPolicy {

/// False for what a web page can make a browser send.
bool isTrustedLoopback(const HTTPRequest &request, quint16 port);
/// Without a token in force nobody is.
bool isAuthorized(const HTTPRequest &request, const QString &token);

} // namespace AutomationAccessPolicy
