in vec3 place;
in vec3 facing;
in vec4 shade;
in float glow;
in vec2 onPicture;
in float watery;

out vec4 result;

// How much of the sun reaches the place: the mean of several looks, so that shadows have soft edges.
float sunlit(vec3 normal)
{
    if (sunTexel.x == 0.0) return 1.0;
    vec4 on = toSun * vec4(place + normal * sunTexel.z, 1.0);
    vec3 at = on.xyz * 0.5 + 0.5;
    if (at.x < 0.0 || at.y < 0.0 || at.x > 1.0 || at.y > 1.0 || at.z > 1.0) return 1.0;
    float lit = 0.0;
    for (int y = -1; y <= 1; y++)
        for (int x = -1; x <= 1; x++)
            lit += step(at.z - sunTexel.y, texture(sunDepth, at.xy + vec2(x, y) * sunTexel.x * 1.2).r);
    // Where the sun's picture ends, shadows fade instead of breaking off.
    vec2 toEdge = min(at.xy, 1.0 - at.xy);
    return mix(1.0, lit / 9.0, smoothstep(0.0, 0.06, min(toEdge.x, toEdge.y)));
}

vec3 lighted(vec3 colour, vec3 normal)
{
    float sun = max(dot(normal, -sunDirection), 0.0);
    if (sun > 0.0) sun *= sunlit(normal);
    vec3 around = mix(groundLight, skyLight, normal.y * 0.5 + 0.5);
    return mix(colour * (around + sunLight * sun), colour, glow);
}

// What is far fades into the horizon, what is unexplored into the dark.
vec3 distant(vec3 colour)
{
    if (unseenColour.a > 0.0)
    {
        vec2 at = (place.xz - unseenArea.xy) * unseenArea.zw;
        colour = mix(colour, unseenColour.rgb, texture(unseen, at).r * unseenColour.a);
    }
    float far = max(length(place - eye) - haze.x, 0.0) * haze.y;
    return mix(colour, horizonColour, 1.0 - exp(-far * far));
}
