export type TransferChannel = 'drive' | 'local';

/** What one channel does with a file. */
export interface TransferChannelPlan {
  channel: TransferChannel;
  destPath: string;
  action: 'copy' | 'move' | 'rename-copy' | 'rename-move' | 'skip-identical';
  yyyymm: string;
}

/** A file that is to be copied or moved into a folder of its month. */
export interface TransferItem {
  sourcePath: string;
  fileName: string;
  size: number;
  sourceMtimeMs: number;
  /** "2024/05" */
  yyyymm: string;
  dateSource: 'exif' | 'mtime';
  channels: TransferChannelPlan[];
}

export interface TransferSummary {
  total: number;
  newCopy: number;
  newMove: number;
  rename: number;
  skipIdentical: number;
}

export interface TransferPreview {
  items: TransferItem[];
  summary: {
    /** Null when the channel is off, missing in a card import. */
    drive?: TransferSummary | null;
    local: TransferSummary | null;
    totalFiles: number;
    /** Files left out because their content isn't on this machine yet. */
    pendingLocalFiles: number;
  };
  errors: string[];
}

export interface TransferResult {
  appliedCount: number;
  skippedCount: number;
  failedCount: number;
  deferredCount: number;
  errors: { sourcePath: string; channel: TransferChannel; message: string }[];
}

/** Which files are organized, and where to. */
export interface OrganizeOptions {
  sourceFolder: string;
  /** Each with its dot. */
  extensions: string[];
  driveEnabled: boolean;
  driveDestFolder: string;
  localEnabled: boolean;
  localDestFolder: string;
}

export interface OrganizeSettings extends OrganizeOptions {
  autoImportEnabled: boolean;
  autoImportIntervalSeconds: number;
}

export interface ImportSettings {
  destFolder: string;
}
