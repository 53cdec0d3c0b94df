// Takes linear light of any range. Gives sRGB code from 0 to 1, or on the HDR path HLG code, which may exceed 1.

uniform float uDither8;
// Where this draw begins in the whole output, in pixels, so that the dither doesn't repeat with every strip.
uniform vec2 uPixelOffset;

// Follows the value up to the knee, then approaches 1 without reaching it.
float shoulder(float value, float knee) {
  return value <= knee ? value : 1.0 - (1.0 - knee) * exp((knee - value) / (1.0 - knee));
}

vec3 softClip(vec3 color) {
  if (color == clamp(color, -0.001, 1.001)) return clamp(color, 0.0, 1.0);
  color = max(color, 0.0);
  float luminance = luma(color);
  if (luminance > 0.85) color *= shoulder(luminance, 0.85) / luminance;
  return vec3(shoulder(color.r, 0.92), shoulder(color.g, 0.92), shoulder(color.b, 0.92));
}

vec3 encodeOutput(vec3 color) {
  if (isHdrPath()) return hlgOETF(color);
  return linearToSrgb(softClip(color));
}

// Triangular noise of less than one 8-bit step, against banding in skies.
float dither() {
  vec2 pixel = gl_FragCoord.xy + uPixelOffset;
  float first = fract(sin(dot(pixel, vec2(12.9898, 78.233))) * 43758.5453);
  float second = fract(sin(dot(pixel, vec2(39.346, 11.135))) * 24634.6345);
  return (first - second) * uDither8 / 255.0;
}
