// A round puff, lighter above than below; what glows is brightest in its middle.
void main()
{
    vec2 at = onPicture * 2.0 - 1.0;
    float out_ = length(at);
    float edge = mix(0.75, 0.0, glow);
    float there = 1.0 - smoothstep(edge, 1.0, out_);
    vec3 colour = shade.rgb * mix(1.0 + 0.18 * at.y, 1.0, glow);
    float a = shade.a * there;
    result = vec4(veiled(colour) * a, a * (1.0 - glow));
}
