// Exposure and the colour of the light. They take and give linear light, which may leave 0 to 1.

uniform float uExposure;
uniform float uTemperature;
uniform float uTint;
uniform float uColorTone;

vec3 applyExposure(vec3 color) {
  return color * exp2(uExposure);
}

// Von Kries scaling with the Hunt-Pointer-Estevez matrix, written row by row. It is applied to RGB rather than XYZ,
// and the way back is not its exact inverse: the look of stored edits depends on both.
vec3 scaleCones(vec3 color, vec3 gains) {
  const mat3 toCones = mat3(0.4002, 0.7076, -0.0808, -0.2263, 1.1653, 0.0457, 0.0, 0.0, 0.9182);
  const mat3 fromCones = mat3(1.8603, -1.1295, 0.2199, 0.3613, 0.6392, -0.0006, 0.0, 0.0, 1.0891);
  return ((color * toCones) * gains) * fromCones;
}

vec3 applyWhiteBalance(vec3 color) {
  if (!WITH_COLOR || (uTemperature == 0.0 && uTint == 0.0)) return color;
  float warmth = 0.25 * uTemperature;
  float magenta = 0.2 * uTint;
  return scaleCones(color, 1.0 + vec3(0.8 * warmth, -0.6 * magenta, -0.9 * warmth));
}

vec3 applyColorTone(vec3 color) {
  if (!WITH_COLOR || uColorTone == 0.0) return color;
  float highlightGuard = 1.0 - smoothstep(0.69, 1.55, max(color.r, max(color.g, color.b)));
  return scaleCones(color, 1.0 + vec3(0.55, 0.05, -0.65) * 0.16 * uColorTone * highlightGuard);
}
