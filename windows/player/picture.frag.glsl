#version 300 es
// Takes the clip's own code values, 0 to 1, and gives what the LUT makes of them.
precision highp float;
uniform sampler2D picture;
uniform highp sampler3D lut;
uniform bool hasLut;
in vec2 place;
out vec4 shown;

vec3 point(vec3 at) {
  return texelFetch(lut, min(ivec3(at), textureSize(lut, 0) - 1), 0).rgb;
}

// Tetrahedral interpolation, as for thumbnails and extracted frames.
vec3 graded(vec3 color) {
  vec3 at = clamp(color, 0.0, 1.0) * float(textureSize(lut, 0).x - 1);
  vec3 cell = floor(at);
  vec3 share = at - cell;
  float most = max(share.r, max(share.g, share.b));
  float least = min(share.r, min(share.g, share.b));
  float middle = share.r + share.g + share.b - most - least;
  vec3 largest = share.r == most ? vec3(1, 0, 0) : share.g == most ? vec3(0, 1, 0) : vec3(0, 0, 1);
  vec3 smallest = share.b == least ? vec3(0, 0, 1) : share.g == least ? vec3(0, 1, 0) : vec3(1, 0, 0);
  return (1.0 - most) * point(cell) + (most - middle) * point(cell + largest)
    + (middle - least) * point(cell + 1.0 - smallest) + least * point(cell + 1.0);
}

void main() {
  vec3 color = texture(picture, place).rgb;
  shown = vec4(hasLut ? graded(color) : color, 1.0);
}
