// Pictures whose geometry is known, for the tests of Level and Upright.
import { clamp } from 'es-toolkit';

export interface DrawnPicture {
  rgba: Uint8Array<ArrayBuffer>;
  width: number;
  height: number;
}

/** `greyAt` gets the middle of each pixel, measured from the middle of the picture. */
export function drawPicture(
  width: number,
  height: number,
  greyAt: (x: number, y: number) => number,
): DrawnPicture {
  const rgba = new Uint8Array(width * height * 4).fill(255);
  for (let pixel = 0; pixel < width * height; pixel++) {
    const grey = greyAt((pixel % width) + 0.5 - width / 2, Math.floor(pixel / width) + 0.5 - height / 2);
    rgba.fill(grey, pixel * 4, pixel * 4 + 3);
  }
  return { rgba, width, height };
}

/** Dark on one side of an edge and light on the other, with a smooth pixel in between. */
const greyBeside = (distance: number) => Math.round(130 + 90 * clamp(distance, -1, 1));

/** Sky above ground, falling to the right by so many degrees. */
export const drawHorizon = (width: number, height: number, degrees: number) =>
  drawPicture(width, height, (x, y) => greyBeside(x * Math.tan((degrees * Math.PI) / 180) - y));

/** Three light walls on a dark ground, whose edges meet far above the picture. */
export const facadeOf = (width: number) => (x: number, y: number) => {
  const wall = (width / 8) * (1 + y / (2 * width));
  const fromMiddle = Math.abs(x);
  return greyBeside(Math.max(wall / 2 - fromMiddle, wall / 2 - Math.abs(fromMiddle - 2 * wall)));
};
