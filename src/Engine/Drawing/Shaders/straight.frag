// Pictures are mixed with their colours weighed by how dense they are; things in the world want them unweighed.
in vec2 at;
out vec4 result;

void main()
{
    vec4 weighed = texture(picture, at);
    result = vec4(weighed.rgb / max(weighed.a, 0.004), weighed.a);
}
