#version 440

// One direction of a Gaussian blur with a deviation of five steps.
layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 fragColor;

layout(std140, binding = 0) uniform buf {
    mat4 qt_Matrix;
    float qt_Opacity;
    vec2 stride;        // from one sample to the next
};
layout(binding = 1) uniform sampler2D source;

void main()
{
    vec4 sum = vec4(0.0);
    float weights = 0.0;
    for (int i = -14; i <= 14; ++i) {
        float weight = exp(-float(i * i) / 50.0);
        sum += texture(source, qt_TexCoord0 + stride * float(i)) * weight;
        weights += weight;
    }
    fragColor = sum / weights * qt_Opacity;
}
