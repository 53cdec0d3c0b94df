import { chunk } from 'es-toolkit';
import type { Pixels, Segment } from './messages.ts';
import { type Cv, withMatrices } from './openCv.ts';

const CANNY_LOW_THRESHOLD = 50;
const CANNY_RATIO = 3;
const CANNY_APERTURE_SIZE = 3;
const HOUGH_RHO = 1;
const HOUGH_THETA = Math.PI / 180;
// Shares of the picture's long edge.
const HOUGH_THRESHOLD_RATIO = 0.16;
const HOUGH_MIN_LINE_RATIO = 0.12;
const HOUGH_MAX_LINE_GAP_RATIO = 0.02;

/** The straight edges of a picture: Canny's edges, joined by the probabilistic Hough transform. */
export function findSegments(cv: Cv, picture: Pixels): Segment[] {
  const longEdge = Math.max(picture.width, picture.height);
  const scaled = (ratio: number, atLeast: number) => Math.max(atLeast, Math.round(longEdge * ratio));

  return withMatrices((own) => {
    const colours = own(new cv.Mat(picture.height, picture.width, cv.CV_8UC4));
    colours.data.set(picture.rgba);
    const grey = own(new cv.Mat());
    cv.cvtColor(colours, grey, cv.COLOR_RGBA2GRAY);
    const blurred = own(new cv.Mat());
    cv.GaussianBlur(grey, blurred, new cv.Size(5, 5), 0);
    const edges = own(new cv.Mat());
    cv.Canny(
      blurred,
      edges,
      CANNY_LOW_THRESHOLD,
      CANNY_LOW_THRESHOLD * CANNY_RATIO,
      CANNY_APERTURE_SIZE,
      false,
    );
    const ends = own(new cv.Mat());
    cv.HoughLinesP(
      edges,
      ends,
      HOUGH_RHO,
      HOUGH_THETA,
      scaled(HOUGH_THRESHOLD_RATIO, 60),
      scaled(HOUGH_MIN_LINE_RATIO, 30),
      scaled(HOUGH_MAX_LINE_GAP_RATIO, 8),
    );
    return chunk([...ends.data32S], 4).map(([x1 = 0, y1 = 0, x2 = 0, y2 = 0]) => ({ x1, y1, x2, y2 }));
  });
}
