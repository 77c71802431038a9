# build/content: what the game loads by path. Data files are copied from content/, models and textures are made by
# the programs in content/.

file(GLOB_RECURSE content_files CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR}/content
	${CMAKE_SOURCE_DIR}/content/*.json ${CMAKE_SOURCE_DIR}/content/*.txt ${CMAKE_SOURCE_DIR}/content/*.png
	${CMAKE_SOURCE_DIR}/content/*.glsl ${CMAKE_SOURCE_DIR}/content/*.glb)
set(content_copies)
foreach(file IN LISTS content_files)
	add_custom_command(OUTPUT ${CMAKE_BINARY_DIR}/content/${file}
		COMMAND ${CMAKE_COMMAND} -E copy ${CMAKE_SOURCE_DIR}/content/${file} ${CMAKE_BINARY_DIR}/content/${file}
		DEPENDS ${CMAKE_SOURCE_DIR}/content/${file} COMMENT "" VERBATIM)
	list(APPEND content_copies ${CMAKE_BINARY_DIR}/content/${file})
endforeach()

# The fonts of fonts-inter and fonts-dejavu-core: with them the game runs where there are none.
foreach(font Inter-Regular.otf Inter-SemiBold.otf Inter-Italic.otf Inter-SemiBoldItalic.otf DejaVuSans.ttf DejaVuSans-Bold.ttf)
	find_file(FONT_${font} ${font} PATHS /usr/share/fonts PATH_SUFFIXES opentype/inter truetype/dejavu REQUIRED)
	add_custom_command(OUTPUT ${CMAKE_BINARY_DIR}/content/Fonts/${font}
		COMMAND ${CMAKE_COMMAND} -E copy ${FONT_${font}} ${CMAKE_BINARY_DIR}/content/Fonts/${font}
		DEPENDS ${FONT_${font}} COMMENT "" VERBATIM)
	list(APPEND fonts ${CMAKE_BINARY_DIR}/content/Fonts/${font})
endforeach()

add_custom_target(content_files DEPENDS ${content_copies} ${fonts})
add_custom_target(made_content)
add_custom_target(content ALL)
add_dependencies(content content_files)
if(NOT SANITIZE) # ./check copies it from the ordinary build: making it takes longer than all tests
	add_dependencies(content made_content)
endif()

# Engine parts: each source file in a folder of content/models/ is a group of parts, made again when the file, the kit or
# the dimensions of the engine change.
file(GLOB model_kit CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/content/models/*.cpp)
file(GLOB model_headers CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/content/models/*.h ${CMAKE_SOURCE_DIR}/content/models/module*/*.h
	${CMAKE_SOURCE_DIR}/src/data/engine_layout/*_dimensions.h)
file(GLOB model_groups CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/content/models/module*/*.cpp)
find_library(CLIPPER polyclipping REQUIRED)
find_library(GMP gmp REQUIRED)
find_library(MPFR mpfr REQUIRED)

add_library(models_kit STATIC EXCLUDE_FROM_ALL ${model_kit})
target_include_directories(models_kit PUBLIC ${CMAKE_SOURCE_DIR}/content/models)
target_link_libraries(models_kit PUBLIC lib_engine lib_data ${CLIPPER} ${MPFR} ${GMP})
use_common_headers(models_kit)

# A program for each folder: make_module1 …
set(model_folder ${CMAKE_BINARY_DIR}/content/AllodolaSim/EngineM1/Prefabs)
set(model_stamps)
set(model_programs)
foreach(source IN LISTS model_groups)
	get_filename_component(group ${source} NAME_WE)
	get_filename_component(module ${source} DIRECTORY)
	get_filename_component(module ${module} NAME)
	if(NOT TARGET make_${module})
		add_executable(make_${module} EXCLUDE_FROM_ALL)
		target_link_libraries(make_${module} PRIVATE models_kit)
		use_common_headers(make_${module})
		list(APPEND model_programs make_${module})
	endif()
	target_sources(make_${module} PRIVATE ${source})
	set(stamp ${CMAKE_BINARY_DIR}/models/${group}.made)
	# The folder is given as ".": the geometry library's last digits follow where things lie in memory, and that follows
	# the length of a path. So every machine makes the same parts.
	add_custom_command(OUTPUT ${stamp}
		COMMAND make_${module} . ${group}
		COMMAND ${CMAKE_COMMAND} -E touch ${stamp}
		WORKING_DIRECTORY ${model_folder}
		DEPENDS ${source} ${model_kit} ${model_headers} COMMENT "Engine parts: ${group}" VERBATIM)
	list(APPEND model_stamps ${stamp})
endforeach()
file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/models ${model_folder} ${CMAKE_BINARY_DIR}/content/Models)
add_custom_target(models DEPENDS ${model_stamps})
add_custom_target(make_models DEPENDS ${model_programs})
add_dependencies(made_content models)

# build/tools/look: pictures of the part models, without the rest of the game.
add_executable(look EXCLUDE_FROM_ALL ${CMAKE_SOURCE_DIR}/tests/models/look.cpp ${CMAKE_SOURCE_DIR}/tests/support/gallery/engine.cpp
	${CMAKE_SOURCE_DIR}/tests/support/gallery/scooter.cpp ${CMAKE_SOURCE_DIR}/tests/support/photo_studio.cpp
	${CMAKE_SOURCE_DIR}/src/visuals/engine/engine_materials.cpp ${CMAKE_SOURCE_DIR}/src/visuals/engine/engine_studio.cpp)
target_include_directories(look PRIVATE ${CMAKE_SOURCE_DIR}/tests)
target_link_libraries(look PRIVATE lib_engine lib_data)
use_common_headers(look)
set_target_properties(look PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/tools)

# Models of many nodes have a kit of their own: curved shapes, items, shadows.
file(GLOB items_kit CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/content/models/items/*.cpp)
file(GLOB items_headers CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/content/models/items/*.h)
add_library(models_items STATIC EXCLUDE_FROM_ALL ${items_kit})
target_include_directories(models_items PUBLIC ${CMAKE_SOURCE_DIR}/content/models/items)
target_link_libraries(models_items PUBLIC models_kit)
use_common_headers(models_items)

# The target NAME: runs make_NAME in a folder of build/content whenever something of DEPENDS changes.
function(add_content_program name)
	cmake_parse_arguments(PARSE_ARGV 1 arg "" "FOLDER;COMMENT" "SOURCES;LIBRARIES;ARGUMENTS;DEPENDS")
	add_executable(make_${name} EXCLUDE_FROM_ALL ${arg_SOURCES})
	target_link_libraries(make_${name} PRIVATE ${arg_LIBRARIES})
	use_common_headers(make_${name})
	set(stamp ${CMAKE_BINARY_DIR}/models/${name}.made)
	add_custom_command(OUTPUT ${stamp}
		COMMAND make_${name} . ${arg_ARGUMENTS}
		COMMAND ${CMAKE_COMMAND} -E touch ${stamp}
		WORKING_DIRECTORY ${CMAKE_BINARY_DIR}/content/${arg_FOLDER}
		DEPENDS ${arg_DEPENDS} ${fonts} COMMENT ${arg_COMMENT} VERBATIM)
	add_custom_target(${name} DEPENDS ${stamp})
	add_dependencies(made_content ${name})
endfunction()

# For tools/windows.
add_executable(make_icon EXCLUDE_FROM_ALL ${CMAKE_SOURCE_DIR}/content/models/icon/make_icon.cpp)
target_link_libraries(make_icon PRIVATE lib_engine)
use_common_headers(make_icon)

include(cmake/surfaces.cmake)
include(cmake/scooter.cmake)
include(cmake/garage.cmake)
include(cmake/stations.cmake)
include(cmake/coast.cmake)
include(cmake/showroom.cmake)

# What the part models measure, and whether they fit one another.
file(GLOB model_tests CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/models/*.cpp)
list(FILTER model_tests EXCLUDE REGEX "/look.cpp$")
add_executable(test_models ${model_tests})
target_include_directories(test_models PRIVATE ${CMAKE_SOURCE_DIR}/tests)
target_link_libraries(test_models PRIVATE lib_engine lib_simulation GTest::gtest GTest::gmock_main)
use_common_headers(test_models)
add_dependencies(test_models content)
gtest_discover_tests(test_models DISCOVERY_TIMEOUT 120 PROPERTIES TIMEOUT ${TEST_SECONDS})
