#pragma once

namespace TcpDelay {

/// The system holds back the end of a request until its beginning has been acknowledged, which a server may put off for
/// 40 ms. From now on none of our connections does that.
void end();

} // namespace TcpDelay
