#version 440

// A text in the colours of a gradient that passes over it twice in a run. Its emoji keep their own.
layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 fragColor;

layout(std140, binding = 0) uniform buf {
    mat4 qt_Matrix;
    float qt_Opacity;
    float time;         // 0 to 1
    float isGold;       // else a rainbow
};
layout(binding = 1) uniform sampler2D source;
layout(binding = 2) uniform sampler2D kept;

vec3 rgb(int r, int g, int b)
{
    return vec3(r, g, b) / 255.0;
}

vec3 gold(float place)
{
    vec3 dark = rgb(0x8D, 0x6E, 0x2F), bright = rgb(0xFF, 0xD5, 0x4F), light = rgb(0xFF, 0xF8, 0xE1);
    float half_way = 1.0 - abs(place * 2.0 - 1.0);          // the same colours back again
    return half_way < 0.5 ? mix(dark, bright, half_way * 2.0) : mix(bright, light, half_way * 2.0 - 1.0);
}

vec3 rainbow(float place)
{
    float step = place * 6.0;
    vec3 color = mix(rgb(0xFF, 0x52, 0x52), rgb(0xFF, 0xB1, 0x42), clamp(step, 0.0, 1.0));
    color = mix(color, rgb(0xFF, 0xEB, 0x3B), clamp(step - 1.0, 0.0, 1.0));
    color = mix(color, rgb(0x4C, 0xD9, 0x64), clamp(step - 2.0, 0.0, 1.0));
    color = mix(color, rgb(0x40, 0xC4, 0xFF), clamp(step - 3.0, 0.0, 1.0));
    color = mix(color, rgb(0xB3, 0x88, 0xFF), clamp(step - 4.0, 0.0, 1.0));
    return mix(color, rgb(0xFF, 0x52, 0x52), clamp(step - 5.0, 0.0, 1.0));
}

void main()
{
    float place = fract(qt_TexCoord0.x - 2.0 * time);
    vec3 color = isGold > 0.5 ? gold(place) : rainbow(place);
    vec4 drawn = texture(source, qt_TexCoord0);
    fragColor = mix(vec4(color, 1.0) * drawn.a, drawn, texture(kept, qt_TexCoord0).a) * qt_Opacity;
}
