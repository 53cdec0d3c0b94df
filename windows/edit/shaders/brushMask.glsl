// Shows a region of the healing brush over the picture: red, with straight alpha.

in vec2 vUV;
out vec4 fragColor;

// The region's coverage, at the source's size.
uniform sampler2D uMask;

const float MASK_OPACITY = 0.55;

void main() {
  vec2 position = findLensPlaces(vUV).green;
  fragColor = vec4(1.0, 0.0, 0.0, MASK_OPACITY * texture(uMask, position).r * insideSource(position));
}
