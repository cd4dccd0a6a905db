#pragma once

/// Whether something is done even though a rule, a cache or a waiting time would spare it.
enum class Force { No, Yes };
