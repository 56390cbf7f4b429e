// The background of pages: a hex map that drifts slowly, whose cells light up and fade.
in vec2 at;
out vec4 result;

uniform vec2 size;         // of the picture, in pixels
uniform vec4 colour;       // in the middle
uniform vec4 secondColour; // at the edges and between the cells
uniform float rows;        // cells from top to bottom
uniform float drift;       // cells a second

const vec2 period = vec2(1.0, 1.7320508);

void main()
{
    vec2 place = at * vec2(size.x / size.y, 1.0) * rows + time * drift * vec2(1.0, -0.4);

    // Two rectangular grids, half a cell apart, make the hex grid: the nearer centre wins.
    vec2 a = mod(place, period) - period * 0.5;
    vec2 b = mod(place - period * 0.5, period) - period * 0.5;
    vec2 local = dot(a, a) < dot(b, b) ? a : b;
    vec2 cell = floor((place - local) / period * 2.0 + 0.5);

    float fromCentre = max(abs(local.x), dot(abs(local), period * 0.5));
    float gap = smoothstep(0.468, 0.484, fromCentre);
    float phase = fract(dot(cell, vec2(0.7548777, 0.5698403)) + cell.x * cell.y * 0.137);
    float glow = abs(fract(phase + time * 0.06) * 2.0 - 1.0);

    vec2 offCentre = at - 0.5;
    float edge = dot(offCentre, offCentre) * 2.0;
    float shade = edge * 0.5 + mix(glow * glow * 0.4, 0.5, gap) * (0.35 + edge);
    result = mix(colour, secondColour, min(shade, 1.0));
}
