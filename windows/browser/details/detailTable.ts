import { formatBytes } from '../../../common/base/formatBytes.ts';
import type { MediaType } from '../../../common/library/mediaFile.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import type { LabelKey, Translate } from '../../i18n/index.ts';
import { formatCreationTimeForDisplay, formatFocusDistanceLabel } from '../../state/index.ts';
import { formatFocalLength35mm } from '../../still/index.ts';
import { bitDepth, position, sampleRate } from './detailTexts.ts';

type Value = string | number | null | undefined;

/** Highlights a value that the user has corrected, or one that is unknown and could be. */
type Tone = 'corrected' | 'unknown' | undefined;

interface Row {
  label: LabelKey;
  /** A row without a value isn't shown. */
  value: (metadata: FileMetadata, t: Translate) => Value;
  tone?: (metadata: FileMetadata) => Tone;
}

interface Section {
  title: LabelKey;
  /** The kind of file that the section is for. Left out, it is for stills and clips. */
  mediaType?: MediaType;
  /** Left out, the section is shown when one of its rows has a value. */
  isShown?: (metadata: FileMetadata) => boolean;
  rows: readonly Row[];
}

interface ShownSection {
  title: LabelKey;
  rows: readonly { label: LabelKey; value: string; tone: Tone }[];
}

/** The sections of the details panel, in their order. */
const SECTIONS: readonly Section[] = [
  {
    title: 'metadata.camera',
    isShown: ({ cameraModel, lensModel }) => Boolean(cameraModel || lensModel),
    rows: [
      { label: 'metadata.body', value: ({ cameraModel }) => cameraModel },
      { label: 'metadata.lens', value: ({ lensModel }) => lensModel },
      { label: 'metadata.firmware', value: ({ firmware }) => firmware },
      { label: 'metadata.profile', value: ({ profile }) => profile },
      { label: 'metadata.serialNumber', value: ({ serialNumber }) => serialNumber },
      { label: 'metadata.lensSerialNumber', value: ({ lensSerialNumber }) => lensSerialNumber },
      { label: 'metadata.iso', value: ({ iso }) => iso },
      { label: 'metadata.aperture', value: ({ aperture }) => aperture },
      { label: 'metadata.whiteBalance', value: ({ whiteBalance }) => whiteBalance },
      { label: 'metadata.focusMode', value: ({ focusMode }) => focusMode },
    ],
  },
  {
    title: 'metadata.shooting',
    rows: [
      { label: 'metadata.dynamicRange', value: ({ fujiDynamicRange }) => fujiDynamicRange },
      { label: 'metadata.drSetting', value: ({ fujiDynamicRangeSetting }) => fujiDynamicRangeSetting },
      { label: 'metadata.autoDr', value: ({ fujiAutoDynamicRange }) => fujiAutoDynamicRange },
      { label: 'metadata.drPriority', value: ({ fujiDRangePriority }) => fujiDRangePriority },
      { label: 'metadata.digitalCrop', value: ({ digitalCrop }) => digitalCrop },
      { label: 'metadata.conversionLens', value: ({ fujiX100ConversionLens }) => fujiX100ConversionLens },
    ],
  },
  {
    title: 'metadata.image',
    mediaType: 'still',
    rows: [
      { label: 'metadata.resolution', value: ({ resolution }) => resolution },
      { label: 'metadata.megapixels', value: ({ megapixels }) => megapixels },
      { label: 'metadata.format', value: ({ codec }) => codec },
      { label: 'metadata.hevcProfile', value: ({ hevcProfile }) => hevcProfile },
      { label: 'metadata.chroma', value: ({ chromaSubsampling }) => chromaSubsampling },
      { label: 'metadata.bitDepth', value: bitDepth },
      { label: 'metadata.shutter', value: ({ exposureTime }) => exposureTime },
      { label: 'metadata.focalLength', value: ({ focalLength }) => focalLength },
      {
        label: 'metadata.focalLength35mm',
        value: ({ focalLength35mm }) => formatFocalLength35mm(focalLength35mm),
      },
      { label: 'metadata.focusDistance', value: (metadata) => formatFocusDistanceLabel(metadata) },
      { label: 'metadata.lensPosition', value: besideFocusDistance('lensPositionAbsolute') },
      { label: 'metadata.focusPosition', value: besideFocusDistance('focusPosition') },
      { label: 'metadata.gps', value: position },
    ],
  },
  {
    title: 'metadata.video',
    mediaType: 'movie',
    rows: [
      { label: 'metadata.resolution', value: ({ resolution }) => resolution },
      { label: 'metadata.frameRate', value: ({ fps }) => fps && `${fps} fps` },
      { label: 'metadata.duration', value: ({ duration }) => duration },
      { label: 'metadata.frames', value: ({ frameCount }) => frameCount },
      { label: 'metadata.codec', value: ({ codec }) => codec },
      { label: 'metadata.bitRate', value: ({ bitRate }) => bitRate },
      { label: 'metadata.encoder', value: ({ encoder }) => encoder },
    ],
  },
  {
    title: 'metadata.color',
    mediaType: 'movie',
    isShown: () => true,
    rows: [
      { label: 'metadata.colorSpace', value: ({ colorSpace }) => colorSpace },
      { label: 'metadata.transfer', value: ({ colorTransfer }) => colorTransfer },
      { label: 'metadata.primaries', value: ({ colorPrimaries }) => colorPrimaries },
    ],
  },
  {
    title: 'metadata.audio',
    mediaType: 'movie',
    isShown: ({ audioCodec }) => Boolean(audioCodec),
    rows: [
      { label: 'metadata.codec', value: ({ audioCodec }) => audioCodec },
      { label: 'metadata.sampleRate', value: sampleRate },
      {
        label: 'metadata.channels',
        value: ({ audioChannels }, t) =>
          audioChannels === 2 ? t('metadata.stereo') : audioChannels && `${audioChannels}ch`,
      },
    ],
  },
  {
    title: 'metadata.file',
    rows: [
      { label: 'metadata.size', value: ({ fileSize }) => fileSize && formatBytes(fileSize) },
      {
        label: 'metadata.created',
        value: ({ creationTime }) => formatCreationTimeForDisplay(creationTime) ?? '------',
        tone: ({ creationTime, creationTimeOverridden }) =>
          creationTimeOverridden ? 'corrected' : creationTime ? undefined : 'unknown',
      },
    ],
  },
];

/** The sections and rows for which a file has values. */
export function shownSections(metadata: FileMetadata, mediaType: MediaType, t: Translate): ShownSection[] {
  return SECTIONS.filter((section) => (section.mediaType ?? mediaType) === mediaType)
    .map(({ title, isShown, rows }) => {
      const shown = rows.flatMap(({ label, value, tone }) => {
        const text = value(metadata, t);
        return text ? [{ label, value: String(text), tone: tone?.(metadata) }] : [];
      });
      return { title, rows: shown, isShown: isShown?.(metadata) ?? shown.length > 0 };
    })
    .filter(({ isShown }) => isShown)
    .map(({ title, rows }) => ({ title, rows }));
}

/** A lens position is shown only together with a focus distance. 0 is a valid position. */
function besideFocusDistance(field: 'lensPositionAbsolute' | 'focusPosition') {
  return (metadata: FileMetadata): Value =>
    formatFocusDistanceLabel(metadata) && metadata[field] != null ? String(metadata[field]) : null;
}
