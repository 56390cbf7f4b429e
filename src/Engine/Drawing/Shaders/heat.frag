// Strength, which is the picture's alpha, as warmth: from nothing over blue, green and yellow to red.
in vec2 at;
out vec4 result;

void main()
{
    float warmth = texture(picture, at).a;
    vec3 colour = clamp(vec3(2.0 * warmth - 0.7, 1.6 - abs(2.6 * warmth - 1.4), 1.2 - 2.6 * warmth), 0.0, 1.0);
    result = vec4(colour, 1.0) * smoothstep(0.0, 0.35, warmth) * 0.85;
}
