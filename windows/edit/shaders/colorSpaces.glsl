// Conversions that the stages share. "Code" is what a file stores; "linear" is light, with Rec. 709 primaries.

float luma(vec3 color) {
  return dot(color, vec3(0.2126, 0.7152, 0.0722));
}

// Keeps the ratios of the channels. Black has none and becomes grey; the gain ends at three stops.
vec3 setLuma(vec3 color, float target) {
  float current = luma(color);
  return current < 0.000001 ? vec3(target) : color * clamp(target / current, 0.0, 8.0);
}

// Scales the colour's distance from the grey of the same luminance.
vec3 scaleChroma(vec3 color, float factor) {
  float grey = luma(color);
  return grey + (color - grey) * factor;
}

float chromaOf(vec3 color) {
  return length(color - luma(color));
}

// sRGB: IEC 61966-2-1.
float srgbToLinearF(float code) {
  return code <= 0.04045 ? code / 12.92 : pow((code + 0.055) / 1.055, 2.4);
}

vec3 srgbToLinear(vec3 code) {
  return vec3(srgbToLinearF(code.r), srgbToLinearF(code.g), srgbToLinearF(code.b));
}

float linearToSrgbF(float light) {
  return light <= 0.0031308 ? light * 12.92 : 1.055 * pow(light, 1.0 / 2.4) - 0.055;
}

vec3 linearToSrgb(vec3 color) {
  vec3 light = max(color, 0.0);
  return vec3(linearToSrgbF(light.r), linearToSrgbF(light.g), linearToSrgbF(light.b));
}

// HLG: ITU-R BT.2100, without the OOTF.
const float HLG_A = 0.17883277;
const float HLG_B = 0.28466892;
const float HLG_C = 0.55991073;

vec3 hlgToLinear(vec3 code) {
  vec3 logarithmic = (exp((code - HLG_C) / HLG_A) + HLG_B) / 12.0;
  return mix(logarithmic, code * code / 3.0, step(code, vec3(0.5)));
}

vec3 hlgOETF(vec3 color) {
  vec3 light = max(color, 0.0);
  vec3 logarithmic = HLG_A * log(max(12.0 * light - HLG_B, 0.000001)) + HLG_C;
  return mix(logarithmic, sqrt(3.0 * light), step(light, vec3(1.0 / 12.0)));
}

// Fits an HLG scene into the standard range: Reinhard et al. 2002, after a gain of two stops.
vec3 hlgReinhard(vec3 light) {
  return 4.0 * light / (4.0 * light + 1.0);
}

uniform float uIsHlg;
uniform float uHdrCanvas;

// Only an HLG source on an HDR target stays HLG. All else is sRGB code on its way in and out.
bool isHdrPath() {
  return WITH_HLG && uIsHlg > 0.5 && uHdrCanvas > 0.5;
}

vec3 toLinearLight(vec3 code) {
  if (isHdrPath()) return hlgToLinear(code);
  return srgbToLinear(code);
}
