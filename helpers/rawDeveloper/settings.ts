import type { FullMetadata, Settings } from './libraw.ts';
import type { DevelopOrder } from './messages.ts';

const BAYER_QUALITIES: Record<string, number> = { ahd: 3, dcb: 4, dht: 11, aahd: 12 };

/** Many sensors clip a little below their white level, which would turn highlights pink. */
const HEADROOM = 1.07;

export const isXTrans = ({ filters }: FullMetadata) => filters === 9;
export const isBayer = ({ filters }: FullMetadata) => filters > 1000;

/** 16-bit sRGB with the camera's white balance, at a brightness that does not depend on what the picture shows. */
export function settingsFor(metadata: FullMetadata, order: DevelopOrder): Settings {
  const xtransQuality = order.xtransPasses === 1 ? 2 : 3;
  return {
    outputBps: 16,
    // Else daylight. An automatic balance would take the colour out of the subject, and differ from strip to strip.
    useCameraWb: (metadata.color_data.cam_mul[0] ?? 0) > 0,
    noAutoBright: true,
    gamm: [1 / 2.4, 12.92, 0, 0, 0, 0],
    adjustMaximumThr: 0,
    expCorrec: true,
    expShift: HEADROOM,
    userQual: isXTrans(metadata) ? xtransQuality : (BAYER_QUALITIES[order.demosaic] ?? 3),
    fbddNoiserd: order.fbdd,
    highlight: order.highlight,
    // LibRaw can't halve a picture whose colours are interpolated already.
    halfSize:
      metadata.filters !== 0 && Math.max(metadata.width, metadata.height) / 2 >= (order.longEdge ?? Infinity),
  };
}

/**
 * The sensor's black level, which LibRaw doesn't tell. A development subtracts it from the white level and adds the
 * headroom, so it follows from the white levels before and after. Zero when the latter is beyond 16 bits.
 */
export function blackLevelOf({ color_data }: FullMetadata, { white }: { white: number }): number {
  return white < 65_535 ? color_data.maximum - white / HEADROOM : 0;
}

/** Whether highlights that clip at the brightest value would stay coloured in spite of the headroom. */
export function mayClipEarly({ brightest, white }: { brightest: number; white: number }): boolean {
  return brightest > 0.75 * white && brightest * HEADROOM < white;
}
