# build/content/Models: the scooter, made by a program of its own from content/models/scooter/ and the engine's parts, when
# one of them changes.
file(GLOB scooter_sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/content/models/scooter/*.cpp)
file(GLOB scooter_headers CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/content/models/scooter/*.h)
find_library(MESHOPTIMIZER meshoptimizer REQUIRED)
add_executable(make_scooter EXCLUDE_FROM_ALL ${scooter_sources})
target_link_libraries(make_scooter PRIVATE models_items lib_simulation ${MESHOPTIMIZER})
use_common_headers(make_scooter)

add_custom_command(OUTPUT ${CMAKE_BINARY_DIR}/models/scooter.made
	COMMAND make_scooter . ../AllodolaSim/EngineM1/Prefabs
	COMMAND ${CMAKE_COMMAND} -E touch ${CMAKE_BINARY_DIR}/models/scooter.made
	WORKING_DIRECTORY ${CMAKE_BINARY_DIR}/content/Models
	DEPENDS ${scooter_sources} ${scooter_headers} ${items_kit} ${items_headers} ${model_stamps}
	COMMENT "The scooter" VERBATIM)
add_custom_target(scooter DEPENDS ${CMAKE_BINARY_DIR}/models/scooter.made)
add_dependencies(scooter models)
add_dependencies(content scooter)
