#pragma once

/// What a brain's failure is about, as far as that can be told. The advice to the user depends on it.
enum class BrainComplaint {
    Other,
    KeyRefused,
    UsedUp, ///< the account's credit, or what its plan allows
    Forbidden, ///< the model isn't open to this account or country
    UnknownModel,
    TooLarge,
    TooOften,
    Overloaded,
    TimedOut,
    Unreachable,
    WebPage, ///< a proxy, or a network that wants a sign-in, has answered in the service's place
};
