in vec2 at;
out vec4 result;

// How far it looks around, in pixels. Pictures of windows and of the map call it differently.
uniform float _Size;
uniform float _Radius;

void main()
{
    vec2 step = (_Size + _Radius) / vec2(textureSize(picture, 0));
    result = texture(picture, at) * 0.25;
    for (int i = 0; i < 4; i++)
    {
        vec2 side = vec2(i % 2 * 2 - 1, i / 2 * 2 - 1);
        result += texture(picture, at + side * step) * 0.0625;
        result += texture(picture, at + vec2(side.x + side.y, side.x - side.y) * 0.5 * step) * 0.125;
    }
}
