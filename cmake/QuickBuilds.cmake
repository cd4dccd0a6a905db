# Precompiled headers make a clean build nearly three times as fast. ccache shares objects between folders all the same,
# if clang is given the headers by an option that ccache understands and their fingerprint stands beside them.
set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_BASEDIR=${PROJECT_SOURCE_DIR} CCACHE_NOHASHDIR=1
    CCACHE_SLOPPINESS=pch_defines,time_macros CCACHE_PCH_EXTSUM=1 ccache)
if(CMAKE_CXX_COMPILER_ID STREQUAL "Clang")
    set(CMAKE_CXX_COMPILE_OPTIONS_USE_PCH -include <PCH_HEADER>)
    add_compile_options("SHELL:-Xclang -fno-pch-timestamp")
endif()

set(common_headers
    <QCoroTask> <QDateTime> <QDir> <QFile> <QFileInfo> <QGuiApplication> <QJsonArray> <QJsonDocument> <QJsonObject>
    <QList> <QMap> <QObject> <QPointer> <QString> <QStringList> <QTimer> <QUrl>
    <algorithm> <chrono> <functional> <map> <memory> <mutex> <optional> <stop_token> <variant> <vector>)

# precompile(TARGET [HEADER...]): the common headers and these.
function(precompile target)
    target_precompile_headers(${target} PRIVATE ${common_headers} ${ARGN})
    file(WRITE ${CMAKE_CURRENT_BINARY_DIR}/CMakeFiles/${target}.dir/cmake_pch.hxx.pch.sum
        "Qt ${Qt6_VERSION}, ${common_headers} ${ARGN}")
endfunction()
