// Its own colour whatever the light: markers, signs, sparks. What glows adds to what lies behind it.
void main()
{
    result = painted();
    result = vec4(veiled(result.rgb) * result.a, result.a * (1.0 - glow));
}
