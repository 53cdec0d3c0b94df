import { type Change, columnsOf, rebuild } from './layout.ts';

/** A photo can have two critiques, of the original and of the edited picture. The old ones are of the original. */
export const distinguishReviewVariants: Change = (db) => {
  if (columnsOf(db, 'photo_review').includes('variant')) return;
  console.log('[cache] migrating photo_review: adding variant column');
  rebuild(
    db,
    'photo_review',
    `INSERT INTO photo_review (filePath, variant, imageHash, review_json, review_markdown, display_summary,
       thumbnail_path, critique_card_path, created_at)
     SELECT filePath, 'original', imageHash, review_json, review_markdown, display_summary,
       thumbnail_path, critique_card_path, created_at
     FROM photo_review_old`,
  );
  console.log('[cache] photo_review migration complete');
};
