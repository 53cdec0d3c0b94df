/**
 * Rewrites our shaders for WebGL 1, which has neither integer textures nor texture arrays: what lies between the
 * RAW16 markers is left out. It knows only the few forms that these shaders use.
 */
export function glsl300to100(text: string, type: 'vertex' | 'fragment'): string {
  const common = text
    .replace(/\/\/\s*@RAW16_BEGIN[\s\S]*?\/\/\s*@RAW16_END/g, '')
    .replace(/^#version 300 es\r?\n/, '')
    .replace(/\btexture\s*\(/g, 'texture2D(');
  if (type === 'vertex') {
    return common
      .replace(/\bin\s+(vec[234]|float|mat[234])\b/g, 'attribute $1')
      .replace(/\bout\s+(vec[234]|float)\b/g, 'varying $1');
  }
  return (
    common
      // Loops must have a constant bound there. This one skips the rounds that it doesn't need.
      .replace('i < (needAvg3 ? 8 : needAvg1 ? 4 : 0)', 'i < 8')
      .replace(/\bout\s+vec4\s+fragColor\s*;/, '')
      .replace(/\bin\s+(vec[234]|float)\b/g, 'varying $1')
      .replace(/\bfragColor\b/g, 'gl_FragColor')
  );
}
