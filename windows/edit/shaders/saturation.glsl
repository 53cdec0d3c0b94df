// The stages that change chroma and keep the luminance. They take and give linear light, which may leave 0 to 1.

uniform float uSaturation;
uniform float uVibrance;

vec3 applySaturation(vec3 color) {
  if (!WITH_COLOR || uSaturation == 0.0) return color;
  float luminance = luma(color);
  // Saturation alone leaves a trace of colour. With both at their lowest, the picture is black and white.
  if (uSaturation == -1.0 && uVibrance == -1.0) return vec3(luminance);
  float chroma = chromaOf(color);
  float factor = 1.0 + 0.85 * uSaturation;
  // What is already strong or bright gains less.
  if (uSaturation > 0.0 && chroma > 0.02) {
    factor = mix(factor, 1.0 + 0.3 * uSaturation, smoothstep(0.02, 0.21, chroma));
    factor = mix(factor, 1.0 + 0.24 * uSaturation, 0.65 * smoothstep(0.72, 1.12, luminance));
  }
  return setLuma(scaleChroma(color, factor), luminance);
}

// The hue of HSL: 0 is red, a third green, two thirds blue.
float hueOf(vec3 code) {
  float largest = max(code.r, max(code.g, code.b));
  float spread = largest - min(code.r, min(code.g, code.b));
  if (spread <= 0.00001) return 0.0;
  if (largest == code.r) return ((code.g - code.b) / spread + (code.g < code.b ? 6.0 : 0.0)) / 6.0;
  if (largest == code.g) return ((code.b - code.r) / spread + 2.0) / 6.0;
  return ((code.r - code.g) / spread + 4.0) / 6.0;
}

// Acts on pale colours only, and less on skin and highlights.
vec3 applyVibrance(vec3 color) {
  if (!WITH_COLOR || uVibrance == 0.0) return color;
  float luminance = luma(color);
  float hue = hueOf(linearToSrgb(min(color, 1.0)));
  float paleness = 1.0 - smoothstep(0.0, 0.13, chromaOf(color));
  float skin = smoothstep(0.0, 0.12, hue) * (1.0 - smoothstep(0.12, 0.2, hue));
  float highlight = smoothstep(0.74, 1.12, luminance);
  float amount = 0.9 * uVibrance * paleness * (1.0 - 0.5 * skin) * (1.0 - 0.45 * highlight);
  return setLuma(scaleChroma(color, 1.0 + amount), luminance);
}
