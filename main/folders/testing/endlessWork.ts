// For tests: a process that lists files, marks them, moves them and forgets them, over and over, until it is killed.
import {
  addPersistedFolder,
  getFilePathsOfRoot,
  getOrganizeDb,
  type ListedFile,
  openLibrary,
  purgeOrphanedFiles,
  updateFolderPath,
  upsertPersistedFiles,
} from '../../store/index.ts';
import { setUserDataFolder } from '../../userDataFolder.ts';

export const FILE_COUNT = 2000;

if (import.meta.main) await workUntilKilled(process.argv[2] ?? '');

async function workUntilKilled(userData: string): Promise<never> {
  const root = '/Volumes/Card';
  const movedRoot = '/Volumes/Card 1';
  const kind = { extension: '.nef', codecType: 'NEF', mediaType: 'still', fileSize: 1, mtime: 1 } as const;
  const files = Array.from({ length: FILE_COUNT }, (_, number): ListedFile => {
    const fileName = `${number}.nef`;
    return { ...kind, filePath: `${root}/${fileName}`, fileName, folderPath: root, hash: '' };
  });

  setUserDataFolder(userData);
  openLibrary();
  addPersistedFolder(root);
  console.log('begun');
  for (;;) {
    upsertPersistedFiles(files);
    markAll();
    await updateFolderPath(root, movedRoot);
    await updateFolderPath(movedRoot, root);
    purgeOrphanedFiles(getFilePathsOfRoot(root), () => true);
  }
}

function markAll(): void {
  getOrganizeDb().exec(`
    BEGIN;
    INSERT INTO cache (filePath, hash, fileSize, mtime, createdAt, accessedAt)
      SELECT filePath, '', 1, 1, 1, 1 FROM files;
    INSERT OR REPLACE INTO ratings (filePath, rating, updatedAt) SELECT filePath, 3, 1 FROM files;
    COMMIT;`);
}
