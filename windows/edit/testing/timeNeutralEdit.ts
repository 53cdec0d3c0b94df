import { median, range } from 'es-toolkit';
import type { Size } from '../../../common/base/size.ts';
import { DEFAULT_EDIT } from '../../../common/edit/edit.ts';
import { drawingOf } from '../drawing.ts';
import { EditRenderer } from '../editRenderer.ts';
import { acquireContext, createTexture, type GL, releaseContext } from '../gl/context.ts';
import { bindQuad, createWebGLProgramAsync, programUser } from '../gl/program.ts';

const COPY_VERTEX = `#version 300 es
in vec2 aPos; in vec2 aUV; out vec2 vUV;
void main() { vUV = aUV; gl_Position = vec4(aPos, 0.0, 1.0); }`;

const COPY_FRAGMENT = `#version 300 es
precision highp float; uniform sampler2D uTex; in vec2 vUV; out vec4 fragColor;
void main() { fragColor = texture(uTex, vUV); }`;

const DRAWS = 10;

/** Draws an image at its own size, with the editor's renderer and with a shader that only copies. */
export async function timeNeutralEdit(size: Size) {
  const pixels = new ImageData(size.width, size.height);
  pixels.data.set(pixels.data.map((_, index) => (index % 4 === 3 ? 255 : index % 251)));
  const image = await createImageBitmap(pixels);

  const canvas = document.createElement('canvas');
  using renderer = await EditRenderer.onCanvas(canvas);
  await renderer.setSource(image);
  const drawing = drawingOf(DEFAULT_EDIT);
  // Waits for the lean program, which a live surface gets a moment after its first draw.
  await renderer.renderJpeg(drawing, { maxSize: 16 });

  const bare = acquireContext(Object.assign(document.createElement('canvas'), size));
  programUser(bare, await createWebGLProgramAsync(bare, COPY_VERTEX, COPY_FRAGMENT))({ uTex: 0 });
  bindQuad(bare);
  createTexture(bare, 0, bare.TEXTURE_2D, bare.LINEAR);
  bare.texImage2D(bare.TEXTURE_2D, 0, bare.RGBA, bare.RGBA, bare.UNSIGNED_BYTE, image);

  // In turns, so that a busy machine slows both alike.
  const turns = range(DRAWS).map(() => ({
    edit: secondsOf(acquireContext(canvas), () => renderer.draw(drawing, { size })),
    copy: secondsOf(bare, () => bare.drawArrays(bare.TRIANGLE_STRIP, 0, 4)),
  }));
  releaseContext(bare);
  return {
    seconds: DRAWS * median(turns.map(({ edit }) => edit)),
    referenceSeconds: DRAWS * median(turns.map(({ copy }) => copy)),
  };
}

function secondsOf(gl: GL, draw: () => void): number {
  const start = performance.now();
  draw();
  // Reading a pixel waits until all are drawn.
  gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(4));
  return (performance.now() - start) / 1000;
}
