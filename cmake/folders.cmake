# One static library for each folder of src/, one test program for each folder of tests/, one for each file of bench/.
# What a library may link to stands in src/folders.txt.

add_library(common_headers OBJECT ${CMAKE_SOURCE_DIR}/cmake/common_headers.cpp)
target_precompile_headers(common_headers PRIVATE ${CMAKE_SOURCE_DIR}/cmake/common_headers.h)

function(use_common_headers target)
	target_precompile_headers(${target} REUSE_FROM common_headers)
endfunction()

# Files that call the operating system have one of these beginnings.
set(OTHER_SYSTEM win32)
if(WIN32)
	set(OTHER_SYSTEM posix)
endif()

set(ALL_FOLDERS)
file(STRINGS ${CMAKE_SOURCE_DIR}/src/folders.txt lines REGEX "^[^#]")
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/folders.txt)

foreach(line IN LISTS lines)
	string(REGEX MATCH "^([^ ]+) *:(.*)$" _ "${line}")
	set(folder ${CMAKE_MATCH_1})
	string(REGEX MATCHALL "[^ ]+" allowed "${CMAKE_MATCH_2}")
	string(REPLACE "/" "_" name ${folder})

	file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${folder}/*.cpp)
	if(folder STREQUAL "engine")
		list(FILTER sources EXCLUDE REGEX "/src/engine/core/")
	endif()
	list(FILTER sources EXCLUDE REGEX "/main.cpp$|/${OTHER_SYSTEM}_[^/]*$")

	set(links)
	foreach(other IN LISTS allowed)
		if(other STREQUAL "*")
			list(APPEND links ${ALL_FOLDERS})
		else()
			string(REPLACE "/" "_" other ${other})
			list(APPEND links lib_${other})
		endif()
	endforeach()

	if(sources)
		add_library(lib_${name} STATIC ${sources})
		target_include_directories(lib_${name} PUBLIC ${CMAKE_SOURCE_DIR}/src)
		target_link_libraries(lib_${name} PUBLIC ${links})
		use_common_headers(lib_${name})
	else()
		add_library(lib_${name} INTERFACE)
		target_include_directories(lib_${name} INTERFACE ${CMAKE_SOURCE_DIR}/src)
		target_link_libraries(lib_${name} INTERFACE ${links})
	endif()
	list(APPEND ALL_FOLDERS lib_${name})

	file(GLOB_RECURSE tests CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${name}/*.cpp)
	if(tests AND NOT WIN32)
		add_executable(test_${name} ${tests})
		target_include_directories(test_${name} PRIVATE ${CMAKE_SOURCE_DIR}/tests)
		target_link_libraries(test_${name} PRIVATE lib_${name} GTest::gtest GTest::gmock_main PkgConfig::TEST_LIBS)
		use_common_headers(test_${name})
		list(APPEND TEST_PROGRAMS test_${name})
	endif()
endforeach()

set_source_files_properties(${CMAKE_SOURCE_DIR}/src/engine/core/device.cpp PROPERTIES
	COMPILE_DEFINITIONS GAME_VERSION="${PROJECT_VERSION}")
target_link_libraries(lib_engine_core PUBLIC PkgConfig::CORE_LIBS Threads::Threads)
get_target_property(engine_type lib_engine TYPE)
if(engine_type STREQUAL "INTERFACE_LIBRARY")
	set(scope INTERFACE)
else()
	set(scope PUBLIC)
endif()
target_link_libraries(lib_engine ${scope} PkgConfig::SCREEN_LIBS ${TINYGLTF} ${STB} ${MESHOPTIMIZER})

# The development suite, which judges the catalogue, and its two reports.
add_executable(selftest src/selftest/main.cpp)
target_link_libraries(selftest PRIVATE lib_selftest)
use_common_headers(selftest)
set_target_properties(selftest PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/tools)
if(WIN32)
	return() # all that follows runs on the machine that builds
endif()
add_dependencies(selftest content_files)
add_test(NAME selftest COMMAND selftest)
add_test(NAME selftest_wheelie COMMAND selftest wheelie)
add_test(NAME selftest_audit COMMAND selftest audit)
set_tests_properties(selftest_wheelie selftest_audit PROPERTIES FAIL_REGULAR_EXPRESSION "non eseguibile;non in catalogo")

# The test driver, which starts whole scenes, the back end that stands with it, and the tests that need them.
file(GLOB support CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/support/*.cpp
	${CMAKE_SOURCE_DIR}/tests/support/backend/*.cpp ${CMAKE_SOURCE_DIR}/tests/support/gallery/*.cpp)
if(support)
	add_library(test_support STATIC ${support})
	target_include_directories(test_support PUBLIC ${CMAKE_SOURCE_DIR}/tests)
	target_link_libraries(test_support PUBLIC lib_app PkgConfig::TEST_LIBS)
	use_common_headers(test_support)
	foreach(program IN LISTS TEST_PROGRAMS)
		if(NOT program MATCHES "test_(engine_core|data|simulation|workshop_rules)$")
			target_link_libraries(${program} PRIVATE test_support)
		endif()
	endforeach()
	file(GLOB_RECURSE play_tests CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/play/*.cpp)
	if(play_tests)
		add_executable(test_play ${play_tests})
		target_link_libraries(test_play PRIVATE test_support GTest::gtest GTest::gmock_main PkgConfig::TEST_LIBS)
		use_common_headers(test_play)
		list(APPEND TEST_PROGRAMS test_play)
	endif()
endif()

# CTest runs each test case as a test of its own, in parallel. One that draws fails at a mistake that OpenGL has reported.
include(GoogleTest)
foreach(program IN LISTS TEST_PROGRAMS)
	add_dependencies(${program} content)
	gtest_discover_tests(${program} DISCOVERY_TIMEOUT 120 PROPERTIES TIMEOUT ${TEST_SECONDS}
		FAIL_REGULAR_EXPRESSION "OpenGL:")
endforeach()

# Benchmarks: build/bench/NAME, built on request (`cmake --build build --target benches`).
add_custom_target(benches)
file(GLOB benches CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/bench/*.cpp)
foreach(source IN LISTS benches)
	get_filename_component(name ${source} NAME_WE)
	add_executable(bench_${name} EXCLUDE_FROM_ALL ${source})
	target_link_libraries(bench_${name} PRIVATE lib_app benchmark::benchmark benchmark::benchmark_main)
	set_target_properties(bench_${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bench OUTPUT_NAME ${name})
	add_dependencies(benches bench_${name})
	add_dependencies(bench_${name} content)
endforeach()
target_link_libraries(bench_online PRIVATE test_support) # for its back end

# build/tools: small programs for looking at one's own work.
file(GLOB tools CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/tools/*.cpp)
foreach(source IN LISTS tools)
	get_filename_component(name ${source} NAME_WE)
	add_executable(tool_${name} ${source})
	target_link_libraries(tool_${name} PRIVATE test_support)
	use_common_headers(tool_${name})
	add_dependencies(tool_${name} content)
	set_target_properties(tool_${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/tools OUTPUT_NAME ${name})
endforeach()
