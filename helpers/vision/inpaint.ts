import type { Mat } from '@techstark/opencv-js';
import type { Rectangle } from '../../common/base/rectangle.ts';
import { clonePrefill } from './clonePrefill.ts';
import type { Repair, VisionResults } from './messages.ts';
import { type Cv, type Own, withMatrices } from './openCv.ts';

/** Takes 255 to 65535. */
const TO_16_BITS = 257;

/**
 * Repairs the covered pixels from their surroundings (Telea, 2004). Of a clone, only the seam and what it could not
 * supply are inpainted. Alpha is raised to the coverage.
 */
export function inpaint(cv: Cv, repair: Repair): VisionResults['inpaint'] {
  const { width, height, coverage, radius } = repair;
  const cloned = clonePrefill(repair);
  const filled = cloned?.rgba ?? repair.rgba;

  const rgba = withMatrices((own) => {
    const mask = own(new cv.Mat(height, width, cv.CV_8UC1));
    mask.data.set(coverage);
    cv.threshold(mask, mask, 0, 255, cv.THRESH_BINARY);
    const area = cloned ? buildCloneSeamMask(cv, own, mask, radius, cloned.validRect) : mask;
    return area ? inpaintedIn(cv, own, filled, area, radius) : filled;
  });

  for (let pixel = 0; pixel < coverage.length; pixel++)
    rgba[pixel * 4 + 3] = Math.max(repair.rgba[pixel * 4 + 3] ?? 0, coverage[pixel] ?? 0);
  return { rgba, usedReference: cloned !== null };
}

/**
 * The library rounds each pixel up, and makes the next ones from it: in 8 bits the middle of a large spot in a sky
 * would end 15 levels too bright. It takes 16 bits only one channel at a time.
 */
function inpaintedIn(cv: Cv, own: Own, rgba: Uint8Array, area: Mat, radius: number): Uint8Array {
  const result = new Uint8Array(rgba);
  const plane = own(new cv.Mat(area.rows, area.cols, cv.CV_16UC1));
  const repaired = own(new cv.Mat());
  for (const channel of [0, 1, 2]) {
    const before = plane.data16U;
    for (let pixel = 0; pixel < before.length; pixel++)
      before[pixel] = (rgba[pixel * 4 + channel] ?? 0) * TO_16_BITS;
    cv.inpaint(plane, area, repaired, radius, cv.INPAINT_TELEA);
    const after = repaired.data16U;
    for (let pixel = 0; pixel < after.length; pixel++)
      result[pixel * 4 + channel] = Math.round((after[pixel] ?? 0) / TO_16_BITS);
  }
  return result;
}

/** The mask's outer ring and what lies outside `validRect`. Null for a stroke that is too thin to have a ring. */
function buildCloneSeamMask(cv: Cv, own: Own, mask: Mat, radius: number, validRect: Rectangle): Mat | null {
  const notCloned = own(new cv.Mat());
  mask.copyTo(notCloned);
  const { x, y, w, h } = validRect;
  own(notCloned.roi(new cv.Rect(x, y, w, h))).setTo(new cv.Scalar(0));

  const interior = own(new cv.Mat());
  for (let band = radius; band >= 1; band--) {
    const size = new cv.Size(2 * band + 1, 2 * band + 1);
    cv.erode(mask, interior, own(cv.getStructuringElement(cv.MORPH_ELLIPSE, size)));
    if (cv.countNonZero(interior) === 0) continue;
    const seam = own(new cv.Mat());
    cv.subtract(mask, interior, seam);
    cv.bitwise_or(seam, notCloned, seam);
    return seam;
  }
  return cv.countNonZero(notCloned) > 0 ? mask : null;
}
