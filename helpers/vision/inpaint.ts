import type { Mat } from '@techstark/opencv-js';
import type { Rectangle } from '../../common/base/rectangle.ts';
import { clonePrefill } from './clonePrefill.ts';
import type { Repair, VisionResults } from './messages.ts';
import { type Cv, convertedMatrix, type Own, withMatrices } from './openCv.ts';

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
    if (!area) return filled;

    const picture = convertedMatrix(cv, own, { rgba: filled, width, height }, cv.COLOR_RGBA2BGR);
    const repaired = own(new cv.Mat());
    cv.inpaint(picture, area, repaired, radius, cv.INPAINT_TELEA);
    cv.cvtColor(repaired, picture, cv.COLOR_BGR2RGBA);
    return picture.data.slice();
  });

  for (let pixel = 0; pixel < coverage.length; pixel++)
    rgba[pixel * 4 + 3] = Math.max(repair.rgba[pixel * 4 + 3] ?? 0, coverage[pixel] ?? 0);
  return { rgba, usedReference: cloned !== null };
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
