// A band with soft sides. x runs along it in widths, y across it from 0 to 1.
uniform float arrows;  // chevrons that show the way, so many widths apart; 0 none
uniform float dashes;  // the same for gaps
uniform float speed;   // widths a second at which either runs
uniform float inwards; // 1: it fades from its left side to its right, as borders do towards the inside

void main()
{
    result = painted();

    float fromSide = min(onPicture.y, 1.0 - onPicture.y);
    float soft = fwidth(onPicture.y) * 1.5;
    float shown = smoothstep(0.0, soft, fromSide);
    // With multisampling y may lie beyond 1 at the edge, and the power of a negative number is undefined.
    if (inwards > 0.0) shown *= mix(1.0, pow(max(1.0 - onPicture.y, 0.0), 1.5), inwards);

    float along = onPicture.x - time * speed;
    if (dashes > 0.0) shown *= smoothstep(0.0, soft, abs(fract(along / dashes) - 0.5) - 0.2);
    if (arrows > 0.0)
    {
        float tip = fract((along + abs(onPicture.y - 0.5) * 1.2) / arrows);
        shown *= mix(0.45, 1.0, smoothstep(0.0, 0.06, tip) * (1.0 - smoothstep(0.34, 0.4, tip)));
    }
    result.a *= shown;
    result = vec4(veiled(result.rgb) * result.a, result.a);
}
