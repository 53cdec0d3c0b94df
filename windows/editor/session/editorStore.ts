/** All that the editor knows. It lives outside the components: they, the surface and the decoders subscribe to it. */
import { create } from 'zustand';
import { haveSameItems } from '../../../common/base/memoize.ts';
import type { Size } from '../../../common/base/size.ts';
import { DEFAULT_RAW_SETTINGS, type RawSettings } from '../../../common/decoding/rawSettings.ts';
import { GEOMETRY_AUTO_OFF, type GeometryAuto } from '../../../common/edit/auto/autoGeometry.ts';
import type { FocusKey, GridMode } from '../../../common/edit/crop.ts';
import { DEFAULT_EDIT, type Edit } from '../../../common/edit/edit.ts';
import type { EditPayload, SliderKey } from '../../../common/edit/editParams.ts';
import { type EditEngine, type EngineOffers, engineOffersOf } from '../../../common/edit/engine.ts';
import type { LensCorrectionSource } from '../../../common/edit/lens/modes.ts';
import type { Point } from '../../../common/edit/matrix.ts';
import type { ToneCurveChannel } from '../../../common/edit/toneCurve.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import {
  createDefaultAzNavigationMap,
  type LensDecision,
  type PreviewPicture,
  type StillPicture,
} from '../../edit/index.ts';
import type { Translate } from '../../i18n/index.ts';
import { EMPTY_HISTORY, type History } from './history.ts';

/** One opening of a still. Starting afresh with another engine is a new one. */
export interface OpenStill {
  /** The display path, to which the edit belongs. */
  readonly path: string;
  /** For an edit variant, the path of its file. */
  readonly sourcePath: string;
  /** Aborted when this opening ends. Whoever has waited for an answer checks it before changing the store. */
  readonly signal: AbortSignal;
}

export type AutoToneStatus = 'idle' | 'applied' | 'modified';
export type PreviewDisplayMode = 'sdr' | 'hdr';
export type EditHistogram = Readonly<Record<'r' | 'g' | 'b', Uint32Array>>;

/**
 * `reset`: the user has reset the edit, so the stored edit is replaced even if another editor has stored it. `failed`:
 * the last save has failed.
 */
export type SaveReason = 'reset' | 'failed';

/** The edit of the open still. */
interface EditState {
  still: OpenStill | null;
  /** An `unreadable` edit is shown as far as it goes, and stays stored as it is until the user changes something. */
  status: 'none' | 'loading' | 'loaded' | 'unreadable';
  /** Once the still is loaded, changed only by the functions of `commit.ts`. */
  edit: Edit;
  /** The edit as this editor has last read or stored it. */
  storedEdit: Edit;
  /** When the edit was last changed in this window. */
  changedAt: number | undefined;
  /**
   * The stored record as this editor has last read or written it. If the library's differs, another editor wrote it.
   */
  storedRow: EditPayload | null;
  /** Why the edit has to be written even if it equals the stored one. */
  mustSave: SaveReason | null;
  /** Whether the preview and the thumbnail of the stored edit are yet to be made. */
  lacksPictures: boolean;
  history: History;
  autoToneStatus: AutoToneStatus;
  geometryAuto: GeometryAuto;
  metadata: FileMetadata | null;
}

/** The pictures of the open still. */
interface PictureState {
  /** The still itself or its embedded JPEG, whether or not it is shown. */
  preview: PreviewPicture | null;
  hasPreviewFailed: boolean;
  /** Whether a picture of the still was more than the graphics card can take. */
  isTooLarge: boolean;
  /** The picture that the canvas is to show next. */
  loadedPicture: StillPicture | null;
  /** The picture that the canvas shows. */
  picture: StillPicture | null;
  /** Names the request that `loadedPicture` answers, when that is a decode. */
  decodeKey: string | null;
  decodeStatus: 'idle' | 'decoding' | 'failed';
  /** Goes up when a picture that has failed is worth another try. */
  loadAttempt: number;
  /** Stands in for the edit's engine, which has failed on this file. */
  fallbackEngine: EditEngine | null;
  /** From the request to the arrival of the last decode. */
  lastDecodeMs: number | null;
  lens: LensDecision | null;
  lensSourcePreference: LensCorrectionSource | null;
  histogram: EditHistogram | null;
  /** The address of the stored edited preview, while it covers the surface. */
  placeholderSrc: string | null;
  isPlaceholderDismissed: boolean;
}

/** The tools, which start afresh with each still. */
interface ToolState {
  cropEnabled: boolean;
  brushArmed: boolean;
  toneCurveActiveChannel: ToneCurveChannel;
  previewingOriginal: false | 'tone' | 'full';
  /** 1 fits the picture into the preview area. */
  zoom: number;
  /** The point of the picture, in fractions, that lies in the middle of the preview area. */
  viewportCenter: Point;
}

/** What stays when another still is opened. */
interface WindowState {
  rawSettings: RawSettings;
  offers: EngineOffers;
  /** As the host tells it, such as "6000x4000". */
  originalResolution: string | null;
  gpu: 'starting' | 'webgl2' | 'webgl1' | 'lost' | 'none';
  /** Of the preview area, in layout pixels. */
  areaSize: Size;
  /** Device pixels per layout pixel. */
  pixelScale: number;
  focusedSlider: FocusKey;
  /**
   * A short text over the picture. Each gets a new key, so that its fading begins anew even when the text is the same.
   */
  hud: { text: (t: Translate) => string; value: string | null; key: number } | null;
  drumVisible: boolean;
  /** These four are stored whenever they change. */
  previewDisplayMode: PreviewDisplayMode;
  gridMode: GridMode;
  autoAlsoStraighten: boolean;
  azNavigationMap: Readonly<Record<SliderKey, boolean>>;
}

export interface EditorState extends EditState, PictureState, ToolState, WindowState {}

const NO_PICTURE: PictureState = {
  preview: null,
  hasPreviewFailed: false,
  isTooLarge: false,
  loadedPicture: null,
  picture: null,
  decodeKey: null,
  decodeStatus: 'idle',
  loadAttempt: 0,
  fallbackEngine: null,
  lastDecodeMs: null,
  lens: null,
  lensSourcePreference: null,
  histogram: null,
  placeholderSrc: null,
  isPlaceholderDismissed: false,
};

export const NO_STILL: EditState & PictureState & ToolState = {
  ...NO_PICTURE,
  still: null,
  status: 'none',
  edit: DEFAULT_EDIT,
  storedEdit: DEFAULT_EDIT,
  changedAt: undefined,
  storedRow: null,
  mustSave: null,
  lacksPictures: false,
  history: EMPTY_HISTORY,
  autoToneStatus: 'idle',
  geometryAuto: GEOMETRY_AUTO_OFF,
  metadata: null,
  cropEnabled: false,
  brushArmed: false,
  toneCurveActiveChannel: 'master',
  previewingOriginal: false,
  zoom: 1,
  viewportCenter: { x: 0.5, y: 0.5 },
};

/** A window has one editor at most. */
export const useEditor = create<EditorState>(() => ({
  ...NO_STILL,
  rawSettings: DEFAULT_RAW_SETTINGS,
  offers: engineOffersOf({ nikonSdk: false, appleRaw: false }),
  originalResolution: null,
  gpu: 'starting',
  areaSize: { width: 0, height: 0 },
  pixelScale: 1,
  focusedSlider: null,
  hud: null,
  drumVisible: false,
  previewDisplayMode: 'sdr',
  gridMode: 'none',
  autoAlsoStraighten: false,
  azNavigationMap: createDefaultAzNavigationMap(),
}));

/**
 * Runs `react` at once, and again in the same event in which one of the inputs changes. `react` may change the store. A
 * function that it returns is called before the next run and at the end. Returns its cleanup.
 */
export function watchEditor(
  inputsOf: (state: EditorState) => readonly unknown[],
  react: (state: EditorState) => unknown,
): () => void {
  let seen: readonly unknown[] | undefined;
  let cleanUp: unknown;
  let isReacting = false;
  const endRun = () => {
    if (typeof cleanUp === 'function') cleanUp();
    cleanUp = undefined;
  };
  const check = () => {
    if (isReacting) return;
    const inputs = inputsOf(useEditor.getState());
    if (seen && haveSameItems(seen, inputs)) return;
    seen = inputs;
    isReacting = true;
    try {
      endRun();
      cleanUp = react(useEditor.getState());
    } finally {
      isReacting = false;
    }
    check();
  };
  const unsubscribe = useEditor.subscribe(check);
  check();
  return () => {
    unsubscribe();
    endRun();
  };
}

/**
 * Resolves when `isSo` holds. It is asked only after all listeners have reacted to a change. A still that has just
 * loaded would otherwise seem finished, although its decode is about to be requested.
 */
export function untilEditor(isSo: (state: EditorState) => boolean): Promise<void> {
  return new Promise((resolve) => {
    const check = () => {
      if (!isSo(useEditor.getState())) return;
      unsubscribe();
      resolve();
    };
    const unsubscribe = useEditor.subscribe(() => queueMicrotask(check));
    check();
  });
}
