# build/content/Textures/Garage: walls, shelves and tyres of the hub's showroom, made by a program of its own from
# content/models/showroom/.
file(GLOB showroom_sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/content/models/showroom/*.cpp)
file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/content/Textures/Garage)
add_content_program(showroom SOURCES ${showroom_sources} LIBRARIES models_items FOLDER Textures/Garage
	DEPENDS ${showroom_sources} ${items_kit} ${items_headers} COMMENT "Textures of the showroom")
