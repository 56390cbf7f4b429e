// A mask in one colour.
in vec2 at;
out vec4 result;

uniform float red;
uniform float green;
uniform float blue;

void main() { result = vec4(red, green, blue, 1.0) * texture(picture, at).a; }
