#pragma once

#include "Sessions/AgentSession.h"

class ScanContext;
struct GrokFamilyHome;

/// The sessions of Grok and OpenGrok.
namespace GrokScanner {

QList<AgentSession> discoverGrokFamilySessions(const ScanContext &scan);

/// The sessions that the tool lists as open, then those of its other processes.
QList<AgentSession> findActiveGrokSessions(const ScanContext &scan, const GrokFamilyHome &family);
QList<AgentSession> findGrokSessionsFromDisk(const ScanContext &scan, const GrokFamilyHome &family);

} // namespace GrokScanner
