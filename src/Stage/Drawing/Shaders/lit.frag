void main()
{
    vec4 colour = shade;
    if (hasPicture > 0.0) colour *= texture(picture, onPicture);
    result = vec4(distant(lighted(colour.rgb, normalize(facing))), colour.a);
}
