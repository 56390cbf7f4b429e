// Its own colour whatever the light: markers, lines, signs.
void main()
{
    result = shade;
    if (hasPicture > 0.0) result *= texture(picture, onPicture);
}
