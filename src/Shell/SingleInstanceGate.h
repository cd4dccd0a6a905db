#pragma once

/// Only one copy runs for a user.
namespace SingleInstanceGate {

/// True if this copy goes on. Otherwise the running one has been brought to the front, and this one must end.
[[nodiscard]] bool acquireOrHandoff();

} // namespace SingleInstanceGate
