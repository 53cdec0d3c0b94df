// Reads the source at a position from 0 to 1. Gives code values, 0 to 1, with straight alpha.
// Beyond the source's edges, its outermost pixels go on.

// For WebGL 1, the code between the two markers is left out, and the code at the end of this file takes its place. So
// other shader files may use only functions that both have.
// @RAW16_BEGIN
uniform highp sampler2DArray uTex;
uniform highp sampler2DArray uTex2;
uniform highp sampler2DArray uTex3;
uniform highp sampler2DArray uTex4;
uniform highp usampler2DArray uTex16;
uniform float uTexMode;
uniform float uRaw16LinearInput;
uniform float uHighQualityPreview;

// In pixels. A source beyond the GPU's texture size lies in overlapping tiles, one layer each, row by row.
uniform vec2 uSourceSize;
uniform vec2 uTileSize;
uniform vec2 uTileStep;
uniform vec2 uTileCount;
// An image's tiles lie in several textures, one after the other.
uniform float uTilesPerTexture;

// How far the position in the source moves from one output pixel to the next, across and down.
vec2 footprintX;
vec2 footprintY;
// The number of source pixels along an output pixel.
float footprint;

bool isSmoothed() {
  return WITH_SMOOTHING && uHighQualityPreview > 0.5;
}

// Derivatives are undefined after a branch that differs between pixels, so this comes before all others.
void measureFootprint(vec2 position) {
  footprintX = dFdx(position);
  footprintY = dFdy(position);
  footprint = max(length(footprintX * uSourceSize), length(footprintY * uSourceSize));
}

// From a pixel of the source to the pixel within its tile, and the tile's layer.
vec3 placeInTiles(vec2 pixel) {
  if (!WITH_TILES) return vec3(pixel, 0.0);
  vec2 tile = clamp(floor((pixel - 0.5 * (uTileSize - uTileStep)) / uTileStep), vec2(0.0), uTileCount - 1.0);
  return vec3(pixel - min(tile * uTileStep, uSourceSize - uTileSize), tile.y * uTileCount.x + tile.x);
}

vec3 fetchRaw16Texel(vec2 pixel) {
  vec3 place = placeInTiles(clamp(floor(pixel), vec2(0.0), uSourceSize - 1.0));
  return vec3(texelFetch(uTex16, ivec3(place), 0).rgb) / 65535.0;
}

// The GPU doesn't filter integer textures. Up to 1:1 this is bilinear; from further away it is the mean of four or
// nine texels across the output pixel. One loop for all three keeps the program quick to compile.
vec3 sampleRaw16Preview(vec2 position) {
  vec2 pixel = position * uSourceSize;
  if (!isSmoothed()) return fetchRaw16Texel(pixel);

  bool isBilinear = footprint <= 1.25;
  float side = footprint > 3.0 ? 3.0 : 2.0;
  vec2 across = isBilinear ? vec2(1.0, 0.0) : footprintX * uSourceSize / side;
  vec2 down = isBilinear ? vec2(0.0, 1.0) : footprintY * uSourceSize / side;
  vec2 first = isBilinear ? floor(pixel - 0.5) : pixel - 0.5 * (side - 1.0) * (across + down);
  vec2 between = fract(pixel - 0.5);
  vec3 sum = vec3(0.0);
  for (float i = 0.5; i < side * side; i++) {
    vec2 tap = floor(vec2(mod(i, side), i / side));
    vec2 share = isBilinear ? mix(1.0 - between, between, tap) : vec2(1.0 / side);
    sum += fetchRaw16Texel(first + tap.x * across + tap.y * down) * share.x * share.y;
  }
  return sum;
}

vec3 sampleRaw16(vec2 position) {
  vec3 value = sampleRaw16Preview(position);
  if (isHdrPath()) return value;
  if (WITH_HLG && uIsHlg > 0.5) return linearToSrgb(hlgReinhard(hlgToLinear(value)));
  if (WITH_LINEAR_INPUT && uRaw16LinearInput > 0.5) return linearToSrgb(value);
  return value;
}

vec4 sampleImage(vec3 place, float mipmapLevel) {
  vec2 position = place.xy / uTileSize;
  if (!WITH_TILES) return textureLod(uTex, vec3(position, 0.0), mipmapLevel);
  float number = floor((place.z + 0.5) / uTilesPerTexture);
  vec3 inTexture = vec3(position, place.z - number * uTilesPerTexture);
  if (number < 0.5) return textureLod(uTex, inTexture, mipmapLevel);
  if (number < 1.5) return textureLod(uTex2, inTexture, mipmapLevel);
  if (number < 2.5) return textureLod(uTex3, inTexture, mipmapLevel);
  return textureLod(uTex4, inTexture, mipmapLevel);
}

vec4 sampleBaseSource(vec2 position) {
  if (WITH_RAW16 && (!WITH_IMAGE || uTexMode > 0.5)) return vec4(sampleRaw16(position), 1.0);
  vec3 place = placeInTiles(position * uSourceSize);
  float mipmapLevel = isSmoothed() ? log2(max(footprint, 1.0)) : 0.0;
  return sampleImage(place, mipmapLevel);
}
// @RAW16_END

#if __VERSION__ < 300
uniform sampler2D uTex;

void measureFootprint(vec2 position) {}

vec4 sampleBaseSource(vec2 position) {
  return texture(uTex, position);
}
#endif
