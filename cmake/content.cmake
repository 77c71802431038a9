# build/content: what the game loads by path. Data files are copied from content/, models and textures are made by
# the programs in content/.

file(GLOB_RECURSE content_files CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR}/content
	${CMAKE_SOURCE_DIR}/content/*.json ${CMAKE_SOURCE_DIR}/content/*.txt ${CMAKE_SOURCE_DIR}/content/*.png
	${CMAKE_SOURCE_DIR}/content/*.glsl ${CMAKE_SOURCE_DIR}/content/*.glb)
set(content_copies)
foreach(file IN LISTS content_files)
	add_custom_command(OUTPUT ${CMAKE_BINARY_DIR}/content/${file}
		COMMAND ${CMAKE_COMMAND} -E copy ${CMAKE_SOURCE_DIR}/content/${file} ${CMAKE_BINARY_DIR}/content/${file}
		DEPENDS ${CMAKE_SOURCE_DIR}/content/${file} COMMENT "" VERBATIM)
	list(APPEND content_copies ${CMAKE_BINARY_DIR}/content/${file})
endforeach()
add_custom_target(content ALL DEPENDS ${content_copies})
