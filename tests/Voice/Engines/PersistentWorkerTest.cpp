#include "Voice/Engines/Parakeet/ParakeetService.h"
#include "Voice/Engines/Viridu/ViriduService.h"

#include "Voice/Engines/EngineSupport.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

/// A worker that does what the name of the recording says.
constexpr auto obedientWorker = R"(cd "${0%/*}"; echo $$ >>starts
[ -f greeting ] && . ./greeting
echo '{"event":"ready","ok":true}'
while read -r line; do
    echo "$line" >>requests
    case $line in
    *die\ once*) [ -f died ] || { touch died; exit 1; }; echo '{"ok":true,"text":"after all"}' ;;
    *die*) exit 1 ;;
    *hang*) trap '' TERM; while :; do sleep 1; done ;;
    *rubbish*) echo 'Loading…' ;;
    *list*) echo '[1]' ;;
    *flood*) head -c 5000000 /dev/zero ;;
    *refuse*) echo '{"ok":false,"error":"no sound"}' ;;
    *vague*) echo '{"ok":"true","text":"x"}' ;;
    *blank*) printf '%s\n' '{"ok":true,"text":" \n"}' ;;
    *chatty*) head -c 300000 /dev/zero >&2; printf '{"ok":true,'; sleep 0.05; printf '"text":"one"}\n{"ok":true,"text":"two"}\n' ;;
    *slow*) until [ -f go ]; do sleep 0.01; done; echo '{"ok":true,"text":"late"}' ;;
    *) echo "{\"ok\":true,\"text\":\" hello $PARAKEET_MODEL\"}" ;;
    esac
done
)";

struct PersistentWorkerTest : testing::Test
{
    QString file(const char *name) const { return platform.folders.home + u'/' + QLatin1String(name); }
    QByteArrayList starts() const { return contentOf(file("starts")).trimmed().split('\n'); }
    bool isAsked(const char *word) const
    {
        return waitUntil([&] { return contentOf(file("requests")).contains(word); });
    }
    static bool ends(const QByteArray &id)
    {
        return waitUntil([&] { return !QFile::exists(QString::fromLatin1("/proc/" + id)); });
    }
    QCoro::Task<Transcription> hear(const QString &path, std::stop_token stop = {})
    {
        return service->transcribe(path, DictationMode::Transcribe, u"EN"_s, std::move(stop));
    }

    TestPlatform platform;
    const STTWorkerLaunch launch{writeProgram(file("worker"), obedientWorker), {}};
    std::optional<ViriduService> service{STTWorkerOptions{.launchOverride = launch}};
};

} // namespace

TEST_F(PersistentWorkerTest, saysWhatWentWrongAndWorksNextTime)
{
    const struct
    {
        QString recording, answer;
        int newWorkers;
    } cases[] = {
        {u"die"_s, u"!worker exited"_s, 2},
        {u"die once"_s, u"after all"_s, 1},
        {u"rubbish"_s, u"!invalid JSON from worker"_s, 1},
        {u"list"_s, u"!invalid JSON from worker"_s, 1},
        {u"flood"_s, u"!STT response exceeds limit"_s, 1},
        {u"refuse"_s, u"!no sound"_s, 1},
        {u"vague"_s, u"!unknown error"_s, 1},
        {u"blank"_s, u"!Viridu 2 produced no text"_s, 0},
        {u"chatty"_s, u"one"_s, 0},
    };
    EXPECT_EQ(said(hear(u"/a \"b\".wav"_s)), u"hello"_s);
    EXPECT_EQ(contentOf(file("requests")).trimmed(), R"({"cmd":"transcribe","path":"/a \"b\".wav"})");
    for (const auto &[recording, answer, newWorkers] : cases) {
        const qsizetype before = starts().size();
        EXPECT_EQ(said(hear(recording)), answer);
        EXPECT_EQ(said(hear(u"good"_s)), u"hello"_s) << recording.toStdString();
        EXPECT_EQ(starts().size() - before, newWorkers) << recording.toStdString();
    }
}

TEST_F(PersistentWorkerTest, takesNothingButTheReadyLineForAStart)
{
    const std::pair<const char *, QString> cases[] = {
        {"echo Welcome", u"!invalid JSON from worker"_s},
        {R"(echo '{"ok":true,"event":"Ready"}')", u"!worker did not become ready"_s},
        {R"(echo '{"ok":false,"error":"no model"}'; exit 1)", u"!no model"_s},
        {"exit 1", u"!worker exited"_s},
    };
    for (const auto &[greeting, answer] : cases) {
        writeFile(file("greeting"), greeting);
        EXPECT_EQ(said(hear(u"good"_s)), answer);
    }
    QFile::remove(launch.executable);
    EXPECT_EQ(said(hear(u"good"_s)), u"!worker could not be started: No such file or directory."_s);
}

TEST_F(PersistentWorkerTest, oneThatHangsIsKilledAtTheDeadlineAndAtTheEnd)
{
    auto hanging = hear(u"hang"_s);
    ASSERT_TRUE(isAsked("hang"));
    platform.time().advance(300s);
    EXPECT_EQ(said(std::move(hanging)), u"!Viridu 2 timed out. Try again or select another speech engine."_s);
    EXPECT_TRUE(ends(starts().last()));

    hanging = hear(u"hang again"_s);
    auto waiting = hear(u"good"_s);
    ASSERT_TRUE(isAsked("again"));
    service.reset();
    EXPECT_EQ(said(std::move(hanging)), u"!Cancelled."_s);
    EXPECT_EQ(said(std::move(waiting)), u"!Cancelled."_s);
    EXPECT_TRUE(ends(starts().last()));
}

TEST_F(PersistentWorkerTest, oneThatHangsHoldsUpTheNextWordsForAMomentOnlyOnceItIsCancelled)
{
    std::stop_source stop;
    auto hanging = hear(u"hang"_s, stop.get_token());
    ASSERT_TRUE(isAsked("hang"));
    stop.request_stop();
    EXPECT_EQ(said(std::move(hanging)), u"!Cancelled."_s);
    auto next = hear(u"good"_s);
    platform.time().advance(PersistentWorker::mostPatience);
    EXPECT_EQ(said(std::move(next)), u"hello"_s);
}

TEST_F(PersistentWorkerTest, nobodyGetsTheReplyToACancelledRequest)
{
    std::stop_source stop;
    auto asked = hear(u"slow"_s, stop.get_token());
    auto second = hear(u"second"_s);
    auto queued = hear(u"die"_s, stop.get_token());
    auto third = hear(u"third"_s);
    ASSERT_TRUE(isAsked("slow"));
    stop.request_stop();
    EXPECT_EQ(said(std::move(asked)), u"!Cancelled."_s);
    EXPECT_EQ(said(std::move(queued)), u"!Cancelled."_s);

    writeFile(file("go"), {});
    EXPECT_EQ(said(std::move(third)), u"hello"_s);
    EXPECT_TRUE(second.isReady());
    EXPECT_EQ(said(std::move(second)), u"hello"_s);
    EXPECT_EQ(starts().size(), 1);
}

TEST_F(PersistentWorkerTest, parakeetChangesItsWorkerWithTheModelAndLetsItGoWhenIdle)
{
    ParakeetService parakeet({.idleSeconds = 300s, .launchOverride = launch});
    const auto hearWith = [&](ParakeetModel model) {
        return said(parakeet.transcribe(u"tarrowind-16k-1.wav"_s, model, DictationMode::Rewrite));
    };
    EXPECT_EQ(hearWith(ParakeetModel::Tdt06bV2), u"hello nemo-parakeet-tdt-0.6b-v2"_s);
    for (int round = 0; round < 3; ++round) {
        platform.time().advance(299s);
        EXPECT_EQ(hearWith(ParakeetModel::Tdt06bV3), u"hello nemo-parakeet-tdt-0.6b-v3"_s);
    }
    ASSERT_EQ(starts().size(), 2);
    EXPECT_TRUE(ends(starts().first()));
    platform.time().advance(300s);
    EXPECT_TRUE(ends(starts().last()));
}

TEST_F(PersistentWorkerTest, viriduRefusesOtherLanguagesWithoutAWorker)
{
    const QString refusal = u"!Viridu 2 supports English transcription only."_s;
    EXPECT_EQ(said(service->transcribe(u"a"_s, DictationMode::Translate, u"en"_s)), refusal);
    EXPECT_EQ(said(service->transcribe(u"a"_s, DictationMode::Transcribe, u"de"_s)), refusal);
    EXPECT_FALSE(QFile::exists(file("starts")));
}
