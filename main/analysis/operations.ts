import { handle } from '../../bridge/main/index.ts';
import { inpaintBrushRepair, warmupBrushRepair } from './inpaint.ts';
import { detectRotation, detectUpright } from './upright.ts';

/** Nothing is loaded or started before the first request. */
export function registerAnalysisIPC(): void {
  handle('uprightDetectRotation', (_sender, picture) => detectRotation(picture));
  handle('uprightDetectUpright', (_sender, picture) => detectUpright(picture));
  handle('brushRepairWarmup', warmupBrushRepair);
  handle('brushRepairInpaint', (_sender, request) => inpaintBrushRepair(request));
}
