# build/content/Models: the scooter, made by a program of its own from content/models/scooter/ and the engine's parts, when
# one of them changes.
file(GLOB scooter_sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/content/models/scooter/*.cpp)
file(GLOB scooter_headers CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/content/models/scooter/*.h)
add_content_program(scooter SOURCES ${scooter_sources} LIBRARIES models_items lib_simulation
	FOLDER Models ARGUMENTS ../AllodolaSim/EngineM1/Prefabs
	DEPENDS ${scooter_sources} ${scooter_headers} ${items_kit} ${items_headers} ${model_stamps} COMMENT "The scooter")
add_dependencies(scooter models)
