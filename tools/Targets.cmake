# pontis_library(NAME [SHARED] [INTERNAL] FOLDERS ... [LINKS ...] [TEST_LINKS ...]) makes Pontis::NAME (the target
# Pontis_NAME) and its test program NAME_test. LINKS and TEST_LINKS are names of such libraries.
#
# A library lives in one folder, or in a folder and its parts: public headers there, the bodies in source/, the tests in
# test/. New files are found automatically. Without bodies it is a library of headers. An internal one isn't installed.
function(pontis_library name)
    cmake_parse_arguments(arg "SHARED;INTERNAL" "" "FOLDERS;LINKS;TEST_LINKS" ${ARGN})
    list(TRANSFORM arg_LINKS PREPEND Pontis::)
    list(TRANSFORM arg_TEST_LINKS PREPEND Pontis::)
    list(TRANSFORM arg_FOLDERS APPEND /source/*.cpp OUTPUT_VARIABLE sources)
    list(TRANSFORM arg_FOLDERS APPEND /test/*.cpp OUTPUT_VARIABLE tests)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${sources})
    file(GLOB_RECURSE tests CONFIGURE_DEPENDS ${tests})
    foreach(file IN LISTS PONTIS_TEST_FILES_LEFT_OUT)
        list(REMOVE_ITEM tests ${PROJECT_SOURCE_DIR}/${file})
    endforeach()

    set(target Pontis_${name})
    set(scope PUBLIC)
    if(NOT sources)
        add_library(${target} INTERFACE)
        set(scope INTERFACE)
    elseif(arg_SHARED)
        add_library(${target} SHARED ${sources})
    else()
        add_library(${target} STATIC ${sources})
    endif()
    add_library(Pontis::${name} ALIAS ${target})
    target_link_libraries(${target} ${scope} ${arg_LINKS})

    # Includes start below the first one or two folders: "math/geometry/Arc.h", "refhost/Database.h".
    list(GET arg_FOLDERS 0 folder)
    string(REGEX MATCH "^(lib|platform|products/[a-z]+)" root ${folder})
    target_include_directories(${target} ${scope}
        $<BUILD_INTERFACE:${PROJECT_SOURCE_DIR}/${root}> $<INSTALL_INTERFACE:${CMAKE_INSTALL_INCLUDEDIR}/Pontis>)
    target_compile_features(${target} ${scope} cxx_std_20)
    # Headers compute too, and sums and products must round alike wherever they are compiled.
    target_compile_options(${target} ${scope} $<$<CXX_COMPILER_ID:GNU,Clang,AppleClang>:-ffp-contract=off>)

    if(NOT arg_INTERNAL)
        set_target_properties(${target} PROPERTIES EXPORT_NAME ${name})
        install(TARGETS ${target} EXPORT Pontis)
    endif()
    if(tests AND PONTIS_TESTS)
        add_executable(${name}_test ${tests})
        target_link_libraries(${name}_test PRIVATE ${target} ${arg_TEST_LINKS} Pontis::scratch GTest::gmock GTest::gtest_main)
        list(JOIN PONTIS_TESTS_LEFT_OUT : left_out)
        add_test(NAME ${name}_test COMMAND ${name}_test --gtest_filter=-${left_out})
    endif()
endfunction()

# Finds the installed GoogleTest, or builds it where the toolchain names its sources.
macro(pontis_find_googletest)
    if(PONTIS_GOOGLETEST_SOURCES)
        set(INSTALL_GTEST OFF CACHE BOOL "")
        add_subdirectory(${PONTIS_GOOGLETEST_SOURCES} googletest EXCLUDE_FROM_ALL)
    else()
        find_package(GTest REQUIRED)
    endif()
endmacro()

# Puts DLLs of the compiler beside ours, in the build and where they are installed. Host and translator then share one
# standard library, whose texts and exceptions pass between them.
function(pontis_bring_runtime)
    foreach(name IN LISTS ARGN)
        execute_process(COMMAND ${CMAKE_CXX_COMPILER} -print-file-name=${name} OUTPUT_VARIABLE found
                        OUTPUT_STRIP_TRAILING_WHITESPACE)
        if(NOT IS_ABSOLUTE ${found})  # on Windows itself they lie beside the compiler
            cmake_path(REPLACE_FILENAME CMAKE_CXX_COMPILER ${name} OUTPUT_VARIABLE found)
        endif()
        configure_file(${found} ${PROJECT_BINARY_DIR}/${name} COPYONLY)
        install(FILES ${PROJECT_BINARY_DIR}/${name} TYPE BIN)
    endforeach()
endfunction()
