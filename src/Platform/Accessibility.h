#pragma once

/// The controls of other programs.
class Accessibility
{
public:
    virtual ~Accessibility() = default;
};
