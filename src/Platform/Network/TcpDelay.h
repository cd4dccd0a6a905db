#pragma once

namespace TcpDelay {

/// The system holds back the end of a request until its beginning has been acknowledged, which a server may put off for
/// 40 ms. This ends that for all connections that this process has now.
void end();

} // namespace TcpDelay
