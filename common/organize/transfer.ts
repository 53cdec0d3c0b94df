export type TransferChannel = 'drive' | 'local';

/** What one channel does with a file. */
export interface TransferChannelPlan {
  channel: TransferChannel;
  destPath: string;
  action: 'copy' | 'move' | 'rename-copy' | 'rename-move' | 'skip-identical';
  yyyymm: string;
  /** For a file that is skipped: the hash of the content that it shares with the file at the destination. */
  sha256?: string;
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
    pendingLocalFiles: number;
    /** For a card import, whether the destination is on the card itself: the copies would be erased with the card. */
    isOnSourceDisk?: boolean;
  };
  /** The files left out because their content isn't on this machine yet. */
  pendingPaths: string[];
  errors: string[];
}

/** A file that a run has left where it was. */
export interface DeferredFile {
  sourcePath: string;
  reason: 'empty' | 'missing' | 'unfinished';
}

export interface TransferResult {
  appliedCount: number;
  skippedCount: number;
  failedCount: number;
  deferredCount: number;
  deferred: DeferredFile[];
  errors: { sourcePath: string; channel: TransferChannel; message: string }[];
}

export interface ImportSettings {
  destFolder: string;
}

export function summarize(items: readonly TransferItem[], channel: TransferChannel): TransferSummary {
  const plans = items.flatMap(({ channels }) => channels.filter((plan) => plan.channel === channel));
  const count = (...actions: TransferChannelPlan['action'][]) =>
    plans.filter(({ action }) => actions.includes(action)).length;
  return {
    total: plans.length,
    newCopy: count('copy'),
    newMove: count('move'),
    rename: count('rename-copy', 'rename-move'),
    skipIdentical: count('skip-identical'),
  };
}

const writes = ({ action }: TransferChannelPlan) => action !== 'skip-identical';

/** The files that a plan is to write, each once. */
export const changedOrganizeDestPaths = (items: readonly TransferItem[]): string[] => [
  ...new Set(items.flatMap(({ channels }) => channels.filter(writes).map(({ destPath }) => destPath))),
];

/** The files that a plan is to copy or move. */
export const changedOrganizeSourcePaths = (items: readonly TransferItem[]): string[] =>
  items.filter(({ channels }) => channels.some(writes)).map(({ sourcePath }) => sourcePath);
