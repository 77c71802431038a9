# build/content/Models/Garage.glb: the workshop's room with its furniture, made by a program of its own from
# content/models/garage/ when that or the kit for items changes.
file(GLOB garage_sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/content/models/garage/*.cpp)
file(GLOB garage_headers CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/content/models/garage/*.h)

# All but the program itself is a library: the stations' fittings are made with the same shapes and tools.
set(garage_kit ${garage_sources})
list(FILTER garage_kit EXCLUDE REGEX "/make_garage.cpp$")
add_library(models_garage STATIC EXCLUDE_FROM_ALL ${garage_kit})
target_include_directories(models_garage PUBLIC ${CMAKE_SOURCE_DIR}/content/models/garage)
target_link_libraries(models_garage PUBLIC models_items)
use_common_headers(models_garage)

add_content_program(garage SOURCES ${CMAKE_SOURCE_DIR}/content/models/garage/make_garage.cpp LIBRARIES models_garage
	FOLDER Models DEPENDS ${garage_sources} ${garage_headers} ${items_kit} ${items_headers}
	COMMENT "The garage")
