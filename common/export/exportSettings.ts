export interface ExportSettings {
  /** Destination folder; empty until one is chosen. */
  outputDir: string;
  resolution: 'full' | '2mp' | '10mp' | 'custom';
  /** Long edge in pixels for the resolution "custom". */
  customPx: number;
  format: 'jpg' | 'heif422' | 'heif420';
  quality: 'high' | 'standard' | 'compressed' | 'target-size';
  /** In megabytes of 1,000,000 bytes, for the quality "target-size". */
  targetSizeMb: number;
  sameName: boolean;
  target: 'folder' | 'photos-app';
}

export const DEFAULT_EXPORT_SETTINGS: Readonly<ExportSettings> = {
  outputDir: '',
  resolution: 'full',
  customPx: 3840,
  format: 'jpg',
  quality: 'high',
  targetSizeMb: 5,
  sameName: false,
  target: 'folder',
};
