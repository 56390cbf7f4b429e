in vec3 direction;
out vec4 result;

void main()
{
    vec3 towards = normalize(direction);
    vec3 colour = mix(horizonColour, zenithColour, smoothstep(0.0, 0.55, towards.y));
    float sun = max(dot(towards, -sunDirection), 0.0);
    colour += sunLight * (0.18 * pow(sun, 12.0) + 0.7 * smoothstep(0.9985, 0.9992, sun));
    result = vec4(colour, 1.0);
}
