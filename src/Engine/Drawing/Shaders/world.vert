layout(location = 0) in vec3 position;
layout(location = 1) in vec4 side;    // the normal, and the part of a figure, of 127
layout(location = 2) in vec4 colour;
layout(location = 3) in vec4 traits;  // tint, variety, wind, glow
layout(location = 4) in vec2 texturePoint;
layout(location = 5) in vec4 toX;
layout(location = 6) in vec4 toY;
layout(location = 7) in vec4 toZ;
layout(location = 8) in vec4 tint;
layout(location = 9) in vec4 motion;
layout(location = 10) in vec4 motionBefore;

out vec3 place;
out vec3 facing;
out vec4 shade;
out float glow;
out vec2 onPicture;
out float watery;
out float landy;

// A number from 0 to 1 that belongs to a place and stays the same.
float chance(vec2 at) { return fract(sin(dot(floor(at * 8.0 + 0.5), vec2(12.9898, 78.233))) * 43758.5453); }

// Land is drier here and lusher there: broad patches that run on from cell to cell. And the higher it lies, the paler it is:
// from above, a cliff that falls away from the viewer shows by nothing else.
vec3 patches(vec3 at)
{
    float dry = sin(at.x * 0.42 + 1.9 * sin(at.z * 0.27)) * sin(at.z * 0.5 + 1.4 * sin(at.x * 0.33 + 2.0));
    float high = max(at.y, 0.0) / (1.0 + 0.35 * max(at.y, 0.0));
    return (1.0 + dry * vec3(0.075, 0.03, -0.05)) * (1.0 + high * vec3(0.28, 0.24, 0.2));
}

// Where a part of the figure is in its motion, as three rows of a matrix.
mat4 posture(int part, vec4 motion, float pace)
{
    float rows = abs(motion.y);
    float at = max((time - motion.z) * pace, 0.0);
    at = motion.y > 0.0 ? mod(at, rows) : min(at, rows);
    int row = int(motion.x + floor(at));
    mat4 found;
    for (int i = 0; i < 3; i++)
        found[i] = mix(texelFetch(motions, ivec2(part * 3 + i, row), 0), texelFetch(motions, ivec2(part * 3 + i, row + 1), 0), fract(at));
    return found;
}

void main()
{
    vec4 own = vec4(position, 1.0);
    vec3 normal = side.xyz;
    int part = int(side.w * 127.0 + 0.5);
    // The kinds of Surface, see Vertex.
    watery = part == 65 ? 1.0 + traits.w : part == 66 ? 0.5 : 0.0;
    landy = part == 67 ? 1.0 : 0.0;
    // Small figures behind the first one, see Followers. They do not keep step.
    int follower = part < 64 ? part / 10 : 0;
    part -= follower * 10;
    if (motion.y != 0.0)
    {
        mat4 now = posture(part, motion - vec4(0.0, 0.0, 0.23 * float(follower), 0.0), motion.w);
        float fading = motionBefore.y == 0.0 ? 1.0 : clamp((time - motionBefore.w) * 6.0, 0.0, 1.0);
        if (fading < 1.0)
        {
            mat4 before = posture(part, motionBefore, motion.w);
            now = before * (1.0 - fading) + now * fading;
        }
        own = vec4(dot(now[0], own), dot(now[1], own), dot(now[2], own), 1.0);
        normal = vec3(dot(now[0].xyz, normal), dot(now[1].xyz, normal), dot(now[2].xyz, normal));
    }
    if (follower > 0)
        own.xyz = own.xyz * 0.5 - vec3(0.14 * float(follower) - 0.21, 0.0, 0.04 + 0.2 * float(follower));
    place = vec3(dot(toX, own), dot(toY, own), dot(toZ, own));
    facing = normalize(vec3(dot(toX.xyz, normal), dot(toY.xyz, normal), dot(toZ.xyz, normal)));

    float gust = sin(time * 2.1 + place.x * 1.7 + place.z * 1.1) + 0.5 * sin(time * 5.3 + place.x * 3.1);
    place.y += min(watery, 1.0) * 0.012 * sin(time * 1.1 + place.x * 1.3 + place.z * 0.9);
    place.xz += traits.z * gust * vec2(0.045, 0.03);

    vec3 own_colour = colour.rgb * mix(vec3(1.0), tint.rgb, traits.x);
    float variety = (chance(vec2(toX.w, toZ.w)) - 0.5) * traits.y;
    shade = vec4(own_colour * (1.0 + variety * 0.35) * mix(vec3(1.0), patches(place), landy), colour.a * tint.a);
    glow = watery > 0.0 ? 0.0 : traits.w;
    onPicture = hasPicture < 0.0 ? vec2(texturePoint.x, 1.0 - texturePoint.y) : texturePoint;
    gl_Position = toScreen * vec4(place, 1.0);
}
