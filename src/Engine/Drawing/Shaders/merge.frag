// Three pictures over each other.
in vec2 at;
out vec4 result;

uniform sampler2D _Tex1;
uniform sampler2D _Tex2;
uniform sampler2D _Tex3;

void main()
{
    result = texture(_Tex1, at);
    result = mix(result, texture(_Tex2, at), texture(_Tex2, at).a);
    result = mix(result, texture(_Tex3, at), texture(_Tex3, at).a);
}
