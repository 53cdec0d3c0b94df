import { create } from 'zustand';
import type { EditParamsRow } from '../../common/edit/editParams.ts';
import type { Point } from '../../common/edit/matrix.ts';
import type { PreviewFailure } from '../../common/library/preview.ts';
import type { PixelSize } from '../../common/metadata/pixelSize.ts';
import type { LoadedPreview } from '../still/index.ts';
import type { DecodedPicture } from './picture/decodedPictures.ts';

export interface ShownPicture extends DecodedPicture {
  /** The EXIF orientation that the pixels still need. */
  orientation: number;
  /** The edit that it shows; undefined for the camera's own picture. */
  row?: EditParamsRow;
}

/** What has been loaded for one path. Another path gets a new record, so nothing shows under another still's name. */
export interface ShownStill {
  /** A display path. */
  path: string;
  sourcePath: string;
  preview?: LoadedPreview;
  /** Loading goes on until there is one of these two. */
  picture?: ShownPicture;
  failure?: PreviewFailure | 'slow';
}

export interface ViewerState {
  still: ShownStill | undefined;
  isEditing: boolean;
  /** Whether this still shows its focus point; undefined for the setting that holds for all stills. */
  afSwitch: boolean | undefined;
  /** The size of the image area in layout pixels, and the screen's pixels for each of them. */
  area: PixelSize | undefined;
  pixelRatio: number;
  /** How many times the fitted size the picture is shown at. */
  zoom: number;
  /** Undefined until the user has moved this still, so that a focus point that arrives late is still centred. */
  pan: Point | undefined;
  /** Whether the picture glides to this zoom and pan. */
  isEased: boolean;
  /** The zoom that the next still opens with; undefined for the default. */
  userZoom: number | undefined;
  isFirstZoomPending: boolean;
}

export const CLOSED_VIEWER = {
  still: undefined,
  isEditing: false,
  afSwitch: undefined,
  area: undefined,
  zoom: 1,
  pan: undefined,
  isEased: false,
  userZoom: undefined,
  isFirstZoomPending: false,
} satisfies Partial<ViewerState>;

export const useViewerStore = create<ViewerState>(() => ({ ...CLOSED_VIEWER, pixelRatio: 1 }));
