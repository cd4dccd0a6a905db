#pragma once

#include "App/Automation/HTTPRequest.h"

/// Who may use the automation API.
namespace AutomationAccessPolicy {

/// False for requests that a web page can make a browser send.
bool isTrustedLoopback(const HTTPRequest &request, quint16 port);
/// False for everybody while there is no token.
bool isAuthorized(const HTTPRequest &request, const QString &token);

} // namespace AutomationAccessPolicy
