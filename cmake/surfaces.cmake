# build/content/AllodolaSim/EngineM1/Materials: what the engine's parts wear, made by a program of its own from
# content/models/surfaces/.
file(GLOB surface_sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/content/models/surfaces/*.cpp)
add_executable(make_surfaces EXCLUDE_FROM_ALL ${surface_sources})
target_link_libraries(make_surfaces PRIVATE models_items)
use_common_headers(make_surfaces)

add_custom_command(OUTPUT ${CMAKE_BINARY_DIR}/models/surfaces.made
	COMMAND make_surfaces ${CMAKE_BINARY_DIR}/content
	COMMAND ${CMAKE_COMMAND} -E touch ${CMAKE_BINARY_DIR}/models/surfaces.made
	DEPENDS make_surfaces COMMENT "Surfaces of engine parts" VERBATIM)
add_custom_target(surfaces DEPENDS ${CMAKE_BINARY_DIR}/models/surfaces.made)
add_dependencies(content surfaces)
add_dependencies(look surfaces content_files)
