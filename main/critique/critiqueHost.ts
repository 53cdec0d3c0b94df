import type { Secret } from '../../common/services/secret.ts';

/** What the critique needs of the desktop. */
export interface CritiqueHost {
  /** Such as "ja-JP". */
  locale(): string;
  brimloreToken: Secret;
  copyText(text: string): Promise<void>;
  copyPng(png: Buffer): Promise<void>;
}
