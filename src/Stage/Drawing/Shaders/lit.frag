uniform float cutout; // 1: what is less than half there is not there

// Two slow swells that cross each other; where they meet, a crest catches the light.
vec3 water(vec3 lit)
{
    float a = sin(place.x * 1.9 + place.z * 0.8 + time * 0.8 + 1.3 * sin(place.z * 0.83 + time * 0.5));
    float b = sin(place.z * 2.6 - place.x * 0.7 - time * 0.7 + 1.6 * sin(place.x * 0.71 - time * 0.4));
    float crest = smoothstep(0.9, 0.99, a * b);
    vec3 back = reflect(normalize(place - eye), normalize(vec3(a * 0.05, 1.0, b * 0.05)));
    vec3 sky = mix(horizonColour, zenithColour, clamp(back.y, 0.0, 1.0));
    float shallow = pow(1.0 - max(back.y, 0.0), 4.0);
    return mix(lit * (1.0 + 0.05 * a * b), sky, 0.12 + 0.5 * shallow) + crest * vec3(0.1, 0.11, 0.1);
}

void main()
{
    vec4 colour = shade;
    if (hasPicture != 0.0) colour *= texture(picture, onPicture);
    if (colour.a < 0.5 * cutout) discard;
    colour.rgb = lighted(colour.rgb, normalize(facing));
    // A loop and no if, see sunlit.
    for (int i = 0; i < int(watery + 0.5); i++) colour.rgb = water(colour.rgb);
    result = vec4(distant(colour.rgb) * colour.a, colour.a);
}
