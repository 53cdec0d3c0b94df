import { booleanField, defineRecord, type Infer, listOf, numberField, stringField } from '../base/record.ts';
import { STILL_RAW_EXTENSIONS } from '../library/mediaKinds.ts';

/** The stills of cameras. A card import always takes these. */
export const DEFAULT_ORGANIZE_EXTENSIONS: readonly string[] = [
  ...STILL_RAW_EXTENSIONS,
  ...['.jpg', '.jpeg', '.heif', '.heic', '.hif'],
];

export const organizeSettings = defineRecord({
  sourceFolder: stringField(),
  /** Each with its dot. */
  extensions: { ...listOf(stringField()), default: DEFAULT_ORGANIZE_EXTENSIONS },
  driveEnabled: booleanField(),
  driveDestFolder: stringField(),
  localEnabled: booleanField(),
  localDestFolder: stringField(),
  autoImportEnabled: booleanField(),
  autoImportIntervalSeconds: numberField({ default: 30, min: 5, max: 3600, step: 1 }),
});

export type OrganizeSettings = Infer<typeof organizeSettings>;

/** Which files are organized, and where to. */
export type OrganizeOptions = Omit<OrganizeSettings, 'autoImportEnabled' | 'autoImportIntervalSeconds'>;

/** Takes a number, or the text of one. */
export function normalizeAutoImportIntervalSeconds(value: unknown): number {
  const field = organizeSettings.fields.autoImportIntervalSeconds;
  return field.parse(typeof value === 'string' ? Number.parseFloat(value) : value) ?? field.default;
}

export const isOrganizeConfigured = ({ sourceFolder, driveEnabled, localEnabled }: OrganizeOptions) =>
  sourceFolder !== '' && (driveEnabled || localEnabled);
