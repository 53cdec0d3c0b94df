import type { AfPoint } from '../../../common/metadata/fileMetadata.ts';

const AREA_ASPECT = 16 / 9;

/** Where the camera focused, in percent of a card's picture area, in which the picture is fitted whole. */
export function afBox({ x, y, w, h, imgW, imgH }: AfPoint, orientation: number | null | undefined) {
  if (!(imgW > 0 && imgH > 0)) return null;
  const isLying = orientation === 6 || orientation === 8;
  const [centreX, centreY] = applyOrientation(x / imgW, y / imgH, orientation);
  const [boxWidth, boxHeight] = isLying ? [h / imgH, w / imgW] : [w / imgW, h / imgH];

  const aspect = isLying ? imgH / imgW : imgW / imgH;
  const pictureWidth = Math.min(1, aspect / AREA_ASPECT) * 100;
  const pictureHeight = Math.min(1, AREA_ASPECT / aspect) * 100;
  return {
    left: (100 - pictureWidth) / 2 + (centreX - boxWidth / 2) * pictureWidth,
    top: (100 - pictureHeight) / 2 + (centreY - boxHeight / 2) * pictureHeight,
    width: boxWidth * pictureWidth,
    height: boxHeight * pictureHeight,
  };
}

function applyOrientation(
  x: number,
  y: number,
  orientation: number | null | undefined,
): [x: number, y: number] {
  if (orientation === 3) return [1 - x, 1 - y];
  if (orientation === 6) return [1 - y, x];
  return orientation === 8 ? [y, 1 - x] : [x, y];
}
