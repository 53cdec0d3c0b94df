// Takes linear light; gives linear light from 0 to 1. The master curve acts on lightness and keeps the hue, the
// other three act on the sRGB code of their channels.

uniform float uToneCurveEnabled;
uniform float uToneCurveSize;
// One row: the red, green and blue curves, and the master curve as alpha.
uniform sampler2D uToneCurveTex;

// The fine table has 0 and 1 at the centres of its outer texels, the coarse one at their edges.
vec4 lookUpToneCurves(float value) {
  float inRange = clamp(value, 0.0, 1.0);
  float along = uToneCurveSize > 256.0 ? (inRange * (uToneCurveSize - 1.0) + 0.5) / uToneCurveSize : inRange;
  return texture(uToneCurveTex, vec2(along, 0.5));
}

vec3 applyToneCurve(vec3 color) {
  if (!WITH_TONE_CURVE || uToneCurveEnabled < 0.5) return color;
  vec3 code = linearToSrgb(setLightness(color, lookUpToneCurves(lightnessOf(color)).a));
  vec3 curved = vec3(lookUpToneCurves(code.r).r, lookUpToneCurves(code.g).g, lookUpToneCurves(code.b).b);
  return srgbToLinear(max(curved, 0.0));
}
