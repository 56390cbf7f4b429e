// One triangle over the whole picture.
uniform mat4 fromScreen;
out vec3 direction;

void main()
{
    vec2 corner = vec2(gl_VertexID == 1 ? 3.0 : -1.0, gl_VertexID == 2 ? 3.0 : -1.0);
    vec4 far = fromScreen * vec4(corner, 1.0, 1.0);
    direction = far.xyz / far.w - eye;
    gl_Position = vec4(corner, 0.9999, 1.0);
}
