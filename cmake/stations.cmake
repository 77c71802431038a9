# build/content/Models/Postazioni.glb: the fittings of the work stations, from content/models/stations/.
file(GLOB stations_sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/content/models/stations/*.cpp)
add_content_program(stations SOURCES ${stations_sources} LIBRARIES models_garage FOLDER Models DEPENDS ${stations_sources} ${garage_kit}
	${garage_headers} ${items_kit} ${items_headers}
	COMMENT "The stations' fittings")
