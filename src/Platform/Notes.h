#pragma once

/// The user's notes.
class Notes
{
public:
    virtual ~Notes() = default;
};
