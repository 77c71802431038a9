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
add_custom_target(content ALL DEPENDS ${content_copies})

# Engine parts: each source file in a folder of content/models/ is a group of parts, made again when the file, the kit or
# the specified dimensions change.
file(GLOB model_kit CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/content/models/*.cpp)
file(GLOB model_headers CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/content/models/*.h ${CMAKE_SOURCE_DIR}/content/models/*/*.h
	${CMAKE_SOURCE_DIR}/src/data/*_dimensions.h)
file(GLOB model_groups CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/content/models/*/*.cpp)
find_library(CLIPPER polyclipping REQUIRED)
find_library(MESHOPTIMIZER meshoptimizer REQUIRED)
find_library(GMP gmp REQUIRED)
find_library(MPFR mpfr REQUIRED)

add_executable(make_models ${model_kit} ${model_groups})
target_include_directories(make_models PRIVATE ${CMAKE_SOURCE_DIR}/content/models)
target_link_libraries(make_models PRIVATE lib_engine lib_data ${CLIPPER} ${MESHOPTIMIZER} ${MPFR} ${GMP})
use_common_headers(make_models)

set(model_folder ${CMAKE_BINARY_DIR}/content/AllodolaSim/EngineM1/Prefabs)
set(model_stamps)
foreach(source IN LISTS model_groups)
	get_filename_component(group ${source} NAME_WE)
	set(stamp ${CMAKE_BINARY_DIR}/models/${group}.made)
	add_custom_command(OUTPUT ${stamp}
		COMMAND make_models ${model_folder} ${group}
		COMMAND ${CMAKE_COMMAND} -E touch ${stamp}
		DEPENDS ${source} ${model_kit} ${model_headers} COMMENT "Engine parts: ${group}" VERBATIM)
	list(APPEND model_stamps ${stamp})
endforeach()
file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/models)
add_custom_target(models DEPENDS ${model_stamps})
add_dependencies(content models)

# build/tools/look: pictures of the part models, without the rest of the game.
add_executable(look EXCLUDE_FROM_ALL ${CMAKE_SOURCE_DIR}/tests/models/look.cpp ${CMAKE_SOURCE_DIR}/tests/support/gallery_engine.cpp
	${CMAKE_SOURCE_DIR}/src/visuals/engine_materials.cpp ${CMAKE_SOURCE_DIR}/src/visuals/engine_studio.cpp)
target_include_directories(look PRIVATE ${CMAKE_SOURCE_DIR}/tests)
target_link_libraries(look PRIVATE lib_engine lib_data)
use_common_headers(look)
set_target_properties(look PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/tools)
