#pragma once

#include "Agent/Tools/ToolTable.h"

/// The tools for the inbox, for drafts and for the e-mail rules. None of them switches the rules on.
namespace MailTools {

QCoro::Task<MacActionResult> compose(const ToolTable::Use &use);
QCoro::Task<MacActionResult> list(const ToolTable::Use &use);

QCoro::Task<QString> emailAutomationList();
QCoro::Task<QString> emailAutomationUpsert(ToolArguments args);
QCoro::Task<QString> emailAutomationScan();

} // namespace MailTools
