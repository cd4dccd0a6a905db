#include "Safety/SecretText.h"

#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;

struct SecretTextTest : testing::Test
{
    TestPlatform platform;
};

/// Each stands for a form of its own. Put together here, so that nobody takes this file for a leak.
TEST_F(SecretTextTest, hidesWhateverOpensSomething)
{
    const QString word = u"q7Rt2LmX9vKp4WzB8nYc3HdF6"_s; // as a generator makes them
    const struct { QString before, secret, after; } cases[] = {
        {u"machine api.example.com login wren password "_s, u"Tr0ub4dor"_s, u"\n"_s},
        {u"db.example.com:5432:shop:wren:"_s, u"swordfish"_s, u"\n"_s},
        {u"  <server><password>"_s, u"swordfish"_s, u"</password></server>"_s},
        {u"<add key=\"DbPassword\" value=\""_s, u"swordfish"_s, u"\" />"_s},
        {u"SMTP_PASSWORD='"_s, u"correct horse battery"_s, u"'"_s},
        {u"password: "_s, u"correct horse battery staple"_s, u"\n"_s},
        {u"def login(password: str = \""_s, u"swordfish"_s, u"\"):"_s},
        {u"  POSTGRES_PASSWORD: "_s, u"Xk9-mango.(7)"_s, u"\n"_s},
        {u"\"Server=db;User Id=sa;Password="_s, u"Xk9-mango.Tree7"_s, u";Encrypt=true\""_s},
        {u"CREATE USER shop WITH PASSWORD '"_s, u"swordfish"_s, u"';"_s},
        {u"os.getenv('DB_PASSWORD', '"_s, u"Tr0ub4dor"_s, u"')"_s},
        {u"pass = process.env.DB_PASSWORD || '"_s, u"Tr0ub4dor"_s, u"';"_s},
        {u"${DB_PASSWORD:-"_s, u"swordfish"_s, u"}"_s},
        {u"${DB_PASSWORD:-"_s, u"Tr0ub4dor"_s, u"}"_s},
        {u"${DB_PASS:-"_s, u"Xk9mangoTree7"_s, u"}"_s},
        {u"Log in with the password `"_s, u"Xk9-mango.Tree7"_s, u"`."_s},
        {u"ansible_ssh_pass: "_s, u"Xk9-mango.Tree7"_s, u"\n"_s},
        {u"source.setPassword(\""_s, u"swordfish"_s, u"\");"_s},
        {u"mysqldump --password="_s, u"Xk9-mango.Tree7"_s, u" shop"_s},
        {u"app.config['SECRET_KEY'] = '"_s, u"swordfish"_s, u"'"_s},
        {u"config('DB_PASSWORD', default='"_s, u"Tr0ub4dor"_s, u"')"_s},
        {u"- name: DB_PASSWORD\n  value: "_s, u"swordfish"_s, u"\n"_s},
        {u"variable \"db_password\" {\n  type = string\n  default = \""_s, u"swordfish"_s, u"\"\n}"_s},
        {u"  RABBITMQ_DEFAULT_PASS: "_s, u"guest"_s, u"\n"_s},
        {u"requests.get(url, auth=('wren', '"_s, u"Tr0ub4dor"_s, u"'))"_s},
        {u"DriverManager.getConnection(url, \"wren\", \""_s, u"swordfish"_s, u"\");"_s},
        {u"{ user: 'wren', pass: '"_s, u"swordfish"_s, u"' }"_s},
        {u"RUN echo 'root:"_s, u"swordfish"_s, u"' | chpasswd"_s},
        {u"requirepass "_s, u"swordfish"_s, u"\n"_s},
        {u"- **Password:** "_s, u"Tr0ub4dor"_s, u"\n"_s},
        {u"curl -d 'user=wren&password="_s, u"swordfish"_s, u"' https://example.com"_s},
        {u"PGPASSWORD="_s, u"horse"_s, u" psql -h db"_s},
        {u"docker login -u wren -p "_s, u"swordfish"_s, u" example.com"_s},
        {u"redis://:"_s, u"swordfish"_s, u"@cache:6379"_s},
        {u"The password is "_s, u"Tr0ub4dor"_s, u"\n"_s},
        {u"password: |\n  "_s, u"Tr0ub4dor"_s, u"\n"_s},
        {u"curl -u wren:"_s, u"swordfish"_s, u" https://example.com"_s},
        {u"mysql -u wren -p"_s, u"swordfish"_s, u" shop"_s},
        {u"'password': '"_s, u"@Dm1n2024"_s, u"',"_s},
        {u"DB_PASSWORD="_s, u"%Xk9mango"_s, u"\n"_s},
        {u"psk=\""_s, word, u"\""_s},
        {u"\"refresh_token\": \""_s, word, u"\","_s},
        {u"Cookie: session="_s, word, u"\n"_s},
        {u"AccountKey="_s, word + "=="_L1, u";EndpointSuffix=core"_s},
        {u"https://example.com/a?v=2&sig="_s, word, u"&x=1"_s},
        {u"recovery phrase: "_s, u"legal winner thank year wave sausage worth useful legal winner thank yellow"_s, u"\n"_s},
        {u"kind: Secret\nmetadata:\n  name: db\ndata:\n  user: "_s, u"d3Jlbg=="_s, u"\n---\nkind: Service\n"_s},
        {u"data:\n  user: "_s, u"d3Jlbg=="_s, u"\nkind: Secret\nmetadata:\n  name: db\n"_s},
        {u"items:\n- data:\n    user: "_s, u"d3Jlbg=="_s, u"\n  kind: Secret\n  type: Opaque\n- kind: ConfigMap\n  data:\n    colour: green\n"_s},
        {u"kind: Secret\nmetadata:\n  finalizers:\n  - keep\nstringData:\n  user: "_s, u"d3Jlbg=="_s, u"\n"_s},
        {u"    client-key-data: "_s, word, u"\n"_s},
        {u"Private-Lines: "_s, u"1\n"_s + word + u'\n', u"Private-MAC: 0"_s},
        {u"...\n"_s, "  "_L1 + word + "\n  "_L1 + word + "==\n  -----END RSA PRIVATE KEY-----"_L1, u"\nport: 80"_s},
        {u"wren:"_s, "$2y$10$"_L1 + word + word, u"\n"_s},
        {u"  password: "_s, u"tiger"_s, u"  # local only\n"_s},
        {u"\"Jwt\": { \"Issuer\": \"shop\", \"Key\": \""_s, u"ThisIsMySecretKey"_s, u"\" }"_s},
        {u"INSERT INTO users (id, name, password) VALUES (1, 'wren', '"_s, u"tiger"_s, u"');"_s},
        {u"| User | Password |\n|---|:---:|\n| wren | "_s, u"tiger"_s, u" |\n"_s},
        {u" id | password\n----+----------\n  1 | "_s, u"tiger"_s, u"\n(1 row)\n"_s},
        {u"resource \"kubernetes_secret\" \"db\" {\n  metadata {\n    name = \"db\"\n  }\n  data = {\n    user = \""_s, u"tiger"_s, u"\"\n  }\n}"_s},
        {u"  secret_string = \""_s, u"tiger"_s, u"\"\n"_s},
        {u"proxy_set_header X-Api-Key "_s, word, u";\n"_s},
        {u"headers.set(\"Authorization\", \"Bearer "_s, word, u"\");"_s},
        {u"redis-cli -h cache -a "_s, u"tiger"_s, u" ping"_s},
        {u"zip -r -P "_s, u"tiger"_s, u" backup.zip notes"_s},
        {u"db_password: SecretStr = SecretStr(\""_s, u"tiger"_s, u"\")"_s},
        {u"signUp(name=\"wren\", password2=\""_s, u"tiger"_s, u"\")"_s},
        {u"use "_s, "hvs."_L1 + word, u" now"_s},
        {u"\"1\\t"_s, "sk-"_L1 + word, u"\\n\""_s},
        {u"use "_s, "GOCSPX-"_L1 + word, u" now"_s},
    };
    for (const auto &[before, secret, after] : cases) {
        const QString text = before + secret + after, both = text + u'\n' + text;
        EXPECT_EQ(SecretText::redacted(text), before + "[redacted]"_L1 + after);
        EXPECT_EQ(SecretText::restored(SecretText::marked(both), both), both);
    }
}

TEST_F(SecretTextTest, leavesWhatOnlySpeaksOfSecrets)
{
    for (const QString &text : {
             u"pub fn r8_unorm_srgb_texture_format() {}\nclass hf_transformer_model_base_class"_s,
             u"commit 3f786850e387550fdab836ed7e6dc881de23001b\nid: 123e4567-e89b-12d3-a456-426614174000"_s,
             u"const token = lexer2.nextToken();\nif (token.type == KEY) return secretSanta;"_s,
             u"compass: north12345\nbypass = enabled\nThe password must have 8 characters.\npassword: Enter your new password"_s,
             u"<password>${db.password}</password>\nPASSWORD=\"$1\"\ncurl -u \"$USER\" https://example.com"_s,
             u"kind: ConfigMap\ndata:\n  colour: green"_s,
             u"password = user2.password\npassword: config.pass1,\nsecret = make(x1.y)\npassword: ${DB_PASSWORD:?set it}\n"
             "fields = ['password', 'username']\nif password or 'nothing': \"user=%s;password=%s\""_s,
             u"pass = 3/5\nt(\"password\"); setPassword(user.pass1);\ntool --password $DB_PW1"_s,
             u"REQUIRE_PASSWORD=true\nMAIL_PASSWORD=null"_s,
             u"if not password:\n    return\nself.password = credentials\naccess_token = response\nhash = encode(password, 'sha256')"_s,
             u"\"changePassword\": \"Change\",\n'password' => 'required|min:8',"_s,
             u"secret = value\nhash(value)\nconnect(password=pw, user=user)\ntype=\"password\" name=\"password\"\n"
             "password: string\nPasswords are hashed. The password: reset it by 'make reset'."_s,
             u"ssl_ciphers HIGH:!PSK:!RC4:!LOW@STRENGTH;\nPASS: run-tests2\nDB_PASSWORD: process.env.DB_PASSWORD\nmysql -u root -p$DB_PW shop"_s,
             u"git merge sk-fix-login-redirect-loop re-2026-05-12-v2-login-page\nnpm-10-to-11-upgrade-2026, 20260512:sessions-by-country-and-device"_s,
             u"<div class=\"sk-toggleable__control xai-dashboard\">\nPassword: ask Ann\n\"wrongPassword\": \"Sorry, try again\""_s,
             u"Standup @ https://zoom.us/j/81234567890?pwd=Q2x3VFhKbWxQd0VtR1ZsTHkxQT09\nPasscode: 482913"_s,
             u"git switch task-login-page-redesign\nfrom network_test_settings import daily_highs_forecast"_s,
             u"print(\"Password: \", end=\"\")\nbody = 'user=wren&password=' + encode(password) + '&keep=1'"_s,
             u"auth:\n  existingSecret: shop-db\n| Password | Use |\n\n| Secret | Use |\n|---|---|\n| DB_HOST | its address |"_s,
             u"resource \"random_password\" \"master\" {\nPASS test_http2_server_returns_404\n\"weakPassword\": \"Too weak\"\n"
             "kubectl describe secret shop-db-credentials-g7h2k8mt9f"_s,
             u"the header identified by `name`\nlogin and password for the server\n\"password\": \"Mot de passe\""_s,
         })
        EXPECT_EQ(SecretText::redacted(text), text);
}

TEST_F(SecretTextTest, aNewVersionHasEachWhereItsMarkStands)
{
    const QString pem = u"-----BEGIN %1 KEY-----\nMIIE\n%2\n-----END %1 KEY-----\n"_s;
    const QString first = pem.arg("PRIVATE"_L1, "abcd"_L1), second = pem.arg("PRIVATE"_L1, "efgh"_L1);
    const QString yaml = u"a:\n  user: root\n  password: Tr0ub4dor\n"_s, other = u"b:\n  user: root\n  password: horse4battery\n"_s;
    const struct { QString old, now; } changes[] = {
        {first + second, second}, // the other one is gone
        {first + second, second + "# new\n"_L1 + first},
        {yaml + other, other + yaml},
        {yaml + other, yaml + yaml + other},
        {u"password = correct horse battery\nport = 80\n"_s, u"port = 8080\npassword = correct horse battery\n"_s},
        {u"url: redis://:swordfish@cache\n"_s, u"address: redis://:swordfish@other/2\n"_s},
        {u"DB_PASSWORD=Tr0ub4dor\n"_s, u"DB_PASSWORD=\"Tr0ub4dor\"\n"_s},
        {u"password: Tr0ub4dor\nlog: [redacted]\n"_s, u"log: [redacted]\npassword: Tr0ub4dor\nsays: [redacted]\n"_s},
        {u"Dear Ann\n"_s, u"Dear [redacted]\n"_s},
    };
    for (const auto &[old, now] : changes) {
        const QString shown = SecretText::marked(now);
        EXPECT_EQ(SecretText::restored(shown, old), now) << shown.toStdString();
    }
}

TEST_F(SecretTextTest, aNewVersionThatWouldShowOneIsRefused)
{
    const QString old = u"port: 80\npassword: swordfish\n"_s, mark = SecretText::firstMark(SecretText::marked(old));
    for (const QString &text : {u"password: [redacted-000000]\n"_s, "password: "_L1 + mark.toUpper(), mark})
        EXPECT_FALSE(SecretText::restored(text, old)) << text.toStdString();
    EXPECT_FALSE(SecretText::restored("password: "_L1 + mark, u"port: 80\n"_s)); // that of another file
}

TEST_F(SecretTextTest, aLinkOpensAsItWasButTakesItsKeyNowhereElse)
{
    const QString link = u"http://127.0.0.1:8888/lab?token=0a1b2c3d4e5f60718293a4b5c6d7e8f9a0b1c2d3&reset=1"_s;
    const QString shown = SecretText::markedWithLinks(u"Open "_s + link + u" in a browser"_s).section(u' ', 1, 1);
    EXPECT_TRUE(shown.contains("lab?token=[redacted-"_L1)) << shown.toStdString();
    EXPECT_EQ(SecretText::wholeLink(shown), link);
    const QString mark = SecretText::firstMark(shown);
    for (const QString &other : {"https://a.example/?token="_L1 + mark, "https://a.example/?to="_L1 + shown, mark, link})
        EXPECT_FALSE(SecretText::wholeLink(other)) << other.toStdString();
}

TEST_F(SecretTextTest, tellsWhatANewVersionHasLost)
{
    const QString old = u"db:\n  password: swordfish\ncache: redis://:tiger@cache\ntest:\n  password: swordfish\n"_s;
    const QStringList lines = SecretText::marked(old).split(u'\n');
    const QString password = lines[1].trimmed(), cache = lines[2].section(u'@', 0, 0);
    const struct { QString now; QStringList lost; } cases[] = {
        {old + "port: 80\n"_L1, {}},
        {u"# cache: redis://:tiger@other\nPASSWORD=\"swordfish\"\ntest_password: 'swordfish'\n"_s, {}},
        {QString(old).replace("tiger"_L1, "CHANGE_ME"_L1), {cache}},
        {QString(old).replace("test:\n  password: swordfish"_L1, "test:\n  password:"_L1), {password}},
        {u"port: 80\n"_s, {password, cache}},
    };
    for (const auto &[now, lost] : cases)
        EXPECT_EQ(SecretText::lost(now, old), lost) << now.toStdString();
}

TEST_F(SecretTextTest, whereverItsFileHasOneNowItStaysHidden)
{
    const QString old = u"password = 'swordfish'\nadmin_password: Tr0ub4dor\n"_s;
    const auto markOf = [](const QString &secret) { return SecretText::firstMark(SecretText::marked("password: "_L1 + secret)); };
    for (const QString &now : {u"DB_PW = 'swordfish'\n"_s, u"x = os.getenv('DB_PASSWORD', 'swordfish')\n"_s,
                               u"use('swordfish', 'Tr0ub4dor')\n"_s, u"login:\n  - swordfish\n"_s}) {
        const QString shown = QString(now).replace("swordfish"_L1, markOf(u"swordfish"_s)).replace("Tr0ub4dor"_L1, markOf(u"Tr0ub4dor"_s));
        EXPECT_EQ(SecretText::restored(shown, old), now);
        EXPECT_EQ(SecretText::marked("# new\n"_L1 + now), "# new\n"_L1 + shown);
    }
    EXPECT_EQ(SecretText::marked(u"a swordfish, x = 5"_s), u"a swordfish, x = 5"_s);
}
