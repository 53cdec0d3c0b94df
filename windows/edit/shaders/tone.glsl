// The stages that change luminance and keep the hue. They take and give linear light, which may exceed 1, and work
// on lightness: luminance encoded with the sRGB curve, also for HLG.

uniform float uBrightness;
uniform float uPeriphery;
uniform float uHighlights;
uniform float uShadows;
uniform float uWhites;
uniform float uBlacks;
uniform float uContrast;

float lightnessOf(vec3 color) {
  return linearToSrgbF(max(luma(color), 0.0));
}

vec3 setLightness(vec3 color, float lightness) {
  return setLuma(color, srgbToLinearF(max(lightness, 0.0)));
}

// Small moves act gently; the ends stay at -1 and 1.
float toneSlider(float value) {
  float amount = min(abs(value), 1.0);
  return sign(value) * amount * (0.65 + 0.35 * amount);
}

// A factor that grows from 1 with a positive slider and shrinks with a negative one.
float factorOf(float slider, float upwards, float downwards) {
  return slider >= 0.0 ? 1.0 + upwards * slider : 1.0 / (1.0 - downwards * slider);
}

float highlightTone(float lightness, float slider) {
  float curved = 1.0 - pow(1.0 - clamp(lightness, 0.0, 1.0), factorOf(slider, 1.15, 1.65));
  return curved + max(lightness - 1.0, 0.0) * factorOf(slider, 0.28, 0.85);
}

float shadowTone(float lightness, float slider) {
  return pow(max(lightness, 0.0), factorOf(-slider, 1.55, 1.35));
}

float contrastTone(float lightness, float slider) {
  float inRange = clamp(lightness, 0.0, 1.0);
  float fromEnd = 0.5 * pow(2.0 * min(inRange, 1.0 - inRange), factorOf(slider, 1.15, 1.15));
  float curved = inRange < 0.5 ? fromEnd : 1.0 - fromEnd;
  return curved + max(lightness - 1.0, 0.0) * factorOf(slider, 0.3, 0.45);
}

vec3 applyBrightness(vec3 color) {
  if (!WITH_TONE || uBrightness == 0.0) return color;
  float lightness = lightnessOf(color);
  float midtones = 1.0 - abs(2.0 * lightness - 1.0);
  return setLightness(color, lightness + uBrightness * (0.12 + 0.08 * midtones));
}

// Around the centre of the source, whatever the crop. Its corners lie at radius 1.
vec3 applyPeriphery(vec3 color, vec2 position) {
  if (!WITH_TONE || uPeriphery == 0.0) return color;
  float radius = 1.41421356 * length(position - 0.5);
  return setLightness(color, lightnessOf(color) + 0.3 * uPeriphery * smoothstep(0.15, 1.0, radius));
}

vec3 applyHighlightsAndShadows(vec3 color) {
  if (!WITH_TONE || (uHighlights == 0.0 && uShadows == 0.0)) return color;
  float lightness = lightnessOf(color);
  float highlights = toneSlider(uHighlights);
  float shadows = toneSlider(uShadows);
  float inHighlights = smoothstep(0.42, 0.94, lightness) * (0.78 + 0.22 * abs(highlights));
  float inShadows = (1.0 - smoothstep(0.04, 0.62, lightness)) * (0.82 + 0.18 * abs(shadows));
  lightness = mix(lightness, highlightTone(lightness, highlights), inHighlights);
  lightness = mix(lightness, shadowTone(lightness, shadows), inShadows);
  return setLightness(color, lightness);
}

vec3 applyWhitesAndBlacks(vec3 color) {
  if (!WITH_TONE || (uWhites == 0.0 && uBlacks == 0.0)) return color;
  float lightness = lightnessOf(color);
  float whites = toneSlider(uWhites);
  float blacks = toneSlider(uBlacks);
  float inWhites = smoothstep(0.66, 1.0, lightness) * (0.72 + 0.28 * abs(whites));
  float inBlacks = (1.0 - smoothstep(0.0, 0.34, lightness)) * (0.76 + 0.24 * abs(blacks));
  lightness = mix(lightness, highlightTone(lightness, 0.75 * whites), inWhites);
  lightness = mix(lightness, shadowTone(lightness, 0.85 * blacks), inBlacks);
  return setLightness(color, lightness);
}

vec3 applyContrast(vec3 color) {
  if (!WITH_TONE || uContrast == 0.0) return color;
  return setLightness(color, contrastTone(lightnessOf(color), toneSlider(uContrast)));
}
