// Makes a RAW decode resemble the camera's own picture. Takes linear light; gives linear light from 0 up.

uniform float uRawCameraMatchEnabled;
uniform float uRawCameraMatchEv;
uniform vec3 uRawCameraMatchGain;
uniform float uRawCameraMatchShadowEv;
uniform float uRawCameraMatchHighlightEv;
uniform float uRawCameraMatchContrast;
uniform float uRawCameraMatchSaturation;

const float MIDDLE_GREY = 0.18;

vec3 applyRawCameraMatch(vec3 color) {
  if (!WITH_CAMERA_MATCH || uRawCameraMatchEnabled < 0.5) return color;
  float luminance = luma(color);
  float stops = uRawCameraMatchEv
    + uRawCameraMatchShadowEv * (1.0 - smoothstep(0.08, 0.36, luminance))
    + uRawCameraMatchHighlightEv * smoothstep(0.52, 0.92, luminance);
  color = max(color * exp2(stops) * uRawCameraMatchGain, 0.0);

  float slope = clamp(1.0 + uRawCameraMatchContrast, 0.75, 1.35);
  color = setLuma(color, MIDDLE_GREY * pow(max(luma(color), 0.00001) / MIDDLE_GREY, slope));
  return max(scaleChroma(color, clamp(uRawCameraMatchSaturation, 0.75, 1.35)), 0.0);
}
