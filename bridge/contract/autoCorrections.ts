/*
 * Declares the requests by which a window asks for a picture's rotation, for a rotation with two
 * further transform values, or for a brush repair. Each entry only ties a channel to the types
 * that travel on it.
 */
import type { BrushRepairInpaintRequest, BrushRepairInpaintResult } from '../../common/edit/brushRepair.ts';
import { request } from './kinds.ts';

/** Pixels are 8-bit red, green, blue and alpha, rows top first. */
export interface UprightDetectRequest {
  /**
   * Four bytes a pixel, so a picture of 100 by 50 takes 20000.
   */
  rgba: Uint8Array;
  width: number;
  height: number;
}

export interface UprightResult {
  /** In degrees. */
  rotation: number;
  transformH: number;
  transformV: number;
}

export const autoCorrections = {
  uprightDetectRotation: request<[picture: UprightDetectRequest], number>('upright:detect-rotation'),
  uprightDetectUpright: request<[picture: UprightDetectRequest], UprightResult>('upright:detect-upright'),
  brushRepairWarmup: request<[], { elapsedMs: number }>('brush-repair:warmup'),
  brushRepairInpaint: request<[repair: BrushRepairInpaintRequest], BrushRepairInpaintResult>(
    'brush-repair:inpaint',
  ),
};
