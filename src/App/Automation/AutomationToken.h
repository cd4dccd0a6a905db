#pragma once

#include <QString>

/// The secret that other programs must show to the automation API.
namespace AutomationToken {

/// From the environment, or else from the token file, which is made if there is none. Empty if that fails.
QString loadOrCreateAuthToken();
/// Writes a new one to the token file, since a stranger may know the old one.
QString renew();

} // namespace AutomationToken
