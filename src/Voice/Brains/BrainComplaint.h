#pragma once

/// What a brain's failure is about, as far as it can be told: the user can do something else about each.
enum class BrainComplaint {
    Other,
    KeyRefused,
    UsedUp, ///< the account's credit, or what its plan allows
    Forbidden, ///< to this account, or from this country
    UnknownModel,
    TooLarge,
    TooOften,
    Overloaded,
    TimedOut,
    Unreachable,
    WebPage, ///< of a proxy, or of a network that wants a sign-in
};
