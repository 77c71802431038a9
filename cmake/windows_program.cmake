# What players start: with an icon, its version, and no console.
configure_file(${CMAKE_SOURCE_DIR}/cmake/windows_program.rc.in windows_program.rc @ONLY)
target_sources(allodola PRIVATE ${CMAKE_BINARY_DIR}/windows_program.rc)
set_target_properties(allodola PROPERTIES WIN32_EXECUTABLE ON OUTPUT_NAME Torvella_PC)
set_source_files_properties(${CMAKE_BINARY_DIR}/windows_program.rc PROPERTIES OBJECT_DEPENDS ${WINDOWS_ICON})
