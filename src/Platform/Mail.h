#pragma once

/// Drafts, and the inbox on this machine.
class Mail
{
public:
    virtual ~Mail() = default;
};
