/**
 * The looks and other choices that the Nikon SDK engine has beside the sliders. The labels are the camera's own, in
 * every language.
 */

export interface PictureControl {
  readonly key: string;
  readonly label: string;
  readonly group?: 'Creative' | 'HLG';
  /** The default strength in percent; a look without one has no strength control. */
  readonly applyLevel?: number;
}

const creative = (applyLevel: number, ...labels: string[]) =>
  labels.map((label): PictureControl => ({ key: label.toLowerCase(), label, group: 'Creative', applyLevel }));

/** In the picker's order. "asshot" is the look that the camera recorded. */
export const PICTURE_CONTROLS: readonly PictureControl[] = [
  { key: 'asshot', label: 'Shot' },
  { key: 'standard', label: 'Standard' },
  { key: 'neutral', label: 'Neutral' },
  { key: 'vivid', label: 'Vivid' },
  { key: 'monochrome', label: 'Monochrome' },
  { key: 'flat', label: 'Flat' },
  { key: 'portrait', label: 'Portrait' },
  { key: 'landscape', label: 'Landscape' },
  { key: 'rich-tone-portrait', label: 'Rich-Tone Portrait' },
  { key: 'flat-monochrome', label: 'Flat Monochrome' },
  { key: 'deep-tone-monochrome', label: 'Deep Tone Monochrome' },
  ...creative(100, 'Dream', 'Morning', 'Pop', 'Sunday', 'Somber', 'Drama'),
  ...creative(100, 'Silence', 'Bleach', 'Melancholic', 'Pure', 'Denim', 'Toy'),
  ...creative(50, 'Sepia', 'Blue', 'Red', 'Pink'),
  ...creative(100, 'Charcoal', 'Graphite', 'Binary', 'Carbon'),
  { key: 'hlg-standard', label: 'HLG Standard', group: 'HLG' },
  { key: 'hlg-flat', label: 'HLG Flat', group: 'HLG' },
  { key: 'hlg-monochrome', label: 'HLG Monochrome', group: 'HLG' },
];

export const ADL_OPTIONS = [
  { key: 'off', label: 'Off' },
  { key: 'low', label: 'Low' },
  { key: 'normal', label: 'Normal' },
  { key: 'high', label: 'High' },
  { key: 'extra', label: 'Extra High' },
  { key: 'auto', label: 'Auto' },
] as const;

export const SDK_NR_OPTIONS = [
  { key: 'asshot', label: 'Shot' },
  { key: 'off', label: 'OFF' },
  { key: 'normal', label: 'Normal' },
  { key: 'high', label: 'High' },
  { key: 'low', label: 'Low' },
] as const;

const lookOf = (key: string) => PICTURE_CONTROLS.find((look) => look.key === key);

export const defaultPcApplyLevelFor = (key: string) => lookOf(key)?.applyLevel ?? null;

export function isPictureControlAllowedForSource(key: string, isHlgSource: boolean): boolean {
  return key === 'asshot' || !isHlgSource || lookOf(key)?.group === 'HLG';
}

/** The tiles of the picker. `supportedKeys` are those that the SDK reports for the file; none means all. */
export function pickablePictureControls(
  isHlgSource: boolean,
  supportedKeys: readonly string[],
): PictureControl[] {
  return PICTURE_CONTROLS.filter(
    ({ key }) =>
      key !== 'asshot' &&
      isPictureControlAllowedForSource(key, isHlgSource) &&
      (supportedKeys.length === 0 || supportedKeys.includes(key)),
  );
}

export function getShotPictureControlLabel(profileName: string | null | undefined): string {
  const name = profileName?.trim();
  return name ? `Shot (${name})` : 'Shot';
}

export function getPictureControlOptionLabel(look: PictureControl, shotProfileName?: string | null): string {
  return look.key === 'asshot' ? getShotPictureControlLabel(shotProfileName) : look.label;
}
