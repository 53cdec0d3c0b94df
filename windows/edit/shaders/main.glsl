// The order of the stages. Stored edits look as they do because of it.

in vec2 vUV;
out vec4 fragColor;

vec3 adjust(vec3 color) {
  color = applyRawCameraMatch(color);
  color = applyDetail(color, vUV);
  color = applyExposure(color);
  color = applyWhiteBalance(color);
  color = applyColorTone(color);
  color = applyBrightness(color);
  color = applyPeriphery(color, vUV);
  color = applyHighlightsAndShadows(color);
  color = applyWhitesAndBlacks(color);
  color = applyContrast(color);
  color = applyToneCurve(color);
  color = applySaturation(color);
  return applyVibrance(color);
}

void main() {
  LensPlaces places = findLensPlaces(vUV);
  measureFootprint(places.green);
  vec4 source = sampleWithinFrame(places);
  if (source.a <= 0.0) {
    fragColor = vec4(0.0);
    return;
  }
  vec3 code = source.rgb;
  if (WITH_ADJUSTMENTS) code = encodeOutput(adjust(toLinearLight(code) * sampleLensfunVignetteGain(places)));
  fragColor = vec4(code + dither(), source.a);
}
