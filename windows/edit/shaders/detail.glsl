// The stages that compare a pixel with its neighbours. They take and give linear light at the source's exposure.

uniform vec2 uTexelSize;
uniform float uSharpness;
uniform float uNoiseReduction;
uniform float uColorNoiseReduction;
uniform float uTexture;
uniform float uClarity;
uniform float uDehaze;

// The means of four neighbours each, at one and at three pixels of the source.
struct Rings {
  vec3 tight;
  vec3 wide;
};

vec3 sampleNeighbour(vec2 position) {
  LensPlaces places = findLensPlaces(clamp(position, 0.0, 1.0));
  return toLinearLight(sampleCorrectedSource(places).rgb) * sampleLensfunVignetteGain(places);
}

// One loop: eight copies of the nested sampling would stall Direct3D's compiler.
Rings sampleRings(vec2 position, bool needAvg1, bool needAvg3) {
  Rings sums = Rings(vec3(0.0), vec3(0.0));
  for (int i = 0; i < (needAvg3 ? 8 : needAvg1 ? 4 : 0); i++) {
    bool isWide = i >= 4;
    if (isWide ? !needAvg3 : !needAvg1) continue;
    int side = isWide ? i - 4 : i;
    vec2 direction = side < 2 ? vec2(0.0, side == 0 ? -1.0 : 1.0) : vec2(side == 2 ? 1.0 : -1.0, 0.0);
    vec3 neighbour = sampleNeighbour(position + direction * uTexelSize * (isWide ? 3.0 : 1.0));
    if (isWide) sums.wide += neighbour;
    else sums.tight += neighbour;
  }
  // The pixel has been matched to the camera. Against unmatched neighbours, the match would count as detail.
  return Rings(applyRawCameraMatch(sums.tight / 4.0), applyRawCameraMatch(sums.wide / 4.0));
}

// An unsharp mask on luminance; a negative amount blurs.
vec3 amplifyDetail(vec3 color, vec3 mean, float amount) {
  if (amount == 0.0) return color;
  float luminance = luma(color);
  return setLuma(color, luminance + (luminance - luma(mean)) * amount);
}

vec3 reduceColorNoise(vec3 color, vec3 mean) {
  if (uColorNoiseReduction <= 0.0) return color;
  float luminance = luma(color);
  return luminance + mix(color - luminance, mean - luma(mean), min(0.75 * uColorNoiseReduction, 1.0));
}

vec3 applyClarity(vec3 color, vec3 mean) {
  float luminance = luma(color);
  float midtones = smoothstep(0.0, 0.07, luminance) * (1.0 - smoothstep(0.44, 1.0, luminance));
  return amplifyDetail(color, mean, 1.5 * uClarity * midtones);
}

// Haze is where local contrast is low, outside the highlights.
float hazeWeight(float luminance, float localContrast) {
  float flatness = 1.0 - smoothstep(0.003, 0.075, abs(localContrast));
  float highlightGuard = 1.0 - smoothstep(0.82, 0.98, luminance);
  return flatness * highlightGuard * (0.35 + 0.65 * smoothstep(0.05, 0.22, luminance));
}

vec3 applyDehaze(vec3 color, Rings rings) {
  if (uDehaze == 0.0) return color;
  float luminance = luma(color);
  float localContrast = luminance - luma(rings.wide);
  float weight = hazeWeight(luminance, localContrast);
  float paleness = 1.0 - smoothstep(0.03, 0.18, chromaOf(color));

  if (uDehaze < 0.0) {
    float haze = -uDehaze * 0.1 * weight;
    color = setLuma(color, clamp(luminance + haze * (0.35 * (1.0 - luminance) - 0.5 * localContrast), 0.0, 4.0));
    return scaleChroma(color, 1.0 - clamp(haze * (0.4 + 0.6 * paleness), 0.0, 0.3));
  }
  float amount = pow(min(uDehaze, 1.0), 0.82) * pow(max(weight, 0.0), 0.78);
  float veil = 0.18 * (0.3 + 0.7 * paleness);
  float recovery = 1.35 * localContrast + 0.35 * (luminance - luma(rings.tight));
  color = setLuma(color, max(luminance + amount * (recovery - veil), 0.0));
  return scaleChroma(color, 1.0 + clamp(amount * 0.45 * (0.2 + 0.8 * paleness), 0.0, 0.55));
}

vec3 applyDetail(vec3 color, vec2 position) {
  bool needAvg1 =
    uSharpness > 0.0 || uNoiseReduction > 0.0 || uColorNoiseReduction > 0.0 || uTexture != 0.0 || uDehaze != 0.0;
  bool needAvg3 = uClarity != 0.0 || uDehaze != 0.0;
  if (!WITH_DETAIL || !(needAvg1 || needAvg3)) return color;

  Rings rings = sampleRings(position, needAvg1, needAvg3);
  color = amplifyDetail(color, rings.tight, 1.5 * max(uSharpness, 0.0));
  color = amplifyDetail(color, rings.tight, -clamp(0.7 * uNoiseReduction, 0.0, 1.0));
  color = reduceColorNoise(color, rings.tight);
  color = amplifyDetail(color, rings.tight, 1.2 * uTexture);
  color = applyClarity(color, rings.wide);
  return applyDehaze(color, rings);
}
