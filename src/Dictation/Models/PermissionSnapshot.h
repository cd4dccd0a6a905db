#pragma once

struct PermissionSnapshot
{
    bool microphone = false;
    bool accessibility = false;
    bool speech = false;
};
