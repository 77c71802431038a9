# build/content/AllodolaSim/EngineM1/Materials: what the engine's parts wear, made by a program of its own from
# content/models/surfaces/.
file(GLOB surface_sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/content/models/surfaces/*.cpp)
add_content_program(surfaces SOURCES ${surface_sources} LIBRARIES models_items DEPENDS ${surface_sources} ${items_kit}
	${items_headers}
	COMMENT "Surfaces of engine parts")
add_dependencies(look surfaces content_files)
