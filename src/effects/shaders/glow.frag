#version 440

// Three soft lights over a flat colour.
layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 fragColor;

layout(std140, binding = 0) uniform buf {
    mat4 qt_Matrix;
    float qt_Opacity;
    vec2 size;
    vec4 base;
    vec4 first;
    vec4 second;
    vec4 third;
};

vec3 lit(vec3 below, vec4 light, vec2 centre, float radius, float end)
{
    vec2 way = (qt_TexCoord0 * 2.0 - 1.0 - centre) * 0.5 * size;
    float distance = length(way) / (radius * min(size.x, size.y));
    float strength = 1.0 - clamp(distance / end, 0.0, 1.0);
    return below * (1.0 - light.a * strength) + light.rgb * strength;       // the light's colour is premultiplied
}

void main()
{
    vec3 color = lit(base.rgb, first, vec2(0.0, 1.0), 1.2, 0.7);
    color = lit(color, second, vec2(-0.6, 0.0), 0.8, 0.5);
    color = lit(color, third, vec2(0.6, -0.4), 0.6, 0.5);
    // A little noise, less than one step of brightness, keeps the wide gradients from showing bands.
    float noise = fract(sin(dot(gl_FragCoord.xy, vec2(12.9898, 78.233))) * 43758.5453) - 0.5;
    fragColor = vec4(color + noise / 255.0, 1.0) * qt_Opacity;
}
