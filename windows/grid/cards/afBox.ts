import type { AfPoint } from '../../../common/metadata/fileMetadata.ts';
import { mapAfPointToDisplayBox, rotateAfPointForPreRotated } from '../../../common/metadata/orientation.ts';

const AREA_ASPECT = 16 / 9;

/** Where the camera focused, in percent of a card's picture area, in which the picture is fitted whole. */
export function afBox(point: AfPoint, orientation: number | null | undefined) {
  const upright = rotateAfPointForPreRotated(point, orientation ?? 1);
  const box = mapAfPointToDisplayBox(upright, 1);
  if (!box) return null;

  const aspect = upright.imgW / upright.imgH;
  const pictureWidth = Math.min(1, aspect / AREA_ASPECT) * 100;
  const pictureHeight = Math.min(1, AREA_ASPECT / aspect) * 100;
  return {
    left: (100 - pictureWidth) / 2 + (box.nx - box.nw / 2) * pictureWidth,
    top: (100 - pictureHeight) / 2 + (box.ny - box.nh / 2) * pictureHeight,
    width: box.nw * pictureWidth,
    height: box.nh * pictureHeight,
  };
}
