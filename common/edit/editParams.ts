/** The stored edit of a file or of an edit variant. */
export interface EditParamsRow {
  /** A display path. */
  filePath: string;
  paramsJson: string;
  cropJson: string | null;
  updatedAt: number;
}
