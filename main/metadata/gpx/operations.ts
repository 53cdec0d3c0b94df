import { handle } from '../../../bridge/main/index.ts';
import { getAllGpxAssignmentPaths, pathOfRecords, setGpxAssignments } from '../../store/index.ts';
import { removePositions } from '../clearMetadata.ts';
import { matchPositions } from './matchPositions.ts';
import { readTrack } from './track.ts';

/** Lets the user choose one file with this extension in the system's dialog; null when it was cancelled. */
export type ChooseFile = (kind: { name: string; extensions: string[] }) => Promise<string | null>;

/** Positions from GPX tracks. They lie in the library only; the pictures are not changed. */
export function registerGpxIPC(chooseFile: ChooseFile): void {
  handle('gpxSelectFile', () => chooseFile({ name: 'GPX', extensions: ['gpx'] }));
  handle('gpxPreviewImport', async (_sender, wanted) =>
    matchPositions(wanted, await readTrack(wanted.gpxPath)),
  );
  handle('gpxApplyImport', (_sender, rows) => {
    setGpxAssignments(rows.map((row) => ({ ...row, filePath: pathOfRecords(row.filePath) })));
    return { applied: rows.length };
  });
  handle('gpxDelete', (_sender, filePaths) => {
    removePositions(filePaths.map(pathOfRecords));
    return { deleted: filePaths.length };
  });
  handle('gpxListPaths', getAllGpxAssignmentPaths);
}
