// Flat pictures over the screen, blended as they are seen.
#include "view"

#ifdef VERTEX
layout(location = 0) in vec2 position; // pixels
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 colour;
layout(location = 0) uniform vec4 toScreen; // scale, offset
layout(location = 0) out vec2 pointUv;
layout(location = 1) out vec4 pointColour;
void main() {
	pointUv = uv;
	pointColour = colour;
	gl_Position = vec4(position * toScreen.xy + toScreen.zw, 0.0, 1.0);
}
#endif

#ifdef FRAGMENT
layout(binding = 0) uniform sampler2D picture;
layout(location = 1) uniform vec4 tint;
layout(location = 0) in vec2 pointUv;
layout(location = 1) in vec4 pointColour;
layout(location = 0) out vec4 result;
#ifdef ALWAYS_AS_LIGHT // the card can't read colours as they are stored
layout(location = 2) uniform int isLight;
#endif

void main() {
	vec4 colour = texture(picture, pointUv);
#ifdef ALWAYS_AS_LIGHT
	if (isLight != 0) colour.rgb = ToDisplay(colour.rgb);
#endif
	result = colour * pointColour * tint;
}
#endif
