# build/content/Models/Garage.glb: the workshop's room with its furniture, made by a program of its own from
# content/models/garage/ when that or the kit for items changes.
file(GLOB garage_sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/content/models/garage/*.cpp)
file(GLOB garage_headers CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/content/models/garage/*.h)
add_executable(make_garage EXCLUDE_FROM_ALL ${garage_sources})
target_link_libraries(make_garage PRIVATE models_items)
use_common_headers(make_garage)

add_custom_command(OUTPUT ${CMAKE_BINARY_DIR}/models/garage.made
	COMMAND make_garage .
	COMMAND ${CMAKE_COMMAND} -E touch ${CMAKE_BINARY_DIR}/models/garage.made
	WORKING_DIRECTORY ${CMAKE_BINARY_DIR}/content/Models
	DEPENDS ${garage_sources} ${garage_headers} ${items_kit} ${items_headers} COMMENT "The garage" VERBATIM)
add_custom_target(garage DEPENDS ${CMAKE_BINARY_DIR}/models/garage.made)
add_dependencies(content garage)
