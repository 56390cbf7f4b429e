uniform float cutout; // 1: what is less than half there is not there

void main()
{
    vec4 colour = shade;
    if (hasPicture != 0.0) colour *= texture(picture, onPicture);
    if (colour.a < 0.5 * cutout) discard;
    result = vec4(distant(lighted(colour.rgb, normalize(facing))) * colour.a, colour.a);
}
