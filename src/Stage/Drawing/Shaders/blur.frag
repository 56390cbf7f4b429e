in vec2 at;
out vec4 result;

uniform float _Size; // how far it looks around, in pixels

void main()
{
    vec2 step = _Size / vec2(textureSize(picture, 0));
    result = texture(picture, at) * 0.25;
    for (int i = 0; i < 4; i++)
    {
        vec2 side = vec2(i % 2 * 2 - 1, i / 2 * 2 - 1);
        result += texture(picture, at + side * step) * 0.0625;
        result += texture(picture, at + vec2(side.x + side.y, side.x - side.y) * 0.5 * step) * 0.125;
    }
}
