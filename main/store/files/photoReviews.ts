import {
  normalizePhotoReviewVariant,
  type PhotoReview,
  type PhotoReviewVariant,
} from '../../../common/services/photoReview.ts';
import { statement } from '../connection.ts';
import { upsertSql } from '../upsert.ts';
import { getCachedEntryReadOnly } from './cachedEntries.ts';

/** A file changed later than this after its critique no longer shows the picture that was judged. */
const TOLERATED_CHANGE_MS = 1000;

const readOne = statement<[filePath: string, variant: string], PhotoReview>(`
  SELECT filePath, variant, imageHash, review_json AS reviewJson, review_markdown AS reviewMarkdown,
    display_summary AS displaySummary, thumbnail_path AS thumbnailPath, critique_card_path AS critiqueCardPath,
    created_at AS createdAt
  FROM photo_review WHERE filePath = ? AND variant = ?`);
const readPaths = statement<[], { filePath: string }>('SELECT DISTINCT filePath FROM photo_review');

const store = statement<[Record<string, string | number>]>(
  upsertSql(
    'photo_review',
    ['filePath', 'variant'],
    [
      'imageHash',
      'review_json',
      'review_markdown',
      'display_summary',
      'thumbnail_path',
      'critique_card_path',
      'created_at',
    ],
  ),
);
const naming = statement<[picturePath: string], 1>(
  'SELECT 1 FROM photo_review WHERE ? IN (thumbnail_path, critique_card_path)',
);
const remove = statement<[filePath: string, variant: string]>(
  'DELETE FROM photo_review WHERE filePath = ? AND variant = ?',
);

/** Null also when the file has changed since its original was judged; that critique is then deleted. */
export function getPhotoReview(
  filePath: string,
  variant: PhotoReviewVariant = 'original',
): PhotoReview | null {
  const review = readOne.get(filePath, variant);
  if (!review || (variant === 'original' && dropOutdated(review))) return null;
  return { ...review, variant: normalizePhotoReviewVariant(review.variant) };
}

function dropOutdated({ filePath, createdAt }: PhotoReview): boolean {
  try {
    const file = getCachedEntryReadOnly(filePath);
    if (!file || file.mtime <= createdAt + TOLERATED_CHANGE_MS) return false;
    deletePhotoReview(filePath);
    return true;
  } catch {
    // A library that can't be written to still shows what it has.
    return false;
  }
}

export function upsertPhotoReview(review: PhotoReview): void {
  store.run({
    filePath: review.filePath,
    variant: review.variant,
    imageHash: review.imageHash,
    review_json: review.reviewJson,
    review_markdown: review.reviewMarkdown,
    display_summary: review.displaySummary,
    thumbnail_path: review.thumbnailPath,
    critique_card_path: review.critiqueCardPath,
    created_at: review.createdAt,
  });
}

export function deletePhotoReview(filePath: string, variant: PhotoReviewVariant = 'original'): void {
  remove.run(filePath, variant);
}

/** Whether a critique uses this picture. The critiques of a photo and of its copies use the same pictures. */
export const isPictureOfCritique = (picturePath: string): boolean => naming.get(picturePath) !== undefined;

/** Display paths that have a critique. */
export function getAllPhotoReviewPaths(): string[] {
  return readPaths.all().map(({ filePath }) => filePath);
}
