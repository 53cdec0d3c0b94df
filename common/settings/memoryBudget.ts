/** How much memory the user lets the application use for showing pictures fast. */
export const DISPLAY_MEMORY_BUDGETS = ['low', 'standard', '32gb', '64gb'] as const;
export type DisplayMemoryBudget = (typeof DISPLAY_MEMORY_BUDGETS)[number];

export const DEFAULT_DISPLAY_MEMORY_BUDGET: DisplayMemoryBudget = 'standard';

/** Always a budget: whatever is not one counts as the default. */
export function normalizeDisplayMemoryBudget(value: unknown): DisplayMemoryBudget {
  return DISPLAY_MEMORY_BUDGETS.find((budget) => budget === value) ?? DEFAULT_DISPLAY_MEMORY_BUDGET;
}

export interface DisplayMemoryBudgetProfile {
  /** First files of the list whose thumbnails a window decodes at once. */
  startupWarmThumbCount: number;
  /** First files whose thumbnails a window warms shortly after its start. */
  fileGridInitialWarmCount: number;
  /** Rows above and below the visible ones whose thumbnails are asked for first. */
  fileGridViewportBufferRows: number;
  /** Rows that the grid renders beyond the visible ones. */
  fileGridOverscanCount: number;
  thumbnailUrlLruMax: number;
  thumbnailDecodedWarmMax: number;
  thumbnailBatchConcurrency: number;
  previewBufferCacheMaxBytes: number;
  raw16SessionCacheSlots: number;
  metadataBatchConcurrency: number;
  /** Found files that the scanner hands on together. */
  scanBatchSize: number;
  /** Heap ceiling of the main process. */
  memoryCeilingMb: number;
}

const MIB = 2 ** 20;
const GIB = 2 ** 30;

const PROFILES: Record<DisplayMemoryBudget, DisplayMemoryBudgetProfile> = {
  low: {
    startupWarmThumbCount: 16,
    fileGridInitialWarmCount: 60,
    fileGridViewportBufferRows: 4,
    fileGridOverscanCount: 4,
    thumbnailUrlLruMax: 2000,
    thumbnailDecodedWarmMax: 3000,
    thumbnailBatchConcurrency: 1,
    previewBufferCacheMaxBytes: 32 * MIB,
    raw16SessionCacheSlots: 1,
    metadataBatchConcurrency: 1,
    scanBatchSize: 20,
    memoryCeilingMb: 2048,
  },
  standard: {
    startupWarmThumbCount: 48,
    fileGridInitialWarmCount: 150,
    fileGridViewportBufferRows: 6,
    fileGridOverscanCount: 6,
    thumbnailUrlLruMax: 5000,
    thumbnailDecodedWarmMax: 10000,
    thumbnailBatchConcurrency: 2,
    previewBufferCacheMaxBytes: 128 * MIB,
    raw16SessionCacheSlots: 3,
    metadataBatchConcurrency: 2,
    scanBatchSize: 40,
    memoryCeilingMb: 4096,
  },
  '32gb': {
    startupWarmThumbCount: 96,
    fileGridInitialWarmCount: 240,
    fileGridViewportBufferRows: 10,
    fileGridOverscanCount: 10,
    thumbnailUrlLruMax: 8000,
    thumbnailDecodedWarmMax: 18000,
    thumbnailBatchConcurrency: 3,
    previewBufferCacheMaxBytes: 512 * MIB,
    raw16SessionCacheSlots: 6,
    metadataBatchConcurrency: 4,
    scanBatchSize: 50,
    memoryCeilingMb: 8192,
  },
  '64gb': {
    startupWarmThumbCount: 144,
    fileGridInitialWarmCount: 360,
    fileGridViewportBufferRows: 14,
    fileGridOverscanCount: 12,
    thumbnailUrlLruMax: 12000,
    thumbnailDecodedWarmMax: 28000,
    thumbnailBatchConcurrency: 4,
    previewBufferCacheMaxBytes: 1024 * MIB,
    raw16SessionCacheSlots: 10,
    metadataBatchConcurrency: 5,
    scanBatchSize: 50,
    memoryCeilingMb: 12288,
  },
};

const ON_WINDOWS: Record<DisplayMemoryBudget, Partial<DisplayMemoryBudgetProfile>> = {
  low: {},
  standard: {
    fileGridInitialWarmCount: 200,
    fileGridViewportBufferRows: 18,
    fileGridOverscanCount: 15,
    thumbnailBatchConcurrency: 4,
    metadataBatchConcurrency: 3,
  },
  '32gb': {
    fileGridInitialWarmCount: 320,
    fileGridViewportBufferRows: 24,
    fileGridOverscanCount: 20,
    thumbnailBatchConcurrency: 5,
    metadataBatchConcurrency: 5,
  },
  '64gb': {
    fileGridInitialWarmCount: 480,
    fileGridViewportBufferRows: 32,
    fileGridOverscanCount: 24,
    thumbnailBatchConcurrency: 6,
    metadataBatchConcurrency: 6,
  },
};

/** The sizes that belong to a budget; what is not a budget gets those of the default. */
export function getDisplayMemoryBudgetProfile(
  budget: unknown,
  { isWin }: { isWin: boolean },
): DisplayMemoryBudgetProfile {
  const name = normalizeDisplayMemoryBudget(budget);
  return isWin ? { ...PROFILES[name], ...ON_WINDOWS[name] } : { ...PROFILES[name] };
}

/** The budget that suits a machine with this much memory. */
export function getRecommendedDisplayMemoryBudget(totalBytes: number): DisplayMemoryBudget {
  if (totalBytes < 10 * GIB) return 'low';
  if (totalBytes < 24 * GIB) return 'standard';
  return totalBytes < 48 * GIB ? '32gb' : '64gb';
}
