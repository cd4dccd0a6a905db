# Precompiled headers make a clean build nearly three times as fast. ccache shares objects between folders all the same,
# if clang is given the headers by an option that ccache understands.
set(CMAKE_CXX_COMPILER_LAUNCHER ${PROJECT_SOURCE_DIR}/cmake/compile)
if(CMAKE_CXX_COMPILER_ID STREQUAL "Clang")
    set(CMAKE_CXX_COMPILE_OPTIONS_USE_PCH -include <PCH_HEADER>)
    add_compile_options("SHELL:-Xclang -fno-pch-timestamp")
    add_compile_options(-fpch-instantiate-templates) # once there, not again in every file
endif()
# The traces of tests name no files of another folder.
add_compile_options($<$<CONFIG:Debug>:-ffile-prefix-map=${PROJECT_SOURCE_DIR}=.>)
# Named from the build folder, as ccache takes an absolute path here for a difference.
file(RELATIVE_PATH unchecked ${CMAKE_BINARY_DIR} ${PROJECT_SOURCE_DIR}/cmake/unchecked.txt)
add_compile_options($<$<CONFIG:Debug>:-fsanitize-ignorelist=${unchecked}>)

set(common_headers
    <QCoroTask> <QDateTime> <QDir> <QFile> <QFileInfo> <QGuiApplication> <QJsonArray> <QJsonDocument> <QJsonObject>
    <QList> <QMap> <QObject> <QPointer> <QRegularExpression> <QSet> <QString> <QStringList> <QThreadPool>
    <QTimer> <QUrl> <QUuid>
    <algorithm> <chrono> <functional> <map> <memory> <mutex> <optional> <set> <stop_token> <variant> <vector>
    [["Platform/Instances.h"]])

# What most files above the platform include too. A change of these compiles nearly all anew, with or without this.
set(platform_headers [["Platform/Background.h"]] [["Platform/Cases.h"]] [["Platform/DelayedWork.h"]]
    [["Platform/Expression.h"]] [["Platform/Field.h"]] [["Platform/Json.h"]] [["Platform/Log.h"]]
    [["Platform/Platform.h"]] [["Platform/Published.h"]] [["Platform/StopScope.h"]] [["Platform/Text.h"]])

# precompile(TARGET [HEADER...]): the common headers and these.
function(precompile target)
    target_precompile_headers(${target} PRIVATE ${common_headers} ${ARGN})
endfunction()
