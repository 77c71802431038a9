# build/content/Textures/Coast: what the coastal road is covered with, made by a program of its own when
# content/models/coast/ or the kit for items changes.
file(GLOB coast_sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/content/models/coast/*.cpp)
file(GLOB coast_headers CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/content/models/coast/*.h)
file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/content/Textures/Coast)
add_content_program(coast SOURCES ${coast_sources} LIBRARIES models_items FOLDER Textures/Coast
	DEPENDS ${coast_sources} ${coast_headers} ${items_kit} ${items_headers} COMMENT "Textures of the coast")
