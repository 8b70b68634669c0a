#version 440

// One direction of a Gaussian blur with a deviation of five steps.
layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 fragColor;

layout(std140, binding = 0) uniform buf {
    mat4 qt_Matrix;
    float qt_Opacity;
    vec2 stride;        // from one sample to the next
    float reach;        // in steps: no constant, as drivers write out each step then, and those without a card take long for it
};
layout(binding = 1) uniform sampler2D source;

void main()
{
    vec4 sum = texture(source, qt_TexCoord0);
    float weights = 1.0, weight = 1.0, fall = exp(-1.0 / 50.0);
    for (float i = 1.0; i <= reach; ++i) {
        weight *= fall;             // exp(-i * i / 50)
        fall *= exp(-2.0 / 50.0);
        sum += (texture(source, qt_TexCoord0 - stride * i) + texture(source, qt_TexCoord0 + stride * i)) * weight;
        weights += 2.0 * weight;
    }
    fragColor = sum / weights * qt_Opacity;
}
