/** A token of the user's for an outside service. It is never logged, and never stored in the clear. */
export interface Secret {
  /** Null when there is none. */
  read(): Promise<string | null>;
  /** The empty text forgets it. */
  write(secret: string): Promise<void>;
}
