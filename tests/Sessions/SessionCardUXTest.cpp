#include "Sessions/SessionCardUX.h"

#include "Sessions/AgentSession.h"

#include "Support.h"

using namespace Qt::StringLiterals;

TEST(SessionCardUX, showsTheFolderInPlaceOfAMachineLabel)
{
    const struct { QString subtitle, cwd; std::optional<QString> shown; } cases[] = {
        {u" \n"_s, u"/home/ann/app"_s, {}},
        {u" live Codex is stuck "_s, u"/home/ann/app"_s, u"live Codex is stuck"_s},
        {u"live Codex · pid 12"_s, u"/home/ann/app"_s, u"~/app"_s},
        {u"Recent opengrok"_s, u"/home/anna/app"_s, u"/home/anna/app"_s},
        {u"live Pi|pid"_s, u" "_s, {}},
    };
    for (const auto &[subtitle, cwd, shown] : cases) {
        AgentSession session;
        session.subtitle = subtitle;
        session.cwd = cwd;
        EXPECT_EQ(SessionCardUX::subtitle(session, u"/home/ann"_s), shown) << subtitle.toStdString();
    }
}
