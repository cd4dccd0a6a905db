# What `cmake --install` lays down, and `make package` packs for Debian.
install(TARGETS Brillhaven RUNTIME DESTINATION lib/brillhaven)
install(DIRECTORY ${bundle} DESTINATION lib/brillhaven USE_SOURCE_PERMISSIONS)
install(CODE [[
    set(root "$ENV{DESTDIR}${CMAKE_INSTALL_PREFIX}")
    file(MAKE_DIRECTORY "${root}/bin")
    file(CREATE_LINK ../lib/brillhaven/Brillhaven "${root}/bin/brillhaven" SYMBOLIC)
    file(GLOB_RECURSE libraries "${root}/lib/brillhaven/*.so")
    file(CHMOD ${libraries} PERMISSIONS OWNER_READ OWNER_WRITE GROUP_READ WORLD_READ)
    if(CMAKE_INSTALL_DO_STRIP)
        execute_process(COMMAND strip --strip-unneeded ${libraries} COMMAND_ERROR_IS_FATAL ANY)
    endif()
]])
install(CODE "set(version ${PROJECT_VERSION})\nset(sources [[${PROJECT_SOURCE_DIR}]])")
install(CODE [[
    set(doc "${root}/share/doc/brillhaven")
    set(man "${root}/share/man/man1")
    file(MAKE_DIRECTORY "${doc}" "${man}")
    execute_process(COMMAND "${sources}/scripts/third-parties" copyright
        OUTPUT_FILE "${doc}/copyright" COMMAND_ERROR_IS_FATAL ANY)
    execute_process(COMMAND "${sources}/packaging/changelog" ${version} COMMAND gzip -9n
        OUTPUT_FILE "${doc}/changelog.gz" COMMAND_ERROR_IS_FATAL ANY)
    execute_process(COMMAND gzip -9nc "${sources}/packaging/brillhaven.1"
        OUTPUT_FILE "${man}/brillhaven.1.gz" COMMAND_ERROR_IS_FATAL ANY)
    # Without how to build it.
    execute_process(COMMAND sed "/^It needs Debian/,/CONTRIBUTING.md/d" "${sources}/README.md"
        OUTPUT_FILE "${doc}/README.md" COMMAND_ERROR_IS_FATAL ANY)
]])
install(DIRECTORY ${PROJECT_SOURCE_DIR}/docs DESTINATION share/doc/brillhaven) # messages point there
set(identifier com.corvanel.brillhaven)
install(FILES ${PROJECT_SOURCE_DIR}/packaging/${identifier}.desktop DESTINATION share/applications)
install(FILES ${PROJECT_SOURCE_DIR}/packaging/${identifier}.metainfo.xml DESTINATION share/metainfo)
install(FILES ${resources}/AppIcon.svg DESTINATION share/icons/hicolor/scalable/apps RENAME ${identifier}.svg)
install(FILES ${resources}/AppIcon.png DESTINATION share/icons/hicolor/128x128/apps RENAME ${identifier}.png)

# The running half of packages.txt, whose comments may hold a semicolon. dpkg finds the libraries that are linked, but not
# those that are loaded later.
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/packages.txt)
file(READ ${PROJECT_SOURCE_DIR}/packages.txt packages)
string(REGEX REPLACE "^.*# running\n|# testing.*$| *#[^\n]*" "" packages "${packages}")
string(REGEX MATCHALL "[^\n]+" packages "${packages}")
list(APPEND packages libpulse0 libwebrtc-audio-processing1 libpocketsphinx3 libflite1 libmpg123-0 libical3 libgmime-3.0-0
    libqt6webenginequick6)
list(JOIN packages ", " CPACK_DEBIAN_PACKAGE_DEPENDS)

set(CPACK_GENERATOR DEB)
set(CPACK_PACKAGE_NAME brillhaven)
set(CPACK_PACKAGE_VENDOR Corvanel)
set(CPACK_PACKAGE_CONTACT "Corvanel <brillhaven@corvanel.invalid>")
# What the desktop's menu says of it.
file(STRINGS ${PROJECT_SOURCE_DIR}/packaging/${identifier}.desktop comment REGEX "^Comment=")
string(REPLACE "Comment=" "" comment "${comment}")
set(CPACK_DEBIAN_PACKAGE_DESCRIPTION "assistant for developers that stays at the top of the screen\n${comment}.")
set(CPACK_PACKAGING_INSTALL_PREFIX /usr)
set(CPACK_STRIP_FILES ON)
set(CPACK_DEBIAN_FILE_NAME DEB-DEFAULT)
set(CPACK_DEBIAN_PACKAGE_SECTION devel)
set(CPACK_DEBIAN_PACKAGE_SHLIBDEPS ON)
set(CMAKE_SKIP_INSTALL_ALL_DEPENDENCY ON)
include(CPack)
