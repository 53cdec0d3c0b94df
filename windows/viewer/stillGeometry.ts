// What follows from the shown picture, its metadata and the room for it.
import { createMemoizer } from '../../common/base/memoize.ts';
import { editedSizes, transformAfPointForEditedPreview } from '../../common/edit/editedGeometry.ts';
import type { AfPoint, FileMetadata } from '../../common/metadata/fileMetadata.ts';
import { type AfBox, mapAfPointToDisplayBox } from '../../common/metadata/orientation.ts';
import {
  displaySizeForOrientation,
  type PixelSize,
  parsePixelSize,
} from '../../common/metadata/pixelSize.ts';
import { type FileStore, useFileStore } from '../state/index.ts';
import { sizesApproximatelyMatch } from '../still/index.ts';
import { computePreviewLayout, type PreviewLayout } from './picture/previewLayout.ts';
import { type ShownStill, useViewerStore, type ViewerState } from './viewerStore.ts';

export interface StillGeometry {
  layout: PreviewLayout | undefined;
  /** Screen pixels for a hundred pixels of the original, when the picture is fitted. */
  fitPercent: number | undefined;
  /** The focus point. In the edited view it is in the pixels of the edited picture. */
  afPoint: AfPoint | undefined;
  afBox: AfBox | undefined;
  /** The size that 100 % refers to, turned as the metadata's resolution is. */
  referenceSize: PixelSize | undefined;
  /** Only where the shown edit has another size than the file. */
  cropSize: PixelSize | undefined;
  /** Whether the shown picture has another size than the original. It then can't prove that the original is sharp. */
  differsFromReference: boolean;
}

type Room = Pick<ViewerState, 'area' | 'pixelRatio'>;

export function stillGeometry(
  still: ShownStill | undefined,
  metadata: FileMetadata | undefined,
  { area, pixelRatio }: Room,
): StillGeometry {
  const picture = still?.picture;
  const layout = picture && area && computePreviewLayout(picture.size, area, picture.orientation);
  const { display, resolution, cropSize } = referenceSizes(still, metadata);
  const reference = display ?? layout?.displaySize;
  return {
    layout,
    fitPercent: layout && reference && ((layout.contentW * pixelRatio) / reference.w) * 100,
    ...focusArea(still, metadata?.afPoint ?? undefined),
    referenceSize: resolution ?? layout?.displaySize,
    cropSize,
    differsFromReference: !sizesApproximatelyMatch(display, layout?.displaySize),
  };
}

/** The original's size as it is seen. */
export function originalDisplaySize(still: ShownStill | undefined, metadata: FileMetadata | undefined) {
  const resolution = parsePixelSize(metadata?.resolution);
  const orientation = metadata?.orientation ?? still?.preview?.sourceOrientation ?? 1;
  return resolution && displaySizeForOrientation(resolution, orientation);
}

function referenceSizes(still: ShownStill | undefined, metadata: FileMetadata | undefined) {
  const resolution = parsePixelSize(metadata?.resolution);
  const row = still?.picture?.row;
  const edited = row && still.preview && resolution && editedSizes(row, resolution, still.preview);
  if (!edited) return { display: originalDisplaySize(still, metadata), resolution, cropSize: undefined };
  const { w, h } = edited.resolution;
  const isCropped = Math.abs(w - resolution.w) > 1 || Math.abs(h - resolution.h) > 1;
  return { ...edited, cropSize: isCropped ? edited.resolution : undefined };
}

function focusArea(still: ShownStill | undefined, recorded: AfPoint | undefined) {
  if (!recorded || !still?.preview) return { afPoint: recorded, afBox: undefined };
  const { preview, picture } = still;
  if (!picture?.row)
    return { afPoint: recorded, afBox: mapAfPointToDisplayBox(recorded, preview.sourceOrientation) };
  const afPoint = transformAfPointForEditedPreview(recorded, picture.row, preview);
  return { afPoint, afBox: afPoint && mapAfPointToDisplayBox(afPoint, 1) };
}

const metadataOf = ({ fileMetadataMap }: FileStore, sourcePath: string | undefined) =>
  fileMetadataMap.get(sourcePath ?? '');

export function useShownMetadata(): FileMetadata | undefined {
  const sourcePath = useViewerStore(({ still }) => still?.sourcePath);
  return useFileStore((store) => metadataOf(store, sourcePath));
}

const geometries = createMemoizer<StillGeometry>();

function geometryOf({ still, area, pixelRatio }: ViewerState, metadata: FileMetadata | undefined) {
  return geometries([still, metadata, area, pixelRatio], () =>
    stillGeometry(still, metadata, { area, pixelRatio }),
  );
}

export function currentGeometry(): StillGeometry {
  const viewer = useViewerStore.getState();
  return geometryOf(viewer, metadataOf(useFileStore.getState(), viewer.still?.sourcePath));
}

export function useStillGeometry(): StillGeometry {
  const metadata = useShownMetadata();
  return useViewerStore((viewer) => geometryOf(viewer, metadata));
}
