// Makes soft edges firmer again.
in vec2 at;
out vec4 result;

uniform float _Size; // how many times firmer

void main()
{
    vec4 soft = texture(picture, at);
    float firm = clamp((soft.a - 0.5) * _Size + 0.5, 0.0, 1.0);
    result = soft * firm / max(soft.a, 0.001);
}
