/** What tests and benchmarks can ask of the renderer in a page. Free of the DOM's types, since they run in Node. */
import type { Size } from '../../../common/base/size.ts';
import type { RawCameraMatch } from '../../../common/edit/cameraMatch.ts';
import type { EditPayload } from '../../../common/edit/editParams.ts';
import type { LensCorrectionProfile } from '../../../common/edit/lens/profile.ts';
import type { RepairPatch } from '../../../common/edit/pixelRect.ts';

/** Red, green and blue from 0 to 65535, top row first. */
export interface TestPicture extends Size {
  rgb: Uint16Array;
}

export interface TestSource extends TestPicture {
  encoding: 'srgb8' | 'srgb16' | 'linear16' | 'hlg16';
  cameraMatch?: RawCameraMatch;
}

export interface TestRender extends EditPayload {
  /** `live` is the editor's canvas; `jpeg` is decoded again. */
  output?: 'kvr16' | 'kvr16-hlg' | 'jpeg' | 'live';
  lensfunProfile?: LensCorrectionProfile;
  repairs?: RepairPatch[];
  maxSize?: number;
  forcedOutputSize?: Size;
}

/** Ways in which the GPU is made worse than it is. */
export interface Handicap {
  maxSize?: number;
  hasNoWebGL2?: boolean;
  refusesRgb16?: boolean;
  isOutOfMemory?: boolean;
  losesContextAtDraw?: boolean;
}

/** Colours are [red, green, blue, alpha] at the left and at the right of the canvas. */
type LiveStep =
  | 'drawn'
  | 'leftRedrawn'
  | 'readBack'
  | 'zoomedToRight'
  | 'restored'
  | 'replaced'
  | 'cleared'
  | 'refilled'
  | 'ofOtherSize';

export interface RendererScript {
  /** All from one upload. */
  render(source: TestSource, renders: TestRender[], handicap?: Handicap): Promise<TestPicture[]>;
  /** Takes a live surface with a grey source through its life, and tells what it showed after each step. */
  useLiveSurface(): Promise<{ shown: Record<LiveStep, number[][]>; events: string[] }>;
  /** Renders pictures: every third is aborted, and every third fails. Answers how many contexts are still alive. */
  renderInARow(count: number, size: Size): Promise<{ liveContexts: number; outcomes: string[] }>;
  timeNeutralEdit(size: Size): Promise<{ seconds: number; referenceSeconds: number }>;
  /** Answers the seconds that a 16-bit result and a JPEG take together. */
  renderLarge(size: Size): Promise<number>;
}
