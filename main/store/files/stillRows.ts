import { library } from '../connection.ts';
import { recordValue } from '../schema.ts';

type Text = string | null;

/** What a still is listed, sorted and filtered by. As a list, a row is read in half the time that a record takes. */
type StillRow = [
  filePath: string,
  fileName: string,
  folderPath: string,
  fileSize: number,
  mtime: number,
  captureTime: Text,
  orientation: number | null,
  preRotated: number | null,
  /** JSON, and the same for many files: extension, codec, camera, lens, resolution. */
  equipment: string,
  aperture: Text,
  exposureTime: Text,
  iso: Text,
  focalLength: Text,
];

/** Reading a cache row is slow, so it is done only where the index lacks what turns a thumbnail upright. */
const fromMetadata = (name: 'orientation' | 'preRotated') =>
  `(SELECT ${recordValue(name)} FROM cache WHERE cache.filePath = files.filePath)`;

const everyStill = `
  SELECT filePath, fileName, folderPath, fileSize, mtime,
    ifnull(nullif(overriddenCreationTime, ''), creationTime),
    ifnull(orientation, ${fromMetadata('orientation')}),
    ifnull(preRotated, CASE WHEN orientation IS NOT 1 THEN ${fromMetadata('preRotated')} END),
    json_array(extension, codecType, cameraModel, lensModel, resolution),
    aperture, exposureTime, iso, focalLength
  FROM files LEFT JOIN file_index USING (filePath)
  WHERE mediaType = 'still' ORDER BY files.rowid`;

/** Takes too long for the main loop in a large library. */
export const getStillRows = (): StillRow[] => library().prepare<[], StillRow>(everyStill).raw().all();

/**
 * Calls `onChange` for each change to the listing and the index, but not for marks, edits and settings. When a file has
 * moved or left the library, `onChange` gets the path that it has left and its new path, which is null for a file that
 * has left. For other changes, the first path is null. `onChange` must not ask the database. The returned function ends
 * the watch. There can be one watch at a time.
 */
export function watchStillRows(
  onChange: (leftPath: string | null, newPath: string | null) => void,
): () => void {
  const db = library().function('note_changed_file', (leftPath, newPath) => void onChange(leftPath, newPath));
  const names = ['files', 'file_index'].flatMap((table) =>
    ['INSERT', 'UPDATE', 'DELETE'].map((change) => {
      const name = `watch_${table}_${change}`;
      const paths = (table === 'files' && PATHS_OF_CHANGE[change]) || 'NULL, NULL';
      db.exec(`CREATE TEMP TRIGGER ${name} AFTER ${change} ON main.${table}
        BEGIN SELECT note_changed_file(${paths}); END`);
      return name;
    }),
  );
  return () => {
    for (const name of names) if (db.open) db.exec(`DROP TRIGGER temp.${name}`);
  };
}

const PATHS_OF_CHANGE: Record<string, string> = {
  UPDATE: 'nullif(OLD.filePath, NEW.filePath), NEW.filePath',
  DELETE: 'OLD.filePath, NULL',
};
