#pragma once

#include <QString>

/// What other programs must show to the automation API.
namespace AutomationToken {

/// That of the environment, or else that of the token file, which is made if need be. Empty if that fails.
QString loadOrCreateAuthToken();
/// A new one in place of that of the file, which a stranger may know.
QString renew();

} // namespace AutomationToken
