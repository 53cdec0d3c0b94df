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
  /** Whether macOS keeps the application from reading them, which only the user can change. */
  isRefused?: boolean;
}
