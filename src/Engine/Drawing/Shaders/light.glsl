in vec3 place;
in vec3 facing;
in vec4 shade;
in float glow;
in vec2 onPicture;
in float watery; // 0.5 is a river, 1 the open sea, 2 a beach
in float landy;

out vec4 result;

// How much of the sun reaches the place: the mean over a square two texels wide, so that shadows have soft edges.
float sunlit(vec3 normal)
{
#ifdef SHADOWS
    float lit = 0.0;
    vec4 on = toSun * vec4(place + normal * sunTexel.z, 1.0);
    vec3 at = on.xyz * 0.5 + 0.5;
    vec2 texel = at.xy / sunTexel.x;
    vec2 part = fract(texel);
    for (int y = -1; y <= 1; y++)
        for (int x = -1; x <= 1; x++)
        {
            // The square covers the middle texel, and a part of those beside it.
            vec2 covered = mix(1.0 - part, part, vec2(x, y) * 0.5 + 0.5) + (1.0 - abs(vec2(x, y))) * 0.5;
            lit += covered.x * covered.y * step(at.z - sunTexel.y, texelFetch(sunDepth, ivec2(texel) + ivec2(x, y), 0).r);
        }
    // Where the sun's picture ends, shadows fade instead of breaking off.
    vec2 toEdge = min(at.xy, 1.0 - at.xy);
    return at.z > 1.0 ? 1.0 : mix(1.0, lit / 4.0, smoothstep(0.0, 0.06, min(toEdge.x, toEdge.y)));
#else
    return 1.0;
#endif
}

// The colour of the surface itself.
vec4 painted()
{
#ifdef PICTURE
    return shade * texture(picture, onPicture);
#else
    return shade;
#endif
}

// What is too bright to show comes to rest below white, and keeps its colour.
vec3 softened(vec3 light)
{
    float most = max(light.r, max(light.g, light.b));
    float over = max(most - 0.85, 0.0) / 0.15;
    return light * (min(most, 0.85) + 0.15 * over / (1.0 + over)) / max(most, 0.001);
}

vec3 lighted(vec3 colour, vec3 normal)
{
    float sun = max(dot(normal, -sunDirection), 0.0);
    sun *= sunlit(normal);
    // What looks away from the sun gets some of its light back from all around.
    vec3 around = mix(groundLight, skyLight, normal.y * 0.5 + 0.5) * (1.0 + 0.35 * max(dot(normal, sunDirection), 0.0));
    return softened(mix(colour * (around + sunLight * sun), colour, glow));
}

// What is unexplored lies in the dark.
vec3 veiled(vec3 colour)
{
#ifdef FOG
    vec2 at = (place.xz - unseenArea.xy) * unseenArea.zw;
    return mix(colour, unseenColour.rgb, textureLod(unseen, at, 0.0).r * unseenColour.a);
#else
    return colour;
#endif
}

// What is far fades into the horizon; who looks down from high above sees all of it clearly.
vec3 distant(vec3 colour)
{
    float far = max(length(place - eye) - max(eye.y, 0.0) * 1.6 - haze.x, 0.0) * haze.y;
    return mix(veiled(colour), horizonColour, 1.0 - exp(-far * far));
}
