/** The user's correction of a file's capture time. */
export interface TimeOverride {
  filePath: string;
  /** Local wall time: "2024-05-03 09:15:02". */
  overriddenCreationTime: string;
  updatedAt: number;
  /** One typed time, or the file's own time moved by the same difference as the others'. */
  source: 'manual' | 'bulk-shift';
}
