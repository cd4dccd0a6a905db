/*
 * Turns a caller's optional words into a tiling request and awaits its report.
 */
#include "Sessions/Launch/SessionOrganizer.h"

#include "Sessions/Launch/TerminalWindowTiler.h"

using namespace Qt::StringLiterals;

QCoro::Task<TerminalArrangeReport> SessionOrganizer::organize(std::optional<QString> layout,
                                                              std::optional<QString> scope,
                                                              QList<AgentSession> sessions)
{
    // A missing scope must become "all" here, because the tiler reads an empty one as Active.
    const TerminalWindowTiler::Request request{layout.value_or(QString()), scope.value_or(u"all"_s), sessions, true};
    co_return co_await TerminalWindowTiler::arrangeReport(request);
}
