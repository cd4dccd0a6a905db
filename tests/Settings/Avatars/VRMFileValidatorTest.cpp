#include "Settings/Avatars/VRMFileValidator.h"

#include "Settings/Avatars/ModelBytes.h"
#include "Support.h"

using namespace Qt::StringLiterals;
using enum VRMValidationError;

TEST(VRMFileValidator, refusesWhatIsNoWholeModel)
{
    const struct
    {
        QByteArray file;
        VRMValidationError reason;
    } cases[] = {
        {modelBytes().first(12), TooSmall},
        {modelBytes().replace(0, 1, "G"), NotGLB},
        {modelBytes().replace(4, 1, "\1"), UnsupportedVersion},
        {modelBytes().chopped(1), LengthMismatch},
        {modelBytes().replace(16, 3, "BIN"), MissingJSON},
        {modelBytes(""), BadJSON},
        {modelBytes().replace(12, 4, "\xff\xff\xff\xff"), BadJSON},
        {modelBytes().replace(13, 1, "\1"), BadJSON},
        {modelBytes("[]"), BadJSON},
        {modelBytes(R"({"extensionsUsed":["KHR_materials_unlit"]})"), NotVRM},
        {modelBytes(R"({"extensions":{"VRM":{}},"buffers":[{"uri":"DATA:,"}]})"), ExternalReference},
        {modelBytes(R"({"extensions":{"VRM":{}},"images":[1,{"uri":"http://example.com/a.png"}]})"), ExternalReference},
    };
    for (const auto &[file, reason] : cases) {
        const auto verdict = VRMFileValidator::validate(file, file.size());
        ASSERT_FALSE(verdict) << file.toStdString();
        EXPECT_EQ(verdict.error(), reason) << file.toStdString();
    }
}

TEST(VRMFileValidator, readsVersionAndName)
{
    const struct
    {
        QByteArray extensions;
        QString version;
        std::optional<QString> name;
    } cases[] = {
        {R"("VRM":{"meta":{"title":" Mira "}})", u"0.x"_s, u"Mira"_s},
        {R"("VRMC_vrm":{"meta":{"name":7}},"VRM":{"meta":{"title":"Mira"}})", u"1.0"_s, u"Mira"_s},
        {R"("VRMC_vrm":{"meta":{"name":" "}},"VRM":{"meta":{"title":"Mira"}})", u"1.0"_s, {}},
        {R"("VRMC_vrm":{"meta":{"name":")" + QByteArray(40, 'x') + R"("}})", u"1.0"_s, QString(32, u'x')},
    };
    for (const auto &[extensions, version, name] : cases) {
        const QByteArray file = modelBytes(R"({"buffers":[{},{"uri":"data:,"}],"extensions":{)" + extensions + "}}");
        const auto info = VRMFileValidator::validate(file, file.size());
        ASSERT_TRUE(info) << extensions.toStdString();
        EXPECT_EQ(info->specVersion, version);
        EXPECT_EQ(info->name, name);
    }
}
