# The same as libraries.cmake, but what tools/windows_libraries has built: static, so that the program needs no DLL but
# those of Windows.
add_compile_definitions(NOMINMAX WIN32_LEAN_AND_MEAN UNICODE CURL_STATICLIB
	_POSIX_THREAD_SAFE_FUNCTIONS) # for localtime_r
add_link_options(-static -Wl,--stack,8388608) # bytes, as elsewhere

foreach(name curl crypto z SDL2 epoxy freetype harfbuzz tinygltf stb meshoptimizer system_maths)
	set(${name} ${WINDOWS_LIBRARIES}/lib/lib${name}.a)
endforeach()
include_directories(SYSTEM ${WINDOWS_LIBRARIES}/include)
add_library(PkgConfig::CORE_LIBS INTERFACE IMPORTED)
target_link_libraries(PkgConfig::CORE_LIBS INTERFACE ${curl} ${crypto} ${z} ws2_32 crypt32 bcrypt advapi32 shell32 ole32 uuid)
add_library(PkgConfig::SCREEN_LIBS INTERFACE IMPORTED)
target_include_directories(PkgConfig::SCREEN_LIBS INTERFACE
	${WINDOWS_LIBRARIES}/include/SDL2 ${WINDOWS_LIBRARIES}/include/freetype2 ${WINDOWS_LIBRARIES}/include/harfbuzz)
target_link_libraries(PkgConfig::SCREEN_LIBS INTERFACE ${SDL2} ${epoxy} ${harfbuzz} ${freetype} ${z}
	opengl32 gdi32 imm32 winmm setupapi version oleaut32)
set(TINYGLTF ${tinygltf})
set(STB ${stb})
set(MESHOPTIMIZER ${meshoptimizer})

# After all others, so that it takes the place of the compiler's own.
string(APPEND CMAKE_CXX_STANDARD_LIBRARIES " \"${system_maths}\"")
