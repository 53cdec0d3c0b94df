import type { MediaType } from '../../../common/library/mediaFile.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import {
  codecName,
  formatCreationTimeForDisplay,
  formatFocusDistanceLabel,
  getGamma,
} from '../../state/index.ts';
import { frameRateLabel } from '../cards/frameRateLabel.ts';
import { getResolutionLabel } from '../cards/resolutionLabel.ts';

/** How a picture was taken, in one line for a message or a caption. */
export function metadataSummary(metadata: FileMetadata, mediaType: MediaType): string {
  const { iso } = metadata;
  const focus = formatFocusDistanceLabel(metadata);
  const parts = [
    metadata.cameraModel,
    metadata.lensModel,
    iso && `ISO ${iso}`,
    metadata.aperture,
    focus && `Focus ${focus}`,
    ...(mediaType === 'still'
      ? [metadata.profile]
      : [recordedAs(metadata), getResolutionLabel(metadata.resolution), frameRateLabel(metadata.fps)]),
    formatCreationTimeForDisplay(metadata.creationTime),
  ];
  return parts.filter(Boolean).join(' | ');
}

function recordedAs(metadata: FileMetadata): string | null {
  if (!metadata.codec || metadata.codec === 'Unknown') return null;
  const codec = codecName(metadata.codec);
  const gamma = getGamma(metadata);
  return gamma === 'Unknown' ? codec : `${codec} / ${gamma}`;
}
