// One colour over a whole model, whatever its paints: rime, a curse. The material's alpha says how thick it lies.
uniform float red;
uniform float green;
uniform float blue;

void main()
{
    vec3 colour = lighted(vec3(red, green, blue), normalize(facing));
    result = vec4(distant(colour) * shade.a, shade.a);
}
