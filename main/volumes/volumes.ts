/** The volumes mounted at one moment. A volume's identity stays the same wherever it is mounted. */
export interface Volumes {
  /** Whether this system identifies volumes at all. Where it doesn't, every answer is null. */
  readonly haveIdentities: boolean;
  /** The identity of the volume that a folder lies on; null when it is not known. */
  getVolumeUUID(folderPath: string): string | null;
  /** Where the volume is mounted; null when it is not mounted, or that is unknown. */
  findMountPointByUUID(identity: string): string | null;
}

/** Whether two identities name one volume. */
export const sameVolumeUUID = (left: string, right: string) => left.toLowerCase() === right.toLowerCase();
