// Depth of field: the average of a disc that grows with the distance from the focus.
in vec2 at;
out vec4 result;

uniform sampler2D depth;
uniform mat4 fromScreen;
uniform vec3 focus; // distance, range, largest radius

const int Samples = 16;
const float GoldenAngle = 2.39996;

void main()
{
    vec4 world = fromScreen * vec4(vec3(at, texture(depth, at).r) * 2.0 - 1.0, 1.0);
    float away = abs(distance(world.xyz / world.w, eye) / focus.x - 1.0);
    vec2 size = vec2(textureSize(picture, 0));
    vec2 radius = smoothstep(0.0, focus.y, away) * focus.z * size.y / size;

    // Less than half a pixel is sharp.
    if (radius.y * size.y < 0.5)
    {
        result = texture(picture, at);
        return;
    }

    result = vec4(0.0);
    for (int i = 0; i < Samples; i++)
    {
        float angle = float(i) * GoldenAngle;
        vec2 offset = vec2(cos(angle), sin(angle)) * sqrt((float(i) + 0.5) / float(Samples));
        result += texture(picture, at + offset * radius) / float(Samples);
    }
}
