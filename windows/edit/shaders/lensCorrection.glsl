// Takes a position in the corrected picture, 0 to 1. Gives the source's code values there, and the gain of linear
// light that undoes the lens's vignetting.

uniform float uLensfunEnabled;
uniform float uLensfunMapGridSize;
// For each node of a square grid, where its red and its green lie in the source.
uniform sampler2D uLensfunMapA;
// Where its blue lies, the gain, and a marker that is at least 2 where the node is valid.
uniform sampler2D uLensfunMapB;

struct LensPlaces {
  bool isCorrected;
  vec2 red;
  vec2 green;
  vec2 blue;
};

// Not every GPU filters float textures.
vec4 sampleLensfunMap(sampler2D map, vec2 position) {
  float nodes = max(uLensfunMapGridSize, 1.0);
  vec2 inGrid = clamp(position, 0.0, 1.0) * (nodes - 1.0);
  vec2 between = fract(inGrid);
  vec2 from = (floor(inGrid) + 0.5) / nodes;
  vec2 to = from + 1.0 / nodes;
  vec4 above = mix(texture(map, from), texture(map, vec2(to.x, from.y)), between.x);
  vec4 below = mix(texture(map, vec2(from.x, to.y)), texture(map, to), between.x);
  return mix(above, below, between.y);
}

LensPlaces findLensPlaces(vec2 position) {
  if (WITH_LENS && uLensfunEnabled > 0.5) {
    vec4 a = sampleLensfunMap(uLensfunMapA, position);
    vec4 b = sampleLensfunMap(uLensfunMapB, position);
    if (b.w >= 2.0) return LensPlaces(true, a.xy, a.zw, b.xy);
  }
  return LensPlaces(false, position, position, position);
}

// Vignetting belongs to the place on the sensor, not to the place in the corrected picture.
float sampleLensfunVignetteGain(LensPlaces places) {
  if (!WITH_LENS || !places.isCorrected) return 1.0;
  return max(sampleLensfunMap(uLensfunMapB, places.green).z, 0.0);
}

vec4 sampleCorrectedSource(LensPlaces places) {
  vec4 green = sampleBaseSource(places.green);
  if (!WITH_LENS || !places.isCorrected) return green;
  vec4 red = sampleBaseSource(places.red);
  vec4 blue = sampleBaseSource(places.blue);
  return vec4(red.r, green.g, blue.b, max(red.a, max(green.a, blue.a)));
}

float insideSource(vec2 position) {
  vec2 inside = step(0.0, position) * step(position, vec2(1.0));
  return inside.x * inside.y;
}

// Outside the source there is nothing, rather than its repeated edge.
vec4 sampleWithinFrame(LensPlaces places) {
  vec3 inside = vec3(insideSource(places.red), insideSource(places.green), insideSource(places.blue));
  return sampleCorrectedSource(places) * vec4(inside, max(inside.r, max(inside.g, inside.b)));
}
