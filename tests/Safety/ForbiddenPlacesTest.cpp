#include "Safety/ForbiddenPlaces.h"

#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;

TEST(ForbiddenPlaces, areKnownByTheirNamesAndOrdinarySourcesAreNot)
{
    const struct { const char *path; bool isSecret; } cases[] = {
        {"shop/certs/server.PEM", true}, {".pgpass", true}, {".zhistory", true}, {".histfile", true}, {".local/state/zsh/history", true}, {".claude.json", true},
        {".mozilla/firefox/a.default/key4.db", true}, {".config/chromium/Default/Cookies", true},
        {"shop/k8s/prod-secrets.yaml", true}, {"infra/main.tfstate.backup", true}, {"app/release.jks", true},
        {".config/borg/keys/attic", true}, {".m2/settings.xml", true}, {"notes/Passwords.txt", true}, {"wallet.dat", true},
        {".config/Signal/config.json", true}, {"backup/id_ed25519_work.old", true}, {".config/Arc/Default/Login Data", true},
        {"snap/chromium/common/chromium/Default/Login Data", true}, {"github-recovery-codes.txt", true}, {".restic-password", true},
        {"Downloads/chrome-passwords.csv", true}, {"app/forgot-password/page.tsx", false}, {".config/nvim/init.lua", false},
        {"backup/id_ed25519.pub", false}, {"secret-santa.txt", false}, {"src/Passwords.tsx", false}, {"src/cookies", false},
        {"shop/src/key.cpp", false}, {"shop/key", false}, {"shop/order_history", false}, {"shop/src/auth.py", false},
        {"shop/secrets/db.txt", true}, {"shop/secrets/prod.yaml", true}, {"Notes/Passwords/bank.md", true},
        {"app/controllers/passwords/edit.rb", false}, {"app/views/passwords/new.html.haml", false}, {"infra/secrets.tf", false},
    };
    const TestPlatform platform;
    const ForbiddenPlaces places;
    for (const auto &[path, isSecret] : cases)
        EXPECT_EQ(places.secretPathReason(platform.folders.home + u'/' + QLatin1StringView(path)).has_value(), isSecret) << path;
}
