#version 440

// Shows a part of a picture within rounded corners.
layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 fragColor;

layout(std140, binding = 0) uniform buf {
    mat4 qt_Matrix;
    float qt_Opacity;
    float pixelRatio;
    vec2 size;
    vec4 corners;       // radii: top left, top right, bottom right, bottom left
    vec4 part;          // of the picture: x, y, width, height
};
layout(binding = 1) uniform sampler2D source;

void main()
{
    vec2 place = (qt_TexCoord0 - 0.5) * size;
    vec2 side = place.x < 0.0 ? corners.xw : corners.yz;
    float radius = place.y < 0.0 ? side.x : side.y;
    vec2 beyond = abs(place) - size * 0.5 + radius;
    float distance = min(max(beyond.x, beyond.y), 0.0) + length(max(beyond, 0.0)) - radius;
    float inside = clamp(0.5 - distance * pixelRatio, 0.0, 1.0);
    fragColor = texture(source, part.xy + qt_TexCoord0 * part.zw) * inside * qt_Opacity;
}
