import { kindName } from '../../../common/library/mediaKinds.ts';

/** How a kind of file is marked: by its maker's or its container's colour, the same wherever it is named. */
interface CodecBadge {
  /** What people call it. */
  label: string;
  color: string;
  /** The colour of the label, which stands on `color`. */
  textColor: string;
}

const badge = (color: string, textColor = '#ffffff') => ({ color, textColor });

const BADGES: Readonly<Record<string, Omit<CodecBadge, 'label'>>> = {
  NRAW: badge('#f5d100', '#000000'),
  NEF: badge('#f5d100', '#000000'),
  'R3D NE': badge('#c2560a'),
  R3D: badge('#cc0000'),
  ARW: badge('#b83a10'),
  CRM: badge('#bf1920'),
  CR3: badge('#bf1920'),
  CR2: badge('#bf1920'),
  DNG: badge('#2563b8'),
  RAF: badge('#1d6140'),
  MP4: badge('#2c7d36'),
  MOV: badge('#7c46b0'),
};
const OTHER = badge('#6b6b72');

export const codecBadge = (codecType: string): CodecBadge => ({
  ...(BADGES[codecType] ?? OTHER),
  label: kindName(codecType),
});
