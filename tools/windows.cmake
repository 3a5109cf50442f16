# Builds for 64-bit Windows on Debian or Ubuntu, with mingw-w64; wine runs the tests.
set(CMAKE_SYSTEM_NAME Windows)
set(CMAKE_SYSTEM_PROCESSOR x86_64)
set(CMAKE_C_COMPILER x86_64-w64-mingw32-gcc-posix)
set(CMAKE_CXX_COMPILER x86_64-w64-mingw32-g++-posix)
set(CMAKE_CROSSCOMPILING_EMULATOR ${CMAKE_CURRENT_LIST_DIR}/wine)
set(CMAKE_FIND_ROOT_PATH /usr/x86_64-w64-mingw32)
set(CMAKE_FIND_ROOT_PATH_MODE_PROGRAM NEVER)
set(CMAKE_FIND_ROOT_PATH_MODE_LIBRARY ONLY)
set(CMAKE_FIND_ROOT_PATH_MODE_INCLUDE ONLY)
set(CMAKE_FIND_ROOT_PATH_MODE_PACKAGE ONLY)

# No GoogleTest is installed for the target: it is built from the sources in the package googletest.
set(PONTIS_GOOGLETEST_SOURCES /usr/src/googletest)

# All tests that can't run there.
set(PONTIS_TEST_FILES_LEFT_OUT
    platform/openaccess/test/ProcessTest.cpp              # forks
    products/translators/Pontis/test/OutOfMemoryTest.cpp  # a program's operator new doesn't reach its DLLs
)
set(PONTIS_TESTS_LEFT_OUT
    FileSystem.TellsRefusalFromAbsence                    # Windows has other rights
    DatabaseTest.TellsTheHostOfAllThatItMayNotRead
    DatabaseTest.TakesBackslashesInListedNamesForLetters  # names there hold none
    OpenAccessTest.PathsMeanWhatTheSystemTakesThemFor     # ".." goes back over a link
    FileSystem.DeletesLinksThemselves                     # wine can't
    Tovhost.ReportsAFullDisk                              # no device is always full
)
