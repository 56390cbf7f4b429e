// Like a sine, and several times cheaper: a machine without a GPU works it out for every pixel of the land, too.
float swing(float angle)
{
    float part = fract(angle * 0.1591549) * 2.0 - 1.0;
    return 4.0 * part * (abs(part) - 1.0);
}

// Two numbers from 0 to 1 that belong to a place and stay the same.
vec2 chances(vec2 at)
{
    vec3 mixed = fract(at.xyx * vec3(0.1031, 0.1030, 0.0973));
    mixed += dot(mixed, mixed.yzx + 33.33);
    return fract((mixed.xx + mixed.yz) * mixed.zy);
}

// Tufts: short strokes, one at some place in each square of a fine grid, in groups here and there.
float tufts()
{
    vec2 at = place.xz * vec2(7.0, 5.0);
    vec2 square = floor(at);
    vec2 noise = chances(square);
    vec2 from = at - square - 0.2 - 0.6 * noise;
    from.x += from.y * (noise.x - 0.5) * 0.6;
    float soft = fwidth(at.x);
    float blade = 1.0 - smoothstep(0.03, 0.06 + soft, abs(from.x) + max(abs(from.y) - 0.12, 0.0) * 0.5);
    float group = 0.5 + 0.45 * swing(square.x * 0.5 + square.y * 0.31 + 3.0 * noise.x);
    return blade * step(group, noise.y) * clamp(1.25 - soft * 12.0, 0.0, 1.0);
}

// Short bright strokes that lie along the waves, come and go: one row of them for each step of `at.y`.
float strokes(vec2 at, float part)
{
    float bend = at.y + 0.35 * swing(at.x * 0.9 + time * 0.35);
    float row = floor(bend);
    float along = swing(at.x * 1.3 + row * 2.4 + time * 0.25) * swing(at.x * 0.45 - row * 1.7 - time * 0.15);
    float width = smoothstep(part, 1.0, along) * 0.14;
    float soft = fwidth(at.y) + 0.02;
    return (1.0 - smoothstep(width, width + soft, abs(bend - row - 0.5))) * min(width * 20.0, 1.0) * clamp(1.3 - soft * 3.0, 0.0, 1.0);
}

// What the sea leaves on the beach, and the next wave that rolls towards it. `near` is 0 out at sea and 1 on land.
float surf(float near)
{
    float edge = 0.42 + 0.06 * swing(time * 0.9 + place.x * 1.9 + place.z * 1.3);
    float roll = fract(time * 0.13 + 0.2 * swing(place.x * 0.9 + place.z * 1.1)) * edge;
    float wave = (1.0 - smoothstep(0.02, 0.05, abs(near - roll))) * smoothstep(0.1, 0.3, roll);
    return max(smoothstep(edge, edge + 0.04, near), 0.6 * wave);
}

// Slow swells, strokes of light on them, and the sky where one looks along the water.
vec3 water(vec3 lit)
{
    float a = swing(place.x * 1.1 + place.z * 0.6 + time * 0.6 + 1.3 * swing(place.z * 0.53 + time * 0.3));
    float b = swing(place.z * 1.5 - place.x * 0.5 - time * 0.5 + 1.6 * swing(place.x * 0.41 - time * 0.3));
    vec3 back = reflect(normalize(place - eye), normalize(vec3(a * 0.04, 1.0, b * 0.04)));
    vec3 sky = mix(horizonColour, zenithColour, clamp(back.y, 0.0, 1.0));
    float shallow = 1.0 - max(back.y, 0.0);
    shallow *= shallow;
    vec3 swell = mix(lit * (1.0 + 0.05 * a * b), sky, 0.08 + 0.5 * shallow * shallow);
    float near = max(watery - 1.0, 0.0);
    vec2 waves = watery < 0.75 ? vec2(5.0, 8.0) : vec2(1.6, 2.1);
    swell += strokes(place.xz * waves, 0.3) * max(1.0 - near * 6.0, 0.0) * vec3(0.13, 0.14, 0.12);
    return mix(swell, vec3(0.93, 0.98, 0.97), surf(near));
}

void main()
{
    vec4 colour = painted();
#ifdef CUTOUT
    if (colour.a < 0.5) discard;
#endif
#ifdef LAND
    colour.rgb *= 1.0 + 0.12 * tufts() * step(0.5, landy);
#endif
    colour.rgb = lighted(colour.rgb, normalize(facing));
#ifdef WATER
    if (watery > 0.0) colour.rgb = water(colour.rgb);
#endif
    result = vec4(distant(colour.rgb) * colour.a, colour.a);
}
