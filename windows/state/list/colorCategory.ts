import type { ListedMetadata } from '../../../common/library/fileIndex.ts';
import type { FileEntry } from '../../../common/library/mediaFile.ts';
import { isOrdinaryClip, kindName } from '../../../common/library/mediaKinds.ts';

type Metadata = Partial<ListedMetadata> | undefined;
type Gamma = 'Unknown' | 'HDR (PQ)' | 'HDR (HLG)' | 'N-Log' | 'Log' | 'SDR';

const CODEC_DISPLAY_MAP = new Map([
  ['avc1', 'H.264'],
  ['avc2', 'H.264'],
  ['avc3', 'H.264'],
  ['avc4', 'H.264'],
  ['hvc1', 'H.265'],
  ['hev1', 'H.265'],
  ['apch', 'ProRes HQ'],
  ['apcn', 'ProRes 422'],
  ['apcs', 'ProRes LT'],
  ['apco', 'ProRes Proxy'],
  ['ap4h', 'ProRes 4444'],
  ['ap4x', 'ProRes XQ'],
  ['av01', 'AV1'],
  ['vp09', 'VP9'],
]);

const ALWAYS_LOG = ['R3D', 'R3D NE', 'CRM'];

const LOG_ENCODER = /[nscv]-?log|log3g|logc|redlog|bmdfilm/;
const LOG_TRANSFER = new RegExp(`${LOG_ENCODER.source}|davinci|log\\sc`);
const ORDINARY_TRANSFERS = ['bt709', 'smpte170m', 'srgb', 'unknown', ''];

/** What people call the codec that a clip is tagged with. */
export function codecName(tag: string): string {
  return CODEC_DISPLAY_MAP.get(tag) ?? tag;
}

function getCodecLabel(file: FileEntry, metadata: Metadata): string {
  return isOrdinaryClip(file) ? codecName(metadata?.codec || file.codecType) : kindName(file.codecType);
}

/** Whether it is one of the RAW clips that are always recorded for grading. */
export function isAlwaysLog({ codecType }: FileEntry): boolean {
  return ALWAYS_LOG.includes(codecType);
}

/** How a clip's brightness is recorded. */
export function getGamma(metadata: Metadata): Gamma {
  if (!metadata) return 'Unknown';
  const transfer = metadata.colorTransfer?.toLowerCase() ?? '';
  const profile = metadata.profile?.toLowerCase() ?? '';
  if (transfer === 'smpte2084' || transfer === 'smpte st 2084') return 'HDR (PQ)';
  if (transfer === 'arib-std-b67' || transfer === 'arib std b67') return 'HDR (HLG)';
  if (profile === 'n-log') return 'N-Log';
  if (profile === 'hlg' || profile.includes('(hlg)')) return 'HDR (HLG)';
  if (LOG_TRANSFER.test(transfer) || LOG_ENCODER.test(metadata.encoder?.toLowerCase() ?? '')) return 'Log';
  const isWideGamut = metadata.colorPrimaries?.toLowerCase().includes('bt2020');
  return isWideGamut && !ORDINARY_TRANSFERS.includes(transfer) ? 'Log' : 'SDR';
}

/** The filter category of a file: its kind, and for a clip also its gamma. */
export function getColorCategory(file: FileEntry, metadata: Metadata): string {
  const label = getCodecLabel(file, metadata);
  if (file.mediaType === 'still' || isAlwaysLog(file)) return label;
  const gamma = getGamma(metadata);
  return gamma === 'Unknown' ? label : `${label} / ${gamma}`;
}

/** Whether a clip is recorded for grading, so that the LUT for all files applies to it. */
export function isLogFile(file: FileEntry, metadata: Metadata): boolean {
  if (isAlwaysLog(file)) return true;
  const gamma = getGamma(metadata);
  return gamma === 'N-Log' || gamma === 'Log';
}
