#include "Hands/Skills/GitHubProjectOpenPolicy.h"

#include "Support.h"

using namespace Qt::StringLiterals;

TEST(GitHubProjectOpenPolicy, findsTheRepositoryThatIsMeant)
{
    const QList<GitHubProjectOpenPolicy::Clone> clones{{u"-"_s, u"https://github.com/x/-"_s}, {u"notch-app-docs"_s, u"https://github.com/team/notch-app-docs"_s},
                                                       {u"notch"_s, u"git@github.com:team/Notch_App.git"_s}, {u"billing"_s, u"https://github.com/ann/ledger"_s}};
    const struct { const char *text, *path; } cases[] = {
        {"open the notch app on github", "team/Notch_App"},
        {"pull up the Payments API repo on my git hub", "ann/payments-api"},
        {"show my github repo billing, please", "ann/ledger"},
        {"show my github", "ann"},
        {"see https://github.com/bo/tool.git", "bo/tool"},
        {"https://github.com/orgs/team", nullptr},
        {"open and explain the readme on github", nullptr},
        {"open an issue on github", nullptr},
        {"show me how to use github actions", nullptr},
    };
    for (const auto &[text, path] : cases) {
        const auto hit = GitHubProjectOpenPolicy::parse(QString::fromUtf8(text));
        ASSERT_EQ(hit.has_value(), path != nullptr) << text;
        if (hit)
            EXPECT_EQ(GitHubProjectOpenPolicy::url(*hit, clones, u"ann"_s), "https://github.com/"_L1 + QString::fromUtf8(path));
    }
    EXPECT_EQ(GitHubProjectOpenPolicy::url({.query = u"lantern"_s}, clones, {}), u"https://github.com"_s);
    EXPECT_EQ(GitHubProjectOpenPolicy::candidateSlugs(u" My Cool-App! "_s).join(u'|'), u"my-cool-app|MyCoolApp|mycoolapp|My Cool-App!"_s);
}
