import type { Rectangle } from '../../common/base/rectangle.ts';

/** 8-bit red, green, blue and alpha, rows top first. */
export interface Pixels {
  rgba: Uint8Array;
  width: number;
  height: number;
}

export type Clone =
  /** Pixels aligned with the picture, of which those in `validRect` are real. */
  | { from: 'pixels'; rgba: Uint8Array; validRect: Rectangle }
  /** A part of the picture itself, in fractions of it. */
  | { from: 'picture'; referenceRect: Rectangle };

export interface Repair extends Pixels {
  /** A byte for each pixel. Where it is above 0, the pixel is repaired. */
  coverage: Uint8Array;
  clone: Clone | null;
  /** How far around a pixel the inpainting looks. */
  radius: number;
}

export interface Segment {
  x1: number;
  y1: number;
  x2: number;
  y2: number;
}

/** The helper relies on the byte counts fitting the sizes: the library reads whatever it is given. */
export type VisionQuestion =
  { task: 'load' } | { task: 'inpaint'; repair: Repair } | { task: 'findSegments'; picture: Pixels };

export interface VisionResults {
  load: null;
  inpaint: { rgba: Uint8Array; usedReference: boolean };
  findSegments: Segment[];
}

export type VisionAnswer =
  | { ok: true; result: VisionResults[keyof VisionResults] }
  | { ok: false; error: string; failedAt: 'load' | 'work' };
