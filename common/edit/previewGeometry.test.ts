/*
 * Checks when the editor draws the whole frame in place of the edit's crop. The table lays a few
 * changed fields over a state at rest, and the lens border has to follow the same switch as the
 * crop.
 */
import { expect, it } from 'vitest';
import { DEFAULT_CROP } from './crop.ts';
import { resolveEffectivePreviewGeometry } from './previewGeometry.ts';

const cropRect = { x: 0, y: 0, w: 0.5, h: 0.5 };
const AT_REST = {
  cropRect,
  lensProfile: null,
  isEmbeddedPreview: false,
  cropEnabled: false,
  focus: null,
  isFullReset: false,
};

it.each([
  [{}, false],
  [{ cropEnabled: true }, true],
  [{ cropEnabled: true, focus: 'cropSize' }, true],
  [{ cropEnabled: true, focus: 'rotation' }, false],
  [{ isFullReset: true }, true],
] as const)('with %j, shows the whole frame: %s', (state, isWhole) => {
  expect(resolveEffectivePreviewGeometry({ ...AT_REST, ...state })).toMatchObject({
    cropRect: isWhole ? DEFAULT_CROP : cropRect,
    showsLensBorder: isWhole,
  });
});
