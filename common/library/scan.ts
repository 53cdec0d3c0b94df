export type ScanMode = 'full' | 'delta';

export interface ScanCompleteEvent {
  folderPaths: string[];
  mode: ScanMode;
}

/** A root folder that could not be read completely. */
export interface ScanWarning {
  folderPath: string;
  phase: ScanMode;
  issueCount: number;
  /** Whether files that were not found have been kept. */
  deletedFilesSkipped: boolean;
  samplePaths: string[];
  message: string;
  /** Whether it names only what the first scan has already warned of: folders that the user may not read. */
  isReminder?: boolean;
  /** Whether macOS keeps the application from reading them, which only the user can change. */
  isRefused?: boolean;
}
