#include "Agent/Approval/ToolApprovalGate.h"

#include "Platform/Platform.h"

ToolApprovalGate &ToolApprovalGate::shared()
{
    return Platform::current().shared<ToolApprovalGate>();
}

#include "moc_ToolApprovalGate.cpp"
