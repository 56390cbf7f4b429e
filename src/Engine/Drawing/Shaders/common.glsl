// Once a camera.
uniform mat4 toScreen;
uniform vec3 eye;
uniform float time;

// Once a frame: the day.
uniform vec3 sunDirection;
uniform vec3 sunLight;
uniform vec3 skyLight;
uniform vec3 groundLight;
uniform vec3 horizonColour;
uniform vec3 zenithColour;
uniform vec2 haze; // distance at which it begins, and how fast it thickens

uniform mat4 toSun;
uniform sampler2D sunDepth;
uniform vec3 sunTexel; // see ShadowView

// What the player has not explored: red is how hidden a place is, over the rectangle x, z, 1 / width, 1 / depth.
uniform sampler2D unseen;
uniform vec4 unseenArea;
uniform vec4 unseenColour;

uniform sampler2D picture;
uniform float hasPicture; // 0 none, 1 yes, -1 a camera's: its rows begin at the bottom

uniform sampler2D motions; // the postures of figures, see PoseTexture
