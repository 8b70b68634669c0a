#version 440

// What is drawn keeps its shape and takes the colours of a light that passes over it.
layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 fragColor;

layout(std140, binding = 0) uniform buf {
    mat4 qt_Matrix;
    float qt_Opacity;
    float centre;       // of the light; 0 is the left edge, 1 the right one
    float reach;
    vec4 color;
    vec4 highlight;
};
layout(binding = 1) uniform sampler2D source;

void main()
{
    vec3 stops = clamp(vec3(centre - reach, centre, centre + reach), 0.0, 1.0);
    float place = qt_TexCoord0.x;
    float way = place < stops.y ? (place - stops.x) / max(stops.y - stops.x, 0.0001)
                                : (stops.z - place) / max(stops.z - stops.y, 0.0001);
    fragColor = mix(color, highlight, clamp(way, 0.0, 1.0)) * texture(source, qt_TexCoord0).a * qt_Opacity;
}
