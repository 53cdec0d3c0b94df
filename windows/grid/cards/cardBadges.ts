import { isOrdinaryClip, kindName } from '../../../common/library/mediaKinds.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import {
  codecName,
  type DisplayFileEntry,
  editVariantEngineLabel,
  formatFocusDistanceLabel,
  getGamma,
  isAlwaysLog,
} from '../../state/index.ts';
import { type BadgeTone, VARIANT_TONES } from '../../still/index.ts';
import { frameRateLabel } from './frameRateLabel.ts';
import { getResolutionLabel, megapixelLabel } from './resolutionLabel.ts';

export interface Badge {
  text: string;
  tone: BadgeTone;
  /** The tooltip. */
  help?: 'variant' | 'focusDistance';
}

/** Badges by the corner of the picture that they stand in, the outermost first. */
type CardBadges = Readonly<Record<'topLeft' | 'topRight' | 'bottomLeft' | 'bottomRight', readonly Badge[]>>;

interface CardFacts {
  metadata: FileMetadata | undefined;
  isEdited: boolean;
  hasGpx: boolean;
}

export function cardBadges(file: DisplayFileEntry, { metadata, isEdited, hasGpx }: CardFacts): CardBadges {
  const topRight = [codecBadge(file, metadata)];
  if (file.mediaType === 'movie') {
    return {
      topLeft: badges(getResolutionLabel(metadata?.resolution)),
      topRight,
      bottomLeft: badges(frameRateLabel(metadata?.fps)),
      bottomRight: gammaBadges(file, metadata),
    };
  }
  const { editVariant } = file;
  const distance = formatFocusDistanceLabel(metadata, { compact: true });
  return {
    topLeft: badges(megapixelLabel(metadata?.resolution)),
    topRight,
    bottomLeft: [
      ...badges(
        editVariant && editVariantEngineLabel(editVariant.engine, editVariant.originalFilePath),
        editVariant && VARIANT_TONES[editVariant.color],
        'variant',
      ),
      ...badges(distance && `FD ${distance}`, 'plain', 'focusDistance'),
    ],
    bottomRight: [...badges(hasGpx && 'gpx', 'sky'), ...badges(isEdited && 'edit', 'violet')],
  };
}

/** One badge, or none when there is no text. */
function badges(
  text: string | false | null | undefined,
  tone: BadgeTone = 'plain',
  help?: Badge['help'],
): Badge[] {
  return text ? [{ text, tone, help }] : [];
}

const KIND_TONES: Readonly<Partial<Record<string, BadgeTone>>> = {
  NRAW: 'yellow',
  NEF: 'yellow',
  'R3D NE': 'orange',
  ARW: 'dark-orange',
  R3D: 'red',
  CRM: 'dark-red',
  CR3: 'dark-red',
  CR2: 'dark-red',
  DNG: 'blue',
  RAF: 'green',
};

function codecBadge(file: DisplayFileEntry, metadata: FileMetadata | undefined): Badge {
  const tag = isOrdinaryClip(file) ? metadata?.codec : undefined;
  if (tag) return { text: codecName(tag), tone: getCodecBadgeStyle(tag.toLowerCase()) };
  return { text: kindName(file.codecType), tone: KIND_TONES[file.codecType] ?? 'grey' };
}

function getCodecBadgeStyle(tag: string): BadgeTone {
  if (/^(avc|hvc|hev)/.test(tag)) return 'emerald';
  if (/^(apc|ap4)/.test(tag)) return 'purple';
  return tag === 'av01' || tag === 'vp09' ? 'cyan' : 'grey';
}

const GAMMA_TONES = {
  'N-Log': 'amber',
  Log: 'dark-amber',
  'HDR (PQ)': 'sky',
  'HDR (HLG)': 'teal',
  SDR: 'plain',
} as const;

function gammaBadges(file: DisplayFileEntry, metadata: FileMetadata | undefined): Badge[] {
  const gamma = getGamma(metadata);
  if (gamma === 'Unknown' || isAlwaysLog(file)) return [];
  return badges(gamma, GAMMA_TONES[gamma]);
}
