#version 440

// A picture burns away: an edge of embers eats through it from below and leaves sparks that rise.
layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 fragColor;

layout(std140, binding = 0) uniform buf {
    mat4 qt_Matrix;
    float qt_Opacity;
    vec2 size;
    vec2 corner;
    float progress;     // 0 the whole picture, 1 nothing
    float time;         // s since it began
};
layout(binding = 1) uniform sampler2D source;

const float edge = 0.16;

float grain(vec2 place)
{
    vec3 p = fract(vec3(place.xyx) * 0.1031);
    p += dot(p, p.yzx + 33.33);
    return fract((p.x + p.y) * p.z);
}

float noise(vec2 place)
{
    vec2 cell = floor(place), way = fract(place);
    way = way * way * (3.0 - 2.0 * way);
    return mix(mix(grain(cell), grain(cell + vec2(1.0, 0.0)), way.x),
               mix(grain(cell + vec2(0.0, 1.0)), grain(cell + vec2(1.0, 1.0)), way.x), way.y);
}

// When a place burns: from 0, the first, to 1.
float turn(vec2 place)
{
    vec2 own = place + corner;                                  // no two burn alike
    float cloud = 0.55 * noise(own / 34.0) + 0.3 * noise(own / 13.0) + 0.15 * noise(own / 4.0);
    return clamp(0.68 * cloud + 0.32 * (1.0 - place.y / size.y), 0.0, 1.0);
}

void main()
{
    vec2 place = qt_TexCoord0 * size;
    float front = mix(-edge, 1.01, progress);
    float left = turn(place) - front;
    float heat = 1.0 - clamp(left / edge, 0.0, 1.0);

    vec2 shimmer = heat * 2.5 * vec2(noise(place / 9.0 + time * 3.0) - 0.5, noise(place / 7.0 - time * 4.0));
    vec4 picture = texture(source, clamp(qt_TexCoord0 + shimmer / size, 0.0, 1.0));
    vec3 ember = mix(vec3(0.9, 0.18, 0.02), vec3(1.0, 0.78, 0.3), heat * heat);
    vec4 burning = vec4(mix(picture.rgb, picture.rgb * 0.12, smoothstep(0.15, 0.75, heat)), picture.a);
    burning.rgb += ember * picture.a * pow(heat, 5.0) * (0.75 + 0.25 * noise(place / 5.0 + time * 9.0));
    burning *= step(0.0, left);

    // Sparks over what has just gone
    vec2 risen = place + vec2(6.0 * sin(time * 3.0 + place.y / 19.0), time * 46.0);
    float spark = step(0.982, grain(floor(risen / 2.0))) * step(left, 0.0) * smoothstep(-0.3, 0.0, left);
    float below = texture(source, qt_TexCoord0).a;
    vec4 sparks = vec4(1.0, 0.62, 0.22, 1.0) * spark * below * (1.0 - progress);

    fragColor = max(burning, sparks) * qt_Opacity;
}
