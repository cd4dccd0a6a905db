#include "Voice/Engines/Whisper/WhisperService.h"

#include "Voice/Engines/DevLexicon.h"

#include "Voice/Engines/Whisper/ModelDownloadService.h"
#include "Voice/Engines/Whisper/WhisperOutputPolicy.h"

#include "Voice/Engines/EngineSupport.h"

#include <QDir>

using namespace Qt::StringLiterals;

TEST(WhisperService, tellsWordsFromNoiseSilenceAndFailure)
{
    const struct
    {
        ChildProcess::Finished run;
        QByteArray file;
        QString answer;
    } cases[] = {
        {{0, "\n other", "error: harmless"}, " We are processing\n the   forms.\n", u"We are processing the forms."_s},
        {{0, "whisper_init: loading\nmain: a.wav\nprocessing 12 ms\n  Hello   world  "}, "", u"Hello world"_s},
        {{}, " Thanks for watching! \n", u"Whisper produced no text"_s},
        {{}, "Thank you for the update.", u"Thank you for the update."_s},
        {{0, "\n", "loading"}, "", u"Whisper produced no text"_s},
        {{0, "", "loading\nerror: unknown language 'xx'\nusage"}, "", u"error: unknown language 'xx'"_s},
        {{3, "", " bad model\n"}, "words", u"bad model"_s},
        {{3}, "", u"whisper-cli exited 3"_s},
    };
    for (const auto &[run, file, answer] : cases) {
        const Transcription heard = WhisperOutputPolicy::transcript(run, file);
        EXPECT_EQ(heard ? *heard : heard.error().sentence, answer);
    }
}

TEST(WhisperService, saysWhatIsMissingThenRunsTheCommandAndLeavesNothing)
{
    TestPlatform platform;
    if (!ChildProcess::find(u"whisper-cli"_s).isEmpty())
        GTEST_SKIP() << "This machine's own whisper-cli would be found first.";
    platform.bundle.resourceFolder = QCoreApplication::applicationDirPath() + u"/../src"_s;
    const QString &home = platform.folders.home;
    const QString sound = writeFile(home + u"/talk-16k.wav"_s, QByteArray(256, 's'));
    const auto status = [] { return wait(WhisperService::ensureReady(WhisperModel::Base)).status; };
    const auto hear = [&](WhisperModel model = WhisperModel::Base) {
        return said(WhisperService::transcribe(sound, model, DictationMode::Translate, u"pt_BR"_s));
    };
    EXPECT_EQ(hear(WhisperModel::SmallEn), u"!This English-only model can't translate."_s);
    EXPECT_EQ(status(), u"Install whisper.cpp"_s);
    EXPECT_EQ(hear(), u"!whisper-cli not found. Install whisper.cpp"_s);

    writeProgram(home + u"/.local/bin/whisper-cli"_s, R"(head -c 300000 /dev/zero >&2
        words="${2##*/} ${4##*/} $5 $6 $7"; shift 8
        until [ "$1" = -of ]; do words="$words $1"; shift; done
        echo " $words $3" >"$2.txt")");
    EXPECT_EQ(status(), u"Download Whisper Base · 141 MB"_s);
    EXPECT_TRUE(hear().startsWith(u"!Model missing: ggml-base.bin"_s));

    writeFile(ModelDownloadService::legacyModelsDirectory() + u"/ggml-base.bin"_s, QByteArray(1'000'001, 'm'));
    EXPECT_EQ(status(), u"Whisper Base ready · 141 MB (legacy)"_s);
    const QString prompt = DevLexicon::whisperPrompt();
    EXPECT_EQ(prompt.count(u','), DevLexicon::contextualStringLimit - 1);
    EXPECT_EQ(hear(), u"ggml-base.bin talk-16k.wav -nt -np -t -l pt --prompt %1 -bs 5 -bo 5 -nth 0.6 -sns -fa -tr -otxt"_s.arg(prompt));
    EXPECT_TRUE(QDir(platform.folders.temporary).isEmpty());

    writeFile(sound, QByteArray(255, 's'));
    EXPECT_EQ(hear(), u"!Whisper produced no text"_s);
}
