# build/content/Models/Postazioni.glb: the fittings of the work stations, from content/models/stations/.
file(GLOB stations_sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/content/models/stations/*.cpp)
add_executable(make_stations EXCLUDE_FROM_ALL ${stations_sources})
target_link_libraries(make_stations PRIVATE models_garage)
use_common_headers(make_stations)

add_custom_command(OUTPUT ${CMAKE_BINARY_DIR}/models/stations.made
	COMMAND make_stations .
	COMMAND ${CMAKE_COMMAND} -E touch ${CMAKE_BINARY_DIR}/models/stations.made
	WORKING_DIRECTORY ${CMAKE_BINARY_DIR}/content/Models
	DEPENDS make_stations COMMENT "The stations' fittings" VERBATIM)
add_custom_target(stations DEPENDS ${CMAKE_BINARY_DIR}/models/stations.made)
add_dependencies(content stations)
