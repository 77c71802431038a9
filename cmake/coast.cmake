# build/content/Textures/Coast: what the coastal road is covered with, made by a program of its own from
# content/models/coast/.
file(GLOB coast_sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/content/models/coast/*.cpp)
file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/content/Textures/Coast)
add_content_program(coast SOURCES ${coast_sources} LIBRARIES models_items FOLDER Textures/Coast DEPENDS make_coast
	COMMENT "Textures of the coast")
