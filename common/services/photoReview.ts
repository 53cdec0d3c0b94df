export type PhotoReviewVariant = 'original' | 'edited';

/** A stored critique of a photo, as shot or as edited. */
export interface PhotoReview {
  /** A display path. */
  filePath: string;
  variant: PhotoReviewVariant;
  imageHash: string;
  reviewJson: string;
  reviewMarkdown: string;
  displaySummary: string;
  thumbnailPath: string;
  critiqueCardPath: string;
  createdAt: number;
}

export function normalizePhotoReviewVariant(value: unknown): PhotoReviewVariant {
  return value === 'edited' ? 'edited' : 'original';
}

export type CritiqueLanguage = 'ja' | 'en';

/** A smaller picture shows too little to be judged. */
export const MIN_PREVIEW_LONG_EDGE = 1024;

export interface CritiqueEligibility {
  eligible: boolean;
  reason?: 'no-preview' | 'unknown-dimensions' | 'too-small' | 'error';
  longEdge?: number;
}

/** The companion server that collects critiques. */
export interface BrimloreSettings {
  enabled: boolean;
  url: string;
  token: string;
}

/** Without a token, the stored one stays: it may be there although the system does not give it out just now. */
export type BrimloreChange = Omit<BrimloreSettings, 'token'> & Partial<Pick<BrimloreSettings, 'token'>>;

export const DEFAULT_BRIMLORE_URL = 'http://127.0.0.1:11435';

export interface BrimloreCheckResult {
  ok: boolean;
  message: string;
}

export interface BrimloreSendResult {
  status: 'sent' | 'auth_error' | 'duplicate' | 'server_error' | 'connection_error';
  message: string;
  httpStatus?: number;
}
