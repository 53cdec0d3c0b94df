import { statement } from '../connection.ts';
import { asList, IN_LIST } from '../files/pathList.ts';
import { upsertSql } from '../upsert.ts';
import { storeWork } from '../userWork.ts';
import { readMarks } from './readMarks.ts';

/** A rating as the cloud sync reads it. */
export interface RatingRow {
  filePath: string;
  /** 0 for a rating that was taken back. Its row stays, or the stars in the file itself would return. */
  rating: number;
  updatedAt: number;
  synced: 0 | 1;
}

const ratingOf = statement<[filePath: string], { rating: number }>(
  'SELECT rating FROM ratings WHERE filePath = ?',
);
const allRows = statement<[], RatingRow>('SELECT * FROM ratings');
const unsyncedRows = statement<[], RatingRow>('SELECT * FROM ratings WHERE synced = 0');

const store = statement<[RatingRow]>(upsertSql('ratings', ['filePath'], ['rating', 'updatedAt', 'synced']));
const noteAsShared = statement<[paths: string]>(`
  INSERT OR REPLACE INTO shared_marks (filePath, kind, stamp, changedAt)
  SELECT filePath, 'ratings', updatedAt, 0 FROM ratings WHERE filePath ${IN_LIST}`);
const markSynced = statement<[filePath: string, rating: number]>(
  'UPDATE ratings SET synced = 1 WHERE filePath = ? AND rating = ?',
);
const markAllUnsynced = statement<[]>('UPDATE ratings SET synced = 0 WHERE rating > 0');

export function getRating(filePath: string): number {
  return ratingOf.get(filePath)?.rating ?? 0;
}

/** Whether the user has rated a file, even if only to take its stars back. */
export function isRated(filePath: string): boolean {
  return ratingOf.get(filePath) !== undefined;
}

/** Includes the ratings of clips, of edit variants, and of photos that are missing but may come back. */
export function getAllRatings(): Record<string, number> {
  return Object.fromEntries(readMarks.ratings());
}

export function setRating(filePath: string, rating: number): void {
  store.run({ filePath, rating, updatedAt: Date.now(), synced: 0 });
}

export function batchSetRating(filePaths: string[], rating: number): void {
  storeWork(() => {
    for (const filePath of filePaths) setRating(filePath, rating);
  });
}

export function getAllRatingsWithTimestamps(): RatingRow[] {
  return allRows.all();
}

/** Stores the stars that files have in their own metadata. */
export function takeOverFileRatings(filePaths: string[], rating: number): void {
  storeWork(() => {
    batchSetRating(filePaths, rating);
    noteRatingsAsShared(filePaths);
  });
}

/**
 * Has the ratings of files not count as given by the user, so that a copy can still take over the rating that its original
 * was given.
 */
export const noteRatingsAsShared = (filePaths: readonly string[]) => void noteAsShared.run(asList(filePaths));

export function getUnsyncedRatings(): RatingRow[] {
  return unsyncedRows.all();
}

/** Stores a rating that came from the cloud. */
export function upsertRatingSynced(filePath: string, rating: number, updatedAt: number): void {
  store.run({ filePath, rating, updatedAt, synced: 1 });
}

/** Notes that the cloud has this rating. A newer one, given while this was on its way, is still to be sent. */
export function markRatingSynced(filePath: string, sentRating = getRating(filePath)): void {
  markSynced.run(filePath, sentRating);
}

export function markAllRatingsUnsynced(): void {
  markAllUnsynced.run();
}
