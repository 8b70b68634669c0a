#version 440

// Four soft lights over a flat colour.
layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 fragColor;

layout(std140, binding = 0) uniform buf {
    mat4 qt_Matrix;
    float qt_Opacity;
    vec2 size;
    vec4 base;
    vec4 colorA;
    vec4 colorB;
    vec4 colorC;
    vec4 colorD;
    vec4 placesAB;      // x, y, x, y: parts of the size
    vec4 placesCD;
};

vec3 lit(vec3 below, vec4 light, vec2 place)
{
    float distance = length((qt_TexCoord0 - place) * size) / (0.75 * max(size.x, size.y));
    float strength = 1.0 - min(distance, 1.0);
    return below * (1.0 - light.a * strength) + light.rgb * strength;       // the light's colour is premultiplied
}

void main()
{
    vec3 color = lit(base.rgb, colorA, placesAB.xy);
    color = lit(color, colorB, placesAB.zw);
    color = lit(color, colorC, placesCD.xy);
    color = lit(color, colorD, placesCD.zw);
    // A little noise, less than one step of brightness, keeps the wide gradients from showing bands.
    float noise = fract(sin(dot(gl_FragCoord.xy, vec2(12.9898, 78.233))) * 43758.5453) - 0.5;
    fragColor = vec4(color + noise / 255.0, 1.0) * qt_Opacity;
}
