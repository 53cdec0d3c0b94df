/** What a check for a newer version found. */
export interface AppUpdateStatus {
  currentVersion: string;
  latestVersion: string | null;
  downloadUrl: string | null;
  updateAvailable: boolean;
  /** Why the check failed; missing when it did not. */
  error?: string;
}
